// Which disc the game plays from: checks an image, keeps one, finds it in a folder, copies it into the game's own.
#pragma once
#include "psx/disc/disc_image.h"
#include <functional>
#include <optional>
#include <vector>

enum class DiscCheck { Valid, CannotOpen, NotRaw, NoBootId, OtherGame };  // their numbers are the codes of --validate-disc
inline constexpr std::size_t DiscPathLimit = 1023;
inline constexpr const char *DiscFileName = "vek-u.bin", *DiscBootFile = "SCUS_908.17";

// With `keep` a valid image becomes the current disc; otherwise that stays as it was.
DiscCheck Disc_ValidateImage(const std::string& path, bool keep);
const std::string& Disc_LastMessage();  // of the last check, empty for a valid image
bool Disc_IsValidImage(const std::string& path);
DiscCheck Disc_UseCandidate(const std::string& path);  // keeps it, or says on the console what is wrong
const std::string& Disc_CurrentPath();
std::vector<std::string> Disc_CommandFor(const std::string& program);  // starts it with the current disc

// Both forget the current disc first.
bool Disc_FindInFolder(std::string folder);  // the file with the usual name before any other
bool Disc_FindInAssets();

using DiscCandidateTest = std::function<bool(const std::string& path)>;
struct DiscFolderSearch {  // of the folders where players keep such files
    DiscCandidateTest accept;
    int entriesSeen = 0;
    std::string found;
    static constexpr int MostEntries = 20000;
};
bool Path_HasBinSuffix(std::string_view path);
bool Disc_SearchFolder(DiscFolderSearch& search, const std::string& folder, int depth);  // true ends the search: found, or seen too much

enum class DiscCopy { Ok, BadDestination, CannotOpen, NoTemporary, CannotRead, CannotWrite, CannotFlush, CannotFinish, NotValid, CannotReplace };
const char* Disc_CopyText(DiscCopy result);
DiscCopy Disc_CopyFile(const std::string& source, const std::string& destination);
bool Disc_CopyIntoGameFolder(const std::string& source, const std::string& destination);  // and makes the copy the current disc

std::optional<std::vector<u8>> Disc_ReadWholeFile(std::string_view path, bool asStream, const DiscImage& disc = Disc_Current());  // none when it is empty
bool Disc_ExtractFile(const DiscImage& disc, DiscExtent file, bool rawSectors, const std::string& target);                        // whole or not at all
