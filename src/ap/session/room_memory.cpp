#include "ap/session/room_memory.h"
#include "ap/session/room_bounds.h"
#include "ap/session/session.h"
#include "core/digest.h"
#include "core/file_writer.h"
#include "core/log.h"
#include "core/secret_text.h"
#include <algorithm>
#include <charconv>
#include <cstdio>
#include <sstream>
#include <utility>

namespace {

constexpr std::size_t LongestFile = 64 << 20, MostEffects = RoomBounds::Items;
constexpr u32 Bosses = 0x1F;              // bits of `FlagRecords::bossesWon` that stand for bosses
constexpr std::string_view Torn = "?\n";  // ends a line that was written only in part, and makes that line invalid

// Identifies a received item. The index counts only for items without a location, such as starting items: other items may have another index after the room was
// set back to an older save.
u64 digestOf(const ReceivedItem& item) {
    const i64 parts[] = {item.item, item.location, item.player, item.location > 0 ? -1 : item.index};
    return Fnv1a64({reinterpret_cast<const u8*>(parts), sizeof parts});
}

std::string lineOf(std::string_view word, u64 number) { return std::string(word) + ' ' + std::to_string(number) + '\n'; }

}  // namespace

std::string RoomMemory::sealOf(std::string_view line) const {
    constexpr std::size_t Digits = 16;
    return sealKey.empty() ? "" : Sha256_Hex(Bytes_Of(sealKey + std::string(line))).substr(0, Digits);
}

std::string RoomMemory::sealedLine(std::string_view word, u64 number) const {
    const std::string line = std::string(word) + ' ' + std::to_string(number);
    return line + (sealKey.empty() ? "" : " " + sealOf(line)) + '\n';
}

void RoomMemory::readLine(std::string_view line) {
    const std::size_t end = std::min(line.find(' '), line.size());
    const std::string_view word = line.substr(0, end), digits = line.substr(std::min(end + 1, line.size()));
    u64 number = 0;
    const auto [stop, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    const std::string_view seal{stop, std::size_t(digits.data() + digits.size() - stop)};
    if (error != std::errc() || (!seal.empty() && (seal[0] != ' ' || !Text_IsLowerHex(seal.substr(1), 16)))) return;  // a damaged line is ignored
    const bool isOwn = !needsSeals || (!seal.empty() && seal.substr(1) == sealOf(line.substr(0, line.size() - seal.size())));
    if (word == "room") room = number;
    if (word == "check") (isOwn ? checks : unproven.checks).insert(i64(number));
    if (word == "bosses") (isOwn ? bosses : unproven.bosses) |= u32(number) & Bosses;
    if (word == "collected" && isOwn) collected = ownFruit = i64(number);  // an "own-fruit" line follows, except in files of earlier versions
    if (word == "collected" && !isOwn) unproven.collected = std::max(unproven.collected, i64(number));
    if (word == "own-fruit" && isOwn) ownFruit = i64(number);
    if (word == "kart") kartFruit = i32(number);
    if (word == "used") usedItems = u32(number);
    if (word == "earlier") takenFruit = number;
    if (word == "effect") effects.insert(number);
}

void RoomMemory::open(const std::string& file, bool isSealed) {
    path = file;
    needsSeals = isSealed && !path.empty();
    sealKey = needsSeals ? Secret_NameOf(file.substr(file.rfind('/') + 1)) : "";
    const auto bytes = path.empty() ? std::nullopt : File_ReadWhole(path, LongestFile);
    if (!bytes || bytes->empty()) return;
    std::string_view text{reinterpret_cast<const char*>(bytes->data()), bytes->size()};
    if (!text.ends_with('\n')) unwritten.insert(0, Torn);
    for (std::size_t end; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1)) readLine(text.substr(0, end));
}

bool RoomMemory::isFileGone() const { return room && !path.empty() && unwritten.empty() && Plat_Stat(path).kind == PlatKind::Missing; }

void RoomMemory::setRoom(u64 token) {
    room = token;
    unwritten += lineOf("room", token);
}

void RoomMemory::restoreProgress() {
    FlagRecord& won = g_session.flags.bossesWon;
    won.known |= bosses;
    won.pending |= bosses;  // when the room answers, the bits that it already has are removed from `pending`
    write();
}

void RoomMemory::noteCheck(i64 location) {
    if (!checks.insert(location).second) return;
    unwritten += sealedLine("check", u64(location));
    write();
}

bool RoomMemory::noteEffect(const ReceivedItem& item) {
    const u64 digest = digestOf(item);
    if (effects.contains(digest) || effects.size() >= MostEffects) return false;  // an honest room sends fewer items than `MostEffects`
    effects.insert(digest);
    unwritten += lineOf("effect", digest);
    return true;
}

void RoomMemory::noteBosses(u32 bits) {
    const u32 now = bosses | (bits & Bosses);
    if (std::exchange(bosses, now) == now) return;
    unwritten += sealedLine("bosses", now);
    write();
}

void RoomMemory::noteFruit(i64 amount, i64 total) {
    collected = total;
    ownFruit += amount;
    unwritten += sealedLine("collected", u64(collected)) + sealedLine("own-fruit", u64(ownFruit));
    write();
}

// `collected` may be too high, since anybody can run a copy of the room that reports a made-up total. So the room gets back at most `ownFruit`.
i64 RoomMemory::restoredFruit(i64 inRoom) const { return std::max(inRoom, std::min(collected, inRoom + ownFruit)); }

void RoomMemory::keepKartFruit(i32 amount) {
    if (std::exchange(kartFruit, amount) != amount) unwritten += lineOf("kart", u64(amount));
}

void RoomMemory::keepUsedItems(u32 bits) {
    if (std::exchange(usedItems, bits) != bits) unwritten += lineOf("used", bits);
}

void RoomMemory::write() {
    if (!room) return;  // waits for the feed token, which shows which room the file belongs to
    if (path.empty()) return unwritten.clear();
    if (unwritten.empty()) return;
    if (File_Append(path, unwritten)) return unwritten.clear();
    if (!unwritten.starts_with(Torn)) unwritten.insert(0, Torn);
    framesToWait = 300;
    ApLog_WriteLine("[AP NET] could not write down what was done in this room\n");
}

static constexpr const char* OldFruitFile = "vek-ap-fruit.txt";

// Reads how much received fruit an earlier version of this program had not banked yet. Its file has one line for each room: the room's token, a sum of fruit,
// and three numbers for each item that isn't in the sum yet; the second of them is the item's fruit.
RoomMemory::OldFruit RoomMemory::readOldFruit() const {
    const auto bytes = File_ReadWhole(OldFruitFile, LongestFile);
    std::istringstream lines(bytes ? std::string(bytes->begin(), bytes->end()) : "");
    OldFruit old;
    std::string own;
    for (std::string line; std::getline(lines, line);) {
        std::istringstream numbers(line);
        u64 token = 0;
        i64 sum = 0;
        const bool isOwn = (numbers >> token >> sum) && token == *room;
        (isOwn ? own : old.others) += line + '\n';
        if (!isOwn) continue;
        for (i64 item, amount, claim; numbers >> item >> amount >> claim;) sum += amount;
        old.waiting += sum;
    }
    if (!own.empty()) old.digest = Fnv1a64(Bytes_Of(own));
    if (old.digest == takenFruit) old.waiting = 0;
    return old;
}

static PendingStore oldStore() { return {.root = g_session.checks.pending.root, .room = g_session.checks.roomDigest}; }

// Lists the empty files in whose names an earlier version of this program kept what the room had not received yet: the beaten bosses, and the bank's total
// including received fruit.
std::vector<std::string> RoomMemory::listOld() const {
    std::vector<std::string> names;
    if (needsSeals) oldStore().list(names);
    std::erase_if(names, [&](const std::string& name) { return !name.starts_with("untold-" + std::to_string(*room) + "-"); });
    return names;
}

// Takes over bosses and fruit that an earlier version of this program has stored in other files. Together with the old fruit, this room's file gets the digest
// of the old line, which shows that the line was taken over.
void RoomMemory::takeOld() {
    QuennaLedger& fruit = g_session.quenna;
    const std::vector<std::string> names = listOld();
    i64 total = fruit.server;
    for (const std::string& name : names) {
        unsigned long long token = 0;
        long long untold = 0;
        u32 beaten = 0;
        if (std::sscanf(name.c_str(), "untold-%llu-%u-%lld", &token, &beaten, &untold) != 3) continue;
        ApBoss_RecordWin(beaten & Bosses & ~g_session.flags.bossesWon.known);
        total = std::max<i64>(total, untold);
    }
    const OldFruit old = fruit.hasBank ? readOldFruit() : OldFruit{};
    if (fruit.hasBank) {
        fruit.learn();
        if (std::exchange(takenFruit, old.digest) != old.digest) unwritten += lineOf("earlier", old.digest);
        ApSession_BankQuenna(total - fruit.received + old.waiting - fruit.collected);
    }
    write();
    if (!unwritten.empty()) return;  // writing has failed, for example because the disk is full, so the old files are still needed
    for (const std::string& name : names) oldStore().remove(name);
    if (old.digest) File_WriteTextWhole(OldFruitFile, old.others);
}

bool RoomMemory::isRoomKnown() const {
    const QuennaLedger& fruit = g_session.quenna;
    return room && g_session.line.admitted && g_session.flags.bossesWon.isKnown && (!fruit.hasBank || fruit.bank.isKnown);
}

bool RoomMemory::hasUnproven() const {
    const QuennaLedger& fruit = g_session.quenna;
    if (!isRoomKnown()) return false;
    return (unproven.bosses & ~g_session.flags.bossesWon.known) || (fruit.hasBank && unproven.collected > fruit.collected) ||
           std::ranges::any_of(unproven.checks, ApSession_IsLocationOpen) || !listOld().empty() || (fruit.hasBank && readOldFruit().waiting > 0);
}

void RoomMemory::takeUnproven() {
    const auto taken = std::exchange(unproven, {});
    for (const i64 location : taken.checks)
        if (checks.insert(location).second) unwritten += sealedLine("check", u64(location));
    ApBoss_RecordWin(taken.bosses & ~g_session.flags.bossesWon.known);
    if (g_session.quenna.hasBank) ApSession_BankQuenna(taken.collected - g_session.quenna.collected);
    takeOld();
    g_session.quenna.flush();
    g_session.checks.resendLost();
    write();
}

bool ApSession_IsProgressKnown() { return g_session.memory.isRoomKnown(); }
bool ApSession_HasUnprovenProgress() { return g_session.memory.hasUnproven(); }
void ApSession_SendUnprovenProgress() { g_session.memory.takeUnproven(); }

void RoomMemory::watch() {
    const bool isPlayed = !g_session.admission.feedKey.empty();  // a room counts as played even while its connection is lost
    if (framesToWait > 0)
        --framesToWait;
    else if (isPlayed)
        write();
}

i32 ApSession_GetKartFruit() { return g_session.memory.kartFruit; }
void ApSession_KeepKartFruit(i32 amount) { g_session.memory.keepKartFruit(amount); }
u32 ApSession_GetUsedItems() { return g_session.memory.usedItems; }
void ApSession_KeepUsedItems(u32 bits) { g_session.memory.keepUsedItems(bits); }
