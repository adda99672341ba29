// Files in the folder "solo" that describe installed tracks to the solo runtime.
#pragma once
#include "core/types.h"
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

namespace SoloFolder {
inline constexpr const char *Tracks = "tracks", *NeedsLaps = "needs-laps", *Pairs = "pairs";
}

// Empty if the values can't be a file name.
std::string SoloFolder_DescriptorFileName(std::string_view id, std::string_view revision);
// 32 hex digits that differ between the builds of a track
std::string SoloFolder_BuildText(const nlohmann::json& files);
std::string SoloFolder_BesideFileName(std::string_view id, std::string_view revision, std::string_view build);  // name for a further build of the same revision

// For messages: the title, cut to 40 bytes, or the start of the package's pin if the title is empty.
std::string SoloFolder_PackageLabel(const std::string& title, const std::string& package);
bool SoloFolder_IsHiddenTrack(const nlohmann::json& descriptor);  // true: one of the tracks that may not be in solo seeds (SoloHiddenTrackDigests)
// When the package was installed, in nanoseconds since 1970; the lowest i64: the package isn't installed.
i64 SoloFolder_ManifestTime(const std::string& assets, const std::string& package);

// A link or an unreadable file gives an empty text or null.
std::string SoloFolder_ReadPlainFile(const std::string& path, std::size_t limit);
nlohmann::json SoloFolder_ReadDescriptor(const std::string& folder, const std::string& name);
nlohmann::json SoloFolder_FilesOf(const nlohmann::json& descriptor);
// Returns `fresh` with the laps of `kept`. Null: their files differ, or `kept` has no valid laps.
nlohmann::json SoloFolder_CarryLaps(const nlohmann::json& kept, const nlohmann::json& fresh);

bool SoloFolder_WriteDescriptor(const std::string& folder, const std::string& name, const std::string& content, std::string* message = nullptr);
bool SoloFolder_RemoveFile(const std::string& path, std::string& reason);  // true also for a missing file, and for a link, which stays
// `why`: the reason, for the log
bool SoloFolder_Retire(const std::string& folder, const std::string& name, const std::string& why, std::string* failure = nullptr);
void SoloFolder_RemoveNeedsLaps(const std::string& name);
void SoloFolder_DropNeedsLapsIfSame(const std::string& name, const nlohmann::json& files);
