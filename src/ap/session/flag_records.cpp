/*
 * Keeps sets of progress bits in step with the room's storage. Joining a slot binds each record to
 * its key and registers functions through which the room's value arrives in `take`. Game events
 * add bits with `set`, and `write` sends those that the room may lack. A record accepts no bits
 * before it is bound and sends none before the room's value is known, but bits set in between stay
 * pending and go out later.
 */
#include "ap/session/flag_records.h"
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "core/ids/location.h"
#include "core/log.h"
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

constexpr u32 DoorBits = 0xF, Hubs = 4;
constexpr u32 FinalScenePlayed = 1, FinalOpenMessageShown = 2;
constexpr int Bosses = 5;
constexpr u32 HubBosses = 0xF, FinalBoss = 0x10, BossesCopied = 0x20;  // BossesCopied: copyBossesOfOldRoom has run; this bit stands for no boss

FlagRecords& flags() { return g_session.flags; }

}  // namespace

bool FlagRecord::bind(const RoomScope& scope) {
    key = std::string(name) + ":" + scope.suffix();
    std::string now = StorageKey_LengthPrefixed(scope.address) + StorageKey_LengthPrefixed(key);
    // The server's address is part of the identity, so equal keys on two servers don't share bits.
    // When the same slot is joined again, `known` and `pending` survive, but `forget` empties
    // `inFlight`, so unanswered bits are sent once more. That is harmless, since "or" with the
    // same bits changes nothing.
    const bool isSame = identity == now;
    if (!isSame) clear();
    identity = std::move(now);
    forget();
    return isSame;
}

void FlagRecord::forget() {
    isKnown = false;
    inFlight = 0;
}

bool FlagRecord::set(u32 bits) {
    // All or nothing: with `known` = 1, a call with 3 adds nothing, not even bit 2. Callers with
    // several bits must take out the known ones first.
    if (identity.empty() || bits == 0 || (bits & ~allowed) || (bits & known)) return false;
    known |= bits;
    pending |= bits;
    return true;
}

void FlagRecord::write() {
    // With `pending` = 5 and `inFlight` = 1, only 4 is sent, and a record that writes alone waits
    // for the reply instead. If the write fails, `inFlight` stays as it was, so the next call
    // tries again.
    const u32 fresh = pending & ~inFlight;
    if (fresh == 0 || !isKnown || (writesAlone && inFlight) || !Storage_MayWriteProgress()) return;
    if (Storage_Write(writer, key, 0, true, "or", fresh)) inFlight |= fresh;
}

bool FlagRecord::take(const json& value, bool isReply) {
    const bool isNew = value.is_null() && !isReply;  // the room has no value yet
    const auto bits = isNew ? 0 : StorageJson_ReadInRange(value, 0, allowed);
    if (!bits) return false;
    // Has to run before `pending` is computed below: the room's value counts as 0 here, so all
    // copied bits become pending and are written.
    if (isNew && this == &flags().bossesWon) flags().copyBossesOfOldRoom();
    isKnown = true;
    known |= u32(*bits);
    // Example: `known` = 3 and the room sends 1, so `known` stays 3 and `pending` becomes 2.
    pending = known & ~u32(*bits);  // includes bits that the server has lost by returning to an older save
    if (isReply) inFlight &= pending;
    const char* const event = isReply ? "reply" : "retrieved";
    if (this == &flags().doors)
        ApLog_Print("%s %s valid=1 history=%x pending=%x\n", logTag, event, known & ~pending, pending);
    else
        ApLog_Print("%s %s valid=1 bits=%u pending=%u\n", logTag, event, known, pending);
    // Sends bits that were set before the room's value arrived, or that had to wait for this
    // reply.
    write();
    return true;
}

void FlagRecords::bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values) {
    for (FlagRecord* record : {&doors, &finalScene, &bossDoorScenes, &bossesWon, &finalWon}) {
        // Another room or slot needs a copy of its own; after rejoining the same one, the earlier
        // copy still counts.
        if (!record->bind(scope) && record == &bossesWon) bossesCopied = false;
        // The functions keep a pointer to the record, so the records must not move while `values`
        // is in use.
        values.push_back(
            {record->key, [record](const json& value, const json* before) { return record->take(value, before); }, [record] { return json(record->known); }});
    }
    doorsOfConnection = 0;
    ApLog_Print("[AP DOOR] connected: session reset, inventory/storage barrier pending\n");
}

void FlagRecords::clear() {
    for (FlagRecord* record : all()) record->clear();
    bossesCopied = false;
}

void FlagRecords::forget() {
    for (FlagRecord* record : all()) record->forget();
}

void FlagRecords::write() {
    for (FlagRecord* record : all()) record->write();
}

// Finds out which bosses were beaten in this room with older versions of this program. Those versions stored no record, so the checked locations are used
// instead. If no client of the slot has joined before, checked locations prove nothing: the server also checks them when other players collect their items.
void FlagRecords::copyBossesOfOldRoom() {
    if (bossesCopied) return;
    u32 beaten = 0;
    for (int boss = 0; boss < Bosses && !g_session.admission.isFirstClient(); ++boss)
        if (ApSession_IsLocationChecked(ids::Loc::boss(boss))) beaten |= 1u << boss;
    // If beating the last boss is the goal, its checked location isn't taken as a win. With bosses
    // 0, 2 and 4 checked, `beaten` is 0x15 and `bits` becomes 0x25; otherwise it would be 0x35.
    const u32 counted = g_seedPlan.isLoaded() && g_seedPlan.rules().zyroxIsGoal ? HubBosses : HubBosses | FinalBoss;
    // BossesCopied makes the value nonzero even if no boss was beaten, so that a record is written
    // at all and later joins don't find the key absent.
    const u32 bits = (beaten & counted) | BossesCopied;
    ApLog_Print("[AP BOSS WON] key absent: one-time copy of checked bosses, checked=%u bits=%u\n", beaten, bits);
    bossesCopied = true;
    bossesWon.known |= bits;
    bossesWon.pending |= bits;
}

bool ApSession_TakeDoorBarrier() { return std::exchange(flags().doorBarrier, false); }

bool ApSession_IsDoorStateSynced() { return g_session.line.admitted && flags().doors.isKnown && g_session.items.waiting.empty() && !flags().doorBarrier; }

u32 ApSession_GetOpenedDoorBits() { return flags().doors.known; }
u32 ApSession_GetDoorSessionBits() { return flags().doorBarrier ? 0 : flags().doorsOfConnection; }

// Needs the synced state, unlike `ApSession_MarkDoorCompleted`, which also accepts doors while the
// room's value is still awaited.
void ApSession_MarkDoorSessionBits(u32 bits) {
    if (ApSession_IsDoorStateSynced()) flags().doorsOfConnection |= bits & DoorBits;
}

void ApSession_MarkDoorCompleted(u32 bits) {
    FlagRecord& doors = flags().doors;
    if (doors.identity.empty() || flags().doorBarrier) return;
    const u32 before = flags().doorsOfConnection;
    flags().doorsOfConnection |= bits & DoorBits;
    // Known bits are taken out because `set` would refuse the whole call: with `known` = 1 and
    // `bits` = 3, it gets 2.
    doors.set(bits & DoorBits & ~doors.known);
    doors.write();
    if (flags().doorsOfConnection == before) return;
    ApLog_Print("[AP DOOR] completed bit=%x session=%x pending=%x ready=%d\n", bits, flags().doorsOfConnection, doors.pending, ApSession_IsDoorStateSynced());
}

static bool isKnownNow(const FlagRecord& record) { return g_session.line.admitted && record.isKnown; }

// False also for a bit that is already known, so the callers log and write just once for each
// event.
static bool mark(FlagRecord& record, u32 bits) { return !g_session.line.refused && record.set(bits); }

bool ApSession_IsFinalSceneKnown() { return isKnownNow(flags().finalScene); }
bool ApSession_IsFinalScenePlayed() { return flags().finalScene.known & FinalScenePlayed; }
bool ApSession_IsFinalOpenMessageShown() { return flags().finalScene.known & FinalOpenMessageShown; }

void ApSession_MarkFinalScenePlayed() {
    if (!mark(flags().finalScene, FinalScenePlayed)) return;
    ApLog_Print("[AP ZYROX SCENE] played; recording seen (known=%d)\n", flags().finalScene.isKnown);
    flags().finalScene.write();
}

void ApSession_MarkFinalOpenMessageShown() {
    if (!mark(flags().finalScene, FinalOpenMessageShown)) return;
    ApLog_Print("[AP ZYROX SCENE] open message shown; recording (known=%d)\n", flags().finalScene.isKnown);
    flags().finalScene.write();
}

bool ApSession_IsBossDoorSceneKnown() { return isKnownNow(flags().bossDoorScenes); }
bool ApSession_IsBossDoorScenePlayed(u32 boss) { return boss < Hubs && (flags().bossDoorScenes.known >> boss & 1); }

void ApSession_MarkBossDoorScenePlayed(u32 boss) {
    // The range check comes first, since shifting by 32 or more is undefined.
    if (boss >= Hubs || !mark(flags().bossDoorScenes, 1u << boss)) return;
    ApLog_Print("[AP BOSS DOOR SCENE] hub %u played; recording seen (known=%d)\n", boss, flags().bossDoorScenes.isKnown);
    flags().bossDoorScenes.write();
}

bool ApSession_IsBossWonKnown() { return isKnownNow(flags().bossesWon); }
// May contain BossesCopied (0x20), which callers must not count as a boss.
u32 ApSession_GetBossWonBits() { return g_session.line.refused ? 0 : flags().bossesWon.known | flags().finalWon.known; }

void ApBoss_RecordWin(u32 bits) {
    // Only exactly 0x40 goes to `finalWon`. Combined with other bits it would reach `bossesWon`,
    // which refuses the whole value.
    FlagRecord& record = bits == flags().finalWon.allowed ? flags().finalWon : flags().bossesWon;
    if (g_session.line.refused || record.identity.empty()) return;
    g_session.memory.noteBosses(bits);
    if (!record.set(bits)) return;
    ApLog_Print("[AP BOSS WON] bit %u won; recording (known=%d)\n", bits, record.isKnown);
    record.write();
}
