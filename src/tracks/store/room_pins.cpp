/*
 * Keeps a text file with one level digest per line, the oldest first. Adding reads the list,
 * appends the digests that are new, drops the oldest above the limit and rewrites the whole file.
 */
#include "tracks/store/room_pins.h"

#include "core/files.h"
#include "core/log.h"
#include "core/text.h"

#include <algorithm>

// A line is 64 hex digits and a line feed, so a full list just fits.
static constexpr std::size_t MostLevels = 8192, MostBytes = MostLevels * 65;

static std::string fileOf(const std::string& assets) { return Path_Join(assets, "tracks/levels-of-rooms.txt"); }

static std::optional<std::vector<std::string>> readLines(const std::string& assets) {  // digests, the earliest added first; none: unreadable now
    FileError reason = FileError::None;
    const auto text = File_ReadWhole(fileOf(assets), MostBytes, &reason);
    // A missing file is an empty list, but any other failure must not look like one:
    // `RoomPins_Add` would then overwrite the digests of other rooms.
    if (!text && reason != FileError::Missing) return {};
    std::vector<std::string> levels = Str_Lines(text ? Text_Of(*text) : "");
    std::erase_if(levels, [](const std::string& line) { return !Hex64_IsLowerDigest(line); });
    return levels;
}

void RoomPins_Add(const std::string& assets, const std::vector<std::string>& wanted) {
    auto read = readLines(assets);
    if (!read) return ApLog_WriteLine("[Tracks] could not read which tracks other rooms need; this room's are not noted\n");
    std::vector<std::string>& levels = *read;
    const std::size_t known = levels.size();
    static std::size_t left = MostLevels / 8;  // levels that this run may still add: a room with ever new seeds must not drive out the levels of other rooms
    for (const std::string& level : wanted) {
        // The search includes digests added in this loop, so duplicates in `wanted` use up `left`
        // only once.
        if (left == 0 || std::ranges::find(levels, level) != levels.end()) continue;
        levels.push_back(level);
        --left;
    }
    if (levels.size() == known) return;
    // With 8190 known and 5 new digests, the first 3 are dropped.
    if (levels.size() > MostLevels) levels.erase(levels.begin(), levels.end() - MostLevels);
    std::string text;
    for (const std::string& level : levels) text += level + "\n";
    if (!Dir_CreateParents(fileOf(assets)) || File_WriteTextWhole(fileOf(assets), text) != FileError::None)
        ApLog_WriteLine("[Tracks] could not note which tracks this room needs\n");
}

std::optional<std::set<std::string>> RoomPins_Read(const std::string& assets) {
    const auto levels = readLines(assets);
    return levels ? std::optional(std::set(levels->begin(), levels->end())) : std::nullopt;
}
