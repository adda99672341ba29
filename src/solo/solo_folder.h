// The files in which the folder "solo" tells the runtime of installed tracks: one descriptor, a JSON object, for each build of a track.
#pragma once
#include "core/types.h"
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

namespace SoloFolder {
inline constexpr const char *Tracks = "tracks", *NeedsLaps = "needs-laps", *Pairs = "pairs";
}

// ---- names; an empty one is no name for a file
std::string SoloFolder_DescriptorFileName(std::string_view id, std::string_view revision);
std::string SoloFolder_BuildText(const nlohmann::json& files);                                                  // of its level's two files
std::string SoloFolder_BesideFileName(std::string_view id, std::string_view revision, std::string_view build);  // of another build
std::string SoloFolder_PackageLabel(const std::string& title, const std::string& package);                      // at most 40 bytes
bool SoloFolder_IsHiddenTrack(const nlohmann::json& descriptor);                                                // never offered
i64 SoloFolder_ManifestTime(const std::string& assets, const std::string& package);                             // when it was installed

// ---- reading; what is missing, a link, too large or no JSON reads as empty or null
std::string SoloFolder_ReadPlainFile(const std::string& path, std::size_t limit);
nlohmann::json SoloFolder_ReadDescriptor(const std::string& folder, const std::string& name);
nlohmann::json SoloFolder_FilesOf(const nlohmann::json& descriptor);
nlohmann::json SoloFolder_CarryLaps(const nlohmann::json& kept,
                                    const nlohmann::json& fresh);  // the fresh one with the laps of the kept one; null: of other files

// ---- writing; the message is for the player
bool SoloFolder_WriteDescriptor(const std::string& folder, const std::string& name, const std::string& content, std::string* message = nullptr);
bool SoloFolder_RemoveFile(const std::string& path, std::string& reason);  // true when nothing is left to remove; a link stays
bool SoloFolder_Retire(const std::string& folder, const std::string& name, const std::string& why, std::string* failure = nullptr);  // tells the log
void SoloFolder_RemoveNeedsLaps(const std::string& name);
void SoloFolder_DropNeedsLapsIfSame(const std::string& name, const nlohmann::json& files);
