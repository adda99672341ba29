// Disc images: finding, checking and copying them, and reading their files.
#pragma once
#include "psx/disc/disc_image.h"
#include <functional>
#include <optional>
#include <vector>

enum class DiscCheck { Valid, CannotOpen, NotRaw, NoBootId, OtherGame };
inline constexpr std::size_t DiscPathLimit = 1023;
inline constexpr const char *DiscFileName = "vek-u.bin", *DiscBootFile = "SCUS_908.17";

// Accepts images of the game's North American disc. `keep`: a valid image becomes the current disc.
DiscCheck Disc_ValidateImage(const std::string& path, bool keep);
const std::string& Disc_LastMessage();  // what the last check found wrong; empty for a valid image and for a path that is too long
bool Disc_IsValidImage(const std::string& path);
DiscCheck Disc_UseCandidate(const std::string& path);  // makes a valid image the current disc, otherwise logs what is wrong
const std::string& Disc_CurrentPath();
std::vector<std::string> Disc_CommandFor(const std::string& program);  // command line that starts `program` with the current disc, if there is one

// Both functions first forget the current disc.
bool Disc_FindInFolder(std::string folder);  // tries a file with the name `DiscFileName` first
bool Disc_FindInAssets();

using DiscCandidateTest = std::function<bool(const std::string& path)>;
struct DiscFolderSearch {
    DiscCandidateTest accept;
    int entriesSeen = 0;
    std::string found;
    static constexpr int MostEntries = 20000;
};
bool Path_HasBinSuffix(std::string_view path);
// True ends the search: an image was found, or too many entries were seen. `depth`: levels of folders below `folder`.
bool Disc_SearchFolder(DiscFolderSearch& search, const std::string& folder, int depth);

enum class DiscCopy { Ok, BadDestination, CannotOpen, NoTemporary, CannotRead, CannotWrite, CannotFlush, CannotFinish, NotValid, CannotReplace };
const char* Disc_CopyText(DiscCopy result);
DiscCopy Disc_CopyFile(const std::string& source, const std::string& destination);
bool Disc_CopyIntoGameFolder(const std::string& source, const std::string& destination);  // also makes the copy the current disc; false: the log says why

// `asStream`: returns 2336 bytes of each sector, otherwise the file's data
std::optional<std::vector<u8>> Disc_ReadWholeFile(std::string_view path, bool asStream, const DiscImage& disc = Disc_Current());
// Writes the whole file or nothing. `rawSectors`: with all 2352 bytes of each sector, otherwise the file's data.
bool Disc_ExtractFile(const DiscImage& disc, DiscExtent file, bool rawSectors, const std::string& target);
