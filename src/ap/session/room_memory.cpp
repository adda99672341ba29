#include "ap/session/room_memory.h"
#include "ap/session/session.h"
#include "core/digest.h"
#include "core/files.h"
#include "core/log.h"
#include <algorithm>
#include <charconv>
#include <utility>

namespace {

constexpr std::size_t LongestFile = 64 << 20, MostItems = 1 << 20;
constexpr std::string_view Torn = "?\n";  // ends a line that was cut by a crash, so that it tells nothing

u64 digestOf(const ReceivedItem& item) {  // after an older save another one may come under an old number
    const i64 parts[] = {item.item, item.location, item.player};
    return std::max<u64>(Fnv1a64({reinterpret_cast<const u8*>(parts), sizeof parts}), 1);
}

std::string lineOf(std::string_view word, u64 first, std::optional<u64> second = {}) {
    std::string line = std::string(word) + ' ' + std::to_string(first);
    if (second) line += ' ' + std::to_string(*second);
    return line + '\n';
}

// The word and its one or two numbers. False: it is damaged.
bool takeApart(std::string_view line, std::string_view& word, u64 (&numbers)[2]) {
    const std::size_t end = line.find(' ');
    if (end == line.npos) return false;
    word = line.substr(0, end);
    const char* at = line.data() + end;
    const char* const stop = line.data() + line.size();
    for (u64& number : numbers) {
        if (at == stop) return &number != numbers;
        const auto [next, error] = std::from_chars(at + 1, stop, number);
        if (error != std::errc() || (next != stop && *next != ' ')) return false;
        at = next;
    }
    return at == stop;
}

}  // namespace

void RoomMemory::readLine(std::string_view line) {
    std::string_view word;
    u64 numbers[2]{};
    if (!takeApart(line, word, numbers)) return;
    const auto [first, second] = numbers;
    if (word == "room") room = first;
    if (word == "check") checks.insert(i64(first));
    if (word == "bosses") bosses |= u32(first);
    if (word == "banked") banked = std::max(banked, i64(first));
    if (word != "item" || first >= MostItems) return;
    effects.resize(std::max<std::size_t>(effects.size(), first + 1));
    effects[first] = second;
}

void RoomMemory::read() {
    const auto bytes = path.empty() ? std::nullopt : File_ReadWhole(path, LongestFile);
    if (!bytes || bytes->empty()) return;
    std::string_view text{reinterpret_cast<const char*>(bytes->data()), bytes->size()};
    if (!text.ends_with('\n')) unwritten = Torn;
    for (std::size_t end; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1)) readLine(text.substr(0, end));
}

bool RoomMemory::recognise(const std::string& file, u64 token) {
    if (path != file) {  // the first time in this run
        path = file;
        read();
    }
    const bool isSame = room.value_or(token) == token;
    if (!isSame) *this = {};
    if (!isSame && !file.empty()) File_Delete(file);
    path = file;
    if (!room) {
        unwritten = lineOf("room", token);
        for (const i64 location : checks) unwritten += lineOf("check", u64(location));
    }
    room = token;
    return isSame;
}

void RoomMemory::restoreProgress() {
    Session_RestoreProgress(bosses, banked);
    write();
}

void RoomMemory::noteCheck(i64 location) {
    if (!checks.insert(location).second) return;
    unwritten += lineOf("check", u64(location));
    write();
}

bool RoomMemory::noteEffect(const ReceivedItem& item) {
    const auto index = std::size_t(item.index);
    if (index >= MostItems) return true;
    const u64 digest = digestOf(item);
    effects.resize(std::max(effects.size(), index + 1));
    if (std::exchange(effects[index], digest) == digest) return false;
    unwritten += lineOf("item", index, digest);
    return true;
}

void RoomMemory::noteProgress() {
    const u32 bossesNow = (g_session.flags.bossesWon.known & Session_Bosses) | bosses;
    const i64 bankedNow = std::max(g_session.quenna.lifetime, banked);
    if (std::exchange(bosses, bossesNow) != bossesNow) unwritten += lineOf("bosses", bossesNow);
    if (std::exchange(banked, bankedNow) != bankedNow) unwritten += lineOf("banked", u64(bankedNow));
}

void RoomMemory::write() {
    if (!room) return;  // whose it is will be known in a moment
    noteProgress();
    if (path.empty()) return unwritten.clear();
    if (unwritten.empty()) return;
    std::FILE* file = Plat_Open(path, "ab");
    if (!file && Dir_CreateParents(path)) file = Plat_Open(path, "ab");
    const bool isWritten = file && std::fwrite(unwritten.data(), 1, unwritten.size(), file) == unwritten.size();
    if (file && std::fclose(file) == 0 && isWritten) return unwritten.clear();
    if (!unwritten.starts_with(Torn)) unwritten.insert(0, Torn);
    ApLog_WriteLine("[AP NET] could not write down what was done in this room\n");
}

void RoomMemory::watch() {
    constexpr int Period = 300;
    if (g_session.line.admitted && ++frames % Period == 0) write();
}
