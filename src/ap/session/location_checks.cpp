/*
 * Carries a check from the game to the room and keeps it until the room confirms it.
 * `ApSession_SendCheck` stores the check through `writeDown` and sends it; the location then stays
 * in `unconfirmed` until `confirm` hears of it from the room, and `watch` deletes its file in
 * later frames. After a slot is joined, `enterRoom` and `recogniseRoom` choose the files that
 * belong to the room, and the resend functions send again what it lacks. All of this works on the
 * one `LocationChecks` in `g_session`, together with the `RoomMemory` there.
 */
#include "ap/session/location_checks.h"
#include "ap/session/room_storage.h"
#include "ap/session/session.h"
#include "core/file_writer.h"
#include "core/log.h"
#include <algorithm>
#include <charconv>
#include <utility>

namespace {

constexpr int GoalReached = 30;  // the protocol's client status for a reached goal
constexpr std::size_t LongestJournal = 64 << 20;

LocationChecks& checks() { return g_session.checks; }

// The whole text must be a number from 1 up: "12" gives 12, while "", "0", "-5", "12x" and a
// number too large for i64 give no result.
std::optional<i64> readId(std::string_view digits) {
    i64 id = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), id);
    if (error != std::errc() || end != digits.data() + digits.size() || id < 1) return {};
    return id;
}

// The line contains the location twice, so that a line cut off by a crash is recognised.
std::optional<i64> readJournalLine(std::string_view line) {
    if (line.ends_with('\r')) line.remove_suffix(1);
    const std::size_t space = line.find(' ');
    if (space == line.npos || line.substr(0, space) != line.substr(space + 1)) return {};
    return readId(line.substr(0, space));
}

bool writeJournalLine(const std::string& path, i64 location) {
    const std::string id = std::to_string(location);
    std::string line = id + " " + id + "\n";
    std::FILE* const file = Plat_Open(path, "rb");
    if (file && std::fseek(file, -1, SEEK_END) == 0 && std::fgetc(file) != '\n') line.insert(0, "\n");  // starts a new line if a crash has cut off the last one
    if (file) std::fclose(file);
    return File_Append(path, line);
}

// True also if there is nothing to record: no journal is set, or the room joined last has another
// seed. While `roomSeed` is empty, the check is recorded. The second attempt may repeat a line or
// follow a broken one; `resendJournal` skips both.
bool journal(i64 location) {
    if (checks().soloJournal.empty()) return true;
    if (!checks().roomSeed.empty() && checks().roomSeed != checks().soloSeed) return true;
    if (writeJournalLine(checks().soloJournal, location) || writeJournalLine(checks().soloJournal, location)) return true;
    ApLog_Print("[AP NET] solo journal: could not record check %lld\n", static_cast<long long>(location));
    return false;
}

}  // namespace

void PendingStore_SetRoot(const std::string& folder) {
    if (!folder.empty()) checks().pending.root = folder;
}

std::string PendingStore::memoryFile() const { return room.empty() ? "" : (root.empty() ? "" : root + "/") + "ap-room-memory/" + room; }
std::string PendingStore::folder() const { return (root.empty() ? "" : root + "/") + "ap-pending-checks/" + room; }

bool PendingStore::add(const std::string& name) const { return room.empty() || File_Append(folder() + "/" + name, ""); }

// A file that is already gone counts as removed. `errno` must be read right after the failed call.
bool PendingStore::remove(const std::string& name) const { return room.empty() || Plat_Remove(folder() + "/" + name) || errno == ENOENT; }

bool PendingStore::list(std::vector<std::string>& names) const {
    std::vector<PlatEntry> entries;
    if (room.empty() || Plat_Stat(folder()).kind == PlatKind::Missing) return true;
    const bool isWhole = Plat_ListDir(folder(), entries);
    for (const PlatEntry& entry : entries) names.push_back(entry.name);
    return isWhole;
}

static const APClient* roomClient() { return g_session.line.refused ? nullptr : g_session.line.client.get(); }

bool ApSession_IsLocationChecked(i64 location) {
    const APClient* const client = roomClient();
    return client && (client->checkedLocations().contains(location) || checks().sent.contains(location));
}

bool ApSession_IsSlotLocation(i64 location) {
    const APClient* const client = roomClient();
    return client && (client->missingLocations().contains(location) || client->checkedLocations().contains(location));
}

bool ApSession_IsLocationOpen(i64 location) { return ApSession_IsSlotLocation(location) && !ApSession_IsLocationChecked(location); }

bool ApSession_IsWon(i64 location) { return !g_session.line.refused && g_session.memory.checks.contains(location); }
void ApSession_NoteWin(i64 location) { g_session.memory.noteCheck(location); }

int ApSession_GetSlotLocationCount() {
    const APClient* const client = roomClient();
    return client ? int(client->checkedLocations().size() + client->missingLocations().size()) : 0;
}

int ApSession_GetCheckedLocationCount() {
    const APClient* const client = roomClient();
    if (!client) return 0;
    LocationChecks& own = checks();
    const auto isOpen = [&](i64 location) { return client->missingLocations().contains(location); };
    // `sentOpen` is counted anew only if `generation` has moved since the last count, so a change
    // of `sent` must raise it. Only locations still listed as missing count, since the others are
    // already in `checkedLocations`: 10 checked and `sent` = {5, 6}, with 5 among the 10, give 10
    // + 1 = 11.
    if (std::exchange(own.countedAt, own.generation) != own.generation) own.sentOpen = int(std::ranges::count_if(own.sent, isOpen));
    return int(client->checkedLocations().size()) + own.sentOpen;
}

u32 ApSession_GetLocationGeneration() { return checks().generation; }

void LocationChecks::writeDown(i64 location) {
    g_session.memory.noteCheck(location);
    // Both stores are tried, even if the first fails. Only a check stored without an error enters
    // `written`, so `ApSession_SendCheck` writes a held check again if its first attempt failed.
    const bool isJournaled = journal(location), isPending = pending.add(std::to_string(location));
    if (isPending && isJournaled) written.insert(location);
    // The file may have been made again just now, and `watch` would delete it.
    settled.erase(location);
    if (!isPending) ApLog_WriteLine("[AP NET] could not persist hosted check before sending\n");
    wasUnwritten |= !isJournaled || !isPending;
}

// False: refused, or already waiting for the room's answer. True doesn't mean that the message
// went out: if it could not be sent, the check waits in `unconfirmed` for the next `resend`.
bool ApSession_SendCheck(i64 location) {
    if (g_session.line.refused || checks().unconfirmed.contains(location)) return false;
    if (!checks().held.erase(location) || !checks().written.contains(location)) checks().writeDown(location);
    if (!send_location(location)) checks().unconfirmed.insert(location);
    return true;
}

void ApSession_HoldCheck(i64 location) {
    if (g_session.line.refused || checks().unconfirmed.contains(location)) return;
    checks().writeDown(location);
    checks().held.insert(location);
}

void ApSession_SendHeldChecks() {
    // Loops over a copy, since `ApSession_SendCheck` erases locations from `held`.
    for (const std::set<i64> left = checks().held; const i64 location : left) ApSession_SendCheck(location);
}

bool ApSession_TakeUnwrittenCheck() { return std::exchange(checks().wasUnwritten, false); }

// Returns how many checks the room has not confirmed, without held ones. In a room on this computer a sent check counts as confirmed.
int ApSession_CountWaitingChecks() {
    const APClient* const client = roomClient();
    return int(std::ranges::count_if(checks().unconfirmed, [&](i64 location) { return !client || !client->checkedLocations().contains(location); }));
}

bool send_location(i64 location) { return checks().send({location}); }

bool LocationChecks::send(const std::vector<i64>& locations) {
    if (locations.empty()) return true;
    if (!g_session.line.admitted) return false;
    if (!Session_Send("send_location", [&] { return g_session.line.client->LocationChecks(locations); })) return false;
    if (!pending.room.empty()) sent.insert(locations.begin(), locations.end());
    unconfirmed.insert(locations.begin(), locations.end());
    ++generation;
    return true;
}

void send_goal() { checks().reachGoal(); }

static void sendGoal() {  // the room doesn't confirm the goal, so each new connection sends it again; the room counts it once
    if (g_session.line.admitted) Session_Send("send_goal", [] { return g_session.line.client->StatusUpdate(GoalReached); });
}

void LocationChecks::reachGoal() {
    goalReached = !g_session.admission.feedKey.empty();  // `feedKey` is set while a room is played, even without a connection
    sendGoal();
}

void LocationChecks::tellAll() const {
    APClient& client = *g_session.line.client;
    std::set<i64> done = client.checkedLocations();
    done.insert(unconfirmed.begin(), unconfirmed.end());
    Session_Send("all_checks", [&] { return client.LocationChecks({done.begin(), done.end()}); });
}

void LocationChecks::settle(i64 location) {
    if (written.erase(location)) settled.insert(location);
}

void LocationChecks::watch() {
    constexpr int MostInFrame = 32;
    // With 40 settled checks, the first call deletes 32 files and the next one 8. A file that
    // can't be deleted is dropped from `settled`, and tried again only after `resendPending` has
    // found it.
    for (int i = 0; i < MostInFrame && !settled.empty(); ++i) {
        if (!pending.remove(std::to_string(*settled.begin()))) ApLog_WriteLine("[AP NET] could not clear an acknowledged check\n");
        settled.erase(settled.begin());
    }
}

void LocationChecks::confirm(const std::vector<i64>& locations) {
    for (const i64 location : locations) {
        sent.erase(location);
        // Before admission, `unconfirmed` and `held` may still belong to the room joined earlier,
        // so they stay. `resendUnconfirmed` later drops the sent checks that the room already has.
        if (!g_session.line.admitted) continue;
        unconfirmed.erase(location);
        held.erase(location);  // no longer needed: the room has the check, for example from another client
        settle(location);
    }
    ++generation;
}

void LocationChecks::enterRoom(const std::string& seed, const std::string& slotName, i32 team, i32 slot, bool keepsFiles) {
    const std::string key = StorageKey_LengthPrefixed(seed) + StorageKey_LengthPrefixed(slotName) + ":" + std::to_string(team) + ":" + std::to_string(slot);
    std::string digest = Sha256_Hex(Bytes_Of(key + soloJournal));  // several rooms on this computer can have the same seed
    // The same digest means a return to the same room, so unconfirmed and held checks are kept.
    // Otherwise everything begins empty. Whether the memory's file is gone matters only for a room
    // that this computer hosts.
    if (digest != roomDigest || (!soloJournal.empty() && g_session.memory.isFileGone())) {
        if (!unconfirmed.empty()) ApLog_Print("[AP NET] discarding %zu held check(s) from a different seed/slot\n", unconfirmed.size());
        forgetRoom();
        g_session.memory = {};
        g_session.flags.clear();
        g_session.quenna.clear();
        roomSeed = seed;
        roomDigest = std::move(digest);
        roomFiles = roomDigest;
    }
    // Uses `roomFiles` instead of the digest, since `recogniseRoom` may have chosen another name
    // for this room before the connection ended.
    pending.room = keepsFiles && !seed.empty() && !slotName.empty() && slot >= 1 ? roomFiles : "";
    lastToken();
}

void LocationChecks::forgetRoom() {
    unconfirmed.clear();
    held.clear();
    forgetFiles();
    goalReached = false;
}

std::string LocationChecks::memoryFile() const { return soloJournal.empty() ? pending.memoryFile() : soloJournal + ".memory"; }

// Returns whether the stored progress belongs to the joined room, whose feed token is `token`. For a room on this computer the result is always true. Elsewhere
// another token than the stored one doesn't prove that the room was made again, since any player can overwrite the token. In that case the room must still have
// all checks that were confirmed before. If none was confirmed, the room counts as new only if it had no token.
bool LocationChecks::isMemoryOfRoom(u64 token) {
    const RoomMemory& memory = g_session.memory;
    if (!soloJournal.empty() || memory.room.value_or(token) == token) return true;
    // Checks that still have a pending file may never have been confirmed, so they prove nothing:
    // with {1, 2, 3} in memory and a file for 3, the room must have 1 and 2.
    std::set<i64> confirmed = memory.checks;
    for (const i64 location : listWritten()) confirmed.erase(location);
    if (confirmed.empty()) return g_session.admission.madeToken != token;
    return std::ranges::includes(g_session.line.client->checkedLocations(), confirmed);
}

// True for the first joined room of those with the same `roomDigest`, after which its files are named.
bool LocationChecks::isFirstRoom(u64 token) const {
    PendingStore first = pending;
    first.room = roomDigest;
    RoomMemory memory;
    memory.open(first.memoryFile(), true);
    return memory.room == token;
}

std::optional<u64> LocationChecks::lastToken() {
    if (!g_session.memory.room) g_session.memory.open(memoryFile(), soloJournal.empty());
    return g_session.memory.room;
}

// With the stored token, or if none is stored, the loaded progress stays. With another token, the
// room may have files of its own, under the name made from digest and token or, if it was the
// first, under the plain digest; then those are loaded. Failing both, `isMemoryOfRoom` decides
// from the checks whether the token was merely overwritten.
bool LocationChecks::recogniseRoom(u64 token) {
    RoomMemory& memory = g_session.memory;
    const bool keepsFiles = !pending.room.empty(), isExact = lastToken().value_or(token) == token;
    PendingStore madeAgain = pending;  // files that the room may have if it was made again from the same seed
    madeAgain.room = keepsFiles ? Sha256_Hex(Bytes_Of(roomDigest + ":" + std::to_string(token))) : "";
    const bool isListed = keepsFiles && !isExact && Plat_Stat(madeAgain.memoryFile()).kind != PlatKind::Missing;
    const bool isKnown = isListed || (keepsFiles && !isExact && isFirstRoom(token)), isSame = !isKnown && isMemoryOfRoom(token);
    if (!isSame) {
        // The progress so far must be written before `memory` is replaced.
        memory.write();
        forgetRoom();
        // Tries the plain digest first, then the name with the token, and stays with the first
        // whose memory fits. If `isListed`, both entries are the same name. `pending.room` must
        // change before `open`, since `memoryFile` and `listWritten` build their paths from it.
        for (const std::string& files : {isListed ? madeAgain.room : roomDigest, madeAgain.room}) {
            roomFiles = files;
            if (keepsFiles) pending.room = roomFiles;
            memory = {};
            memory.open(memoryFile(), true);
            if (isMemoryOfRoom(token)) break;
        }
    }
    // Only a room without a stored token uses up the allowance. With 4 left, four such rooms get
    // files, and the fifth is played without them.
    if (!memory.room && --newRoomsLeft < 0) {
        pending.room = roomFiles = "";
        memory.open("", false);
    }
    if (!memory.room) memory.setRoom(token);
    return isSame;
}

void LocationChecks::resendLost() {
    std::vector<i64> lost;
    // Held checks are missing from the room on purpose. `recogniseRoom` must have run before, or
    // checks earned in another room of the same seed could be sent.
    const auto isLost = [&](i64 location) { return ApSession_IsLocationOpen(location) && !unconfirmed.contains(location) && !held.contains(location); };
    std::ranges::copy_if(g_session.memory.checks, std::back_inserter(lost), isLost);
    if (!lost.empty() && send(lost)) ApLog_Print("[AP NET] the room has forgotten %zu check(s): sent again\n", lost.size());
    if (goalReached) sendGoal();
}

// The order avoids sending twice: in a room with files `resendUnconfirmed` fills `sent`, and the
// other two leave out what is in there.
void LocationChecks::resend() {
    resendUnconfirmed();
    resendJournal();
    resendPending();
}

void LocationChecks::resendUnconfirmed() {
    // Emptied first, because `send` puts back what it has sent. From {1, 2, 3} with 2 already
    // checked, 1 and 3 are sent and 2 is dropped; if the message fails, 1 and 3 return to the set.
    const std::set<i64> left = std::exchange(unconfirmed, {});
    if (left.empty()) return;
    std::vector<i64> open;
    std::ranges::copy_if(left, std::back_inserter(open), [](i64 location) { return !ApSession_IsLocationChecked(location); });
    const bool isSent = send(open);
    if (!isSent) unconfirmed.insert(open.begin(), open.end());
    ApLog_Print("[AP NET] held checks: sent=%zu rearmed=%zu already_settled=%zu\n", isSent ? open.size() : 0, isSent ? 0 : open.size(),
                left.size() - open.size());
}

void LocationChecks::resendJournal() {
    if (soloJournal.empty() || ApSession_GetRoomSeedName() != soloSeed) return;
    const auto bytes = File_ReadWhole(soloJournal, LongestJournal);
    if (!bytes) return;
    const std::set<i64>& open = g_session.line.client->missingLocations();
    std::vector<i64> left;
    std::set<i64> seen;
    for (std::string_view text{reinterpret_cast<const char*>(bytes->data()), bytes->size()}; !text.empty();) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        const auto id = readJournalLine(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
        if (id && open.contains(*id) && !held.contains(*id) && !ApSession_IsLocationChecked(*id) && seen.insert(*id).second) left.push_back(*id);
    }
    // Bypasses `send`, so these checks enter neither `sent` nor `unconfirmed`. The journal is
    // kept, so a check that got lost is found again at the next join.
    if (left.empty() || !Session_Send("solo_journal_resend", [&] { return g_session.line.client->LocationChecks(left); })) return;
    ++generation;
    ApLog_Print("[AP NET] solo journal: resent %zu check(s)\n", left.size());
}

std::vector<i64> LocationChecks::listWritten() {
    std::vector<std::string> names;
    if (!pending.list(names)) ApLog_WriteLine("[AP NET] could not read all pending hosted checks\n");
    std::vector<i64> locations;
    for (const std::string& name : names)
        if (const auto location = readId(name)) locations.push_back(*location);
    return locations;
}

void LocationChecks::resendPending() {
    std::vector<i64> open;
    for (const i64 location : listWritten()) {
        written.insert(location);
        if (held.contains(location)) continue;
        // A file alone doesn't show that the check was earned, so the location is set aside in
        // `unproven` and is not sent below.
        if (soloJournal.empty() && !g_session.memory.checks.contains(location)) g_session.memory.unproven.checks.insert(location);
        if (g_session.line.client->checkedLocations().contains(location))
            settle(location);
        else if (g_session.line.client->missingLocations().contains(location) && !sent.contains(location) &&
                 !g_session.memory.unproven.checks.contains(location))
            open.push_back(location);
    }
    send(open);
}
