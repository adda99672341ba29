/*
 * Reads and clears notes kept in small text files, one line per room. A line begins with a prefix
 * of tab-ended fields that identifies the room, followed by a number and sometimes a token.
 * Reading returns the number of the first line that fits the current room. Removing rewrites the
 * file without that room's lines through the background writer, so `RoomFile_ReadNumber` first
 * waits for pending writes.
 */
#include "ap/runtime/room_files.h"

#include "ap/session/ap_session.h"
#include "core/digest.h"
#include "core/file_writer.h"
#include "core/files.h"
#include <algorithm>
#include <charconv>
#include <string>
#include <utility>
#include <vector>

namespace {
constexpr const char* UsefulPath = "vek-ap-useful.txt";
constexpr std::size_t MostBytes = 32768;
constexpr int WriterTimeoutMs = 2000;

struct Kind {
    const char* path;
    WriterSlot slot;
    bool hasServer;  // true: the file's lines begin with the server's address, before seed and slot name
};
// Indexed by the `RoomFile` value, so the rows must keep that enum's order.
constexpr Kind Kinds[] = {{"vek-ap-fxseen.txt", WriterSlot::SeenEffects, true}, {"vek-ap-turbogrant.txt", WriterSlot::TurboGrant, false}};

std::string roomPrefix(bool hasServer) {
    const std::string &seed = ApSession_GetRoomSeedName(), &slot = ApSession_GetSlotName();
    // An empty prefix means that the room isn't known. Callers must stop on it, because every line
    // starts with an empty string.
    if (seed.empty() || slot.empty()) return {};
    return (hasServer ? ApSession_GetServerAddress() + '\t' : std::string()) + seed + '\t' + slot + '\t';
}

std::vector<std::string> readLines(const char* path) {
    std::vector<std::string> lines;
    const auto data = File_ReadWhole(path, MostBytes);
    if (!data) return lines;
    std::string line;
    for (const u8 byte : *data) {
        // Empty lines are dropped, and a last line without a line break still counts.
        if (byte != '\n') {
            line += char(byte);
        } else if (!line.empty()) {
            lines.push_back(std::exchange(line, {}));
        }
    }
    if (!line.empty()) lines.push_back(line);
    return lines;
}

// A line may end with the token of its room. If `token` is empty, any token fits.
std::optional<i64> numberOfRoom(const char* path, const std::string& prefix, const std::string& token = {}) {
    if (prefix.empty()) return {};
    for (const std::string& line : readLines(path)) {
        i64 number = 0;
        if (!line.starts_with(prefix)) continue;
        const auto [end, error] = std::from_chars(line.data() + prefix.size(), line.data() + line.size(), number);
        // What follows the number: for "5", a tab and "77", the number is 5 and `of` is the tab
        // with "77". `substr(1)` skips the tab before the token is compared, and the earlier test
        // for an empty rest keeps it from throwing.
        const std::string_view of{end, std::size_t(line.data() + line.size() - end)};
        if (error == std::errc() && (of.empty() || token.empty() || of.substr(1) == token)) return number;
    }
    return {};
}

std::string tokenOfRoom() {
    const std::optional<u64> token = ApSession_GetRoomFeedToken();
    return token ? std::to_string(*token) : "";
}

bool isSafeToReplace(const char* path) { return File_ReadWhole(path, MostBytes) || File_KeepDamaged(path); }

// Adds the file's lines for other rooms to `text`, as long as there is space.
std::string withOthers(const char* path, const std::string& prefix, std::string text) {
    // The strict comparison leaves one byte for the line break. A line that is too long is
    // skipped, but shorter ones after it can still be kept.
    for (const std::string& line : readLines(path))
        if (!line.starts_with(prefix) && text.size() + line.size() < MostBytes) text += line + '\n';
    return text;
}
}  // namespace

u32 ApUseful_Load() {
    constexpr i64 Bits = 7;
    // Only the lowest three bits count: a stored 13 gives 5.
    return u32(numberOfRoom(UsefulPath, roomPrefix(false), tokenOfRoom()).value_or(0) & Bits);
}

std::optional<i64> RoomFile_ReadNumber(RoomFile file) {
    const Kind& kind = Kinds[int(file)];
    // Without a file there is nothing to read, so the wait of up to two seconds is avoided.
    if (Plat_Stat(kind.path).kind == PlatKind::Missing) return {};
    BackgroundWriter_WaitIdle(WriterTimeoutMs);
    const auto number = numberOfRoom(kind.path, roomPrefix(kind.hasServer));
    // A negative number becomes 0, while a missing one stays empty, so callers can tell the two
    // apart.
    return number ? std::max<i64>(*number, 0) : number;
}

void RoomFile_RemoveLine(RoomFile file) {
    const Kind& kind = Kinds[int(file)];
    const std::string prefix = roomPrefix(kind.hasServer);
    if (prefix.empty() || !isSafeToReplace(kind.path)) return;
    const std::string rest = withOthers(kind.path, prefix, {});
    // The task may run after this function has returned. It can keep the bare pointer because the
    // path is a string literal.
    const auto write = [path = kind.path](Bytes data) { return File_WriteReplaceOrDirect(path, data) == FileError::None; };
    BackgroundWriter_Enqueue(kind.slot, write, Bytes_Of(rest));
}
