/*
 * Moves adventures between the running game and the four saved places, and keeps the multiworld
 * room of each place in step with the card. A change goes into `g_savedGames` and is stored
 * through `MemCardFlow_StoreSlots`, while `s_pending` or `s_replaced` remembers what belongs to
 * it. `SlotsSave_OnCommitted` finishes the job when the card has answered: room data change only
 * after a successful store, and a failed replacement is taken back. `s_room` carries the choice of
 * place and the outcome to the caller.
 */
#include "game/engine/cards/slots_save.h"

#include "game/asks/checks.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/game_globals.h"
#include "psx/memcard/card_files.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

namespace {
constexpr const char* SlotsPath = "bu00:BASCUS-90817-SLOTS";
constexpr u32 SlotsFileSize = CardHeaderSize + SlotsDataSize;
using SlotsFile = std::array<u8, SlotsFileSize>;

struct {
    i32 profile = -1;  // adventure whose room is stored after the adventure itself; -1: none
    SaveRoomRecord record;
    bool isBound;      // true: the adventure is a new one for `SlotsRoom::boundProfile`, and `before` was read
    SlotsFile before;  // the card's file before the change, for `restoreCard`
} s_pending;
SlotsRoom s_room;

struct {
    i32 profile = -1;  // adventure that is being deleted or replaced by a copy; -1: none
    AdventureProfile before;
    SaveRoomRecord room;  // the adventure's multiworld room after the change
} s_replaced;

Bytes bytesOf(const AdventureProfile& profile) { return {reinterpret_cast<const u8*>(&profile), sizeof profile}; }

struct {
    AdventureProfile profile[ProfileCount];
    CardFile read;
    i32 frame;
    bool valid;
} s_summaries;

// Keeps the card's summaries for 30 frames: a read in frame 100 serves up to frame 129. A failed
// read is kept as long. A frame counter that has gone back also causes a new read.
void readSummaries() {
    constexpr i32 Lifetime = 30;
    auto& s = s_summaries;
    const i32 frame = Globals().frameCounter;
    if (s.valid && frame >= s.frame && frame - s.frame < Lifetime) return;
    s.valid = true;
    s.frame = frame;
    s.read = MemCard_ReadFile(SlotsPath, {reinterpret_cast<u8*>(s.profile), sizeof s.profile}, CardHeaderSize + offsetof(SaveRecord, profile));
}

i32 percentOf(const AdventureProfile& profile) { return Progress_ComputeTotals(profile).total; }

// Besides checking, this fills `s_pending.before`, which `restoreCard` needs later. The place to
// be replaced must still have the expected fingerprint, and all four adventures on the card must
// equal those in memory, so that the store changes no other place unnoticed.
bool isFileAsBound(u32 profile) {
    const SaveRecord& slots = *g_savedGames;
    if (MemCard_ReadFile(SlotsPath, s_pending.before, 0) != CardFile::Done) return false;
    const u8* const onCard = s_pending.before.data() + CardHeaderSize + offsetof(SaveRecord, profile);
    char fingerprint[17];
    SaveRoom_HashFingerprint({onCard + profile * sizeof(AdventureProfile), sizeof(AdventureProfile)}, fingerprint);
    return std::strcmp(fingerprint, s_room.fingerprint) == 0 && std::memcmp(onCard, slots.profile, sizeof slots.profile) == 0;
}

// Without a bound place any store may go ahead. With one, only that place is allowed, and the file
// is read last, after the cheaper tests.
bool mayStore(u32 profile) {
    if (s_room.boundProfile < 0) return true;
    return i32(profile) == s_room.boundProfile && SaveRoom_CanBindSlot(profile, s_room.record) && isFileAsBound(profile);
}

void prepareRoom(u32 profile) {
    if (s_room.selectedProfile < 0 && s_room.boundProfile < 0) return;
    // `mayStore` lets no other place through while one is bound, so `selectedProfile` isn't
    // negative in the second branch.
    if (i32(profile) == s_room.boundProfile)
        s_pending.record = s_room.record;
    else if (!SaveRoom_GetSlotRecord(u32(s_room.selectedProfile), &s_pending.record))
        return;
    s_pending.profile = i32(profile);
    s_pending.isBound = i32(profile) == s_room.boundProfile;
    // Hashes the running adventure after `ApCheck_GiveBackRewards` has changed it, as it was just
    // put into the slots.
    SaveRoom_HashFingerprint(bytesOf(Progress_Adventure()), s_pending.record.fingerprint);
}

bool isFileAsBefore() {
    SlotsFile now;
    return MemCard_ReadFile(SlotsPath, now, 0) == CardFile::Done && now == s_pending.before;
}

// Writes only if the card's file differs from the old one. If writing fails, `s_pending.before`
// and the adventures in memory stay as they are, so `SlotsSave_RestoreAgain` can try again.
void restoreCard() {
    if (!isFileAsBefore() && MemCard_WriteFile(SlotsPath, s_pending.before) != CardFile::Done) {
        s_room.status = SlotsRoomStatus::RestoreFailed;
        return;
    }
    // Memory must follow the card, or the next store would bring the refused adventure back.
    std::memcpy(static_cast<void*>(g_savedGames), s_pending.before.data() + CardHeaderSize, sizeof(SaveRecord));
    if (MemCard_IsOlder(s_pending.before)) SaveData_MoveUnlocks(g_savedGames->records);
    s_room.status = SlotsRoomStatus::Refused;
}

// Call this after the place has got its new room, since otherwise the place itself would still
// count as a user of the old one.
void noteUnused(const SaveRoomRecord& left) {
    if (left.kind != SaveRoomKind::Solo || SaveRoom_CountSoloSlots(left.room_id) != 0 || SaveRoom_IsPlayedOnOtherDisc(left.room_id)) return;
    std::snprintf(s_room.unusedRoom, sizeof s_room.unusedRoom, "%s", left.room_id);
    s_room.status = SlotsRoomStatus::RoomUnused;
}

// The store and the binding must both succeed; otherwise the old file goes back. `boundProfile` is
// cleared only on success, so after a refusal the place is still bound.
void commitBound(i32 profile, bool stored) {
    if (!stored || !SaveRoom_BindSlotChecked(u32(profile), s_pending.record)) return restoreCard();
    s_room.selectedProfile = profile;
    s_room.boundProfile = -1;
}

void commit(i32 profile) {
    if (SaveRoom_UpdateSlotRecord(u32(profile), s_pending.record))
        s_room.selectedProfile = profile;
    else
        s_room.status = SlotsRoomStatus::RoomNotUpdated;
}

// The request comes first, so a refusal leaves everything unchanged. The new adventure still
// reaches the card, because the store starts in a later update.
bool replace(u32 profile, const AdventureProfile& with, const SaveRoomRecord& room) {
    SaveRecord* const slots = g_savedGames;
    if (!slots || !MemCardFlow_StoreSlots()) return false;
    s_replaced = {i32(profile), slots->profile[profile], room};
    slots->profile[profile] = with;
    return true;
}

void finishReplacing(bool stored) {
    const i32 profile = std::exchange(s_replaced.profile, -1);
    if (profile < 0) return;
    SaveRoomRecord left{};
    // The old room must be read before the update below replaces it; `noteUnused` needs it.
    SaveRoom_GetSlotRecord(u32(profile), &left);
    // The card still has the old adventure, so memory gets it back too.
    if (!stored)
        g_savedGames->profile[profile] = s_replaced.before;
    else if (!SaveRoom_UpdateSlotRecord(u32(profile), s_replaced.room))
        s_room.status = SlotsRoomStatus::RoomNotUpdated;
    else
        noteUnused(left);
}
}  // namespace

SlotsRoom& SlotsSave_Room() { return s_room; }
void SlotsSave_RestoreAgain() { restoreCard(); }
i32& SlotsSave_PlayedProfile() { return Progress_Played().slot; }

// Describes what the card holds, which can lag behind `g_savedGames`. A missing file counts as
// empty places, other read errors as unavailable; a negative character marks an empty place.
std::string SlotsSave_FormatSummary(u32 profile) {
    if (profile >= ProfileCount) return {};
    readSummaries();
    const AdventureProfile& saved = s_summaries.profile[profile];
    if (s_summaries.read == CardFile::Missing) return "Empty";
    if (s_summaries.read != CardFile::Done) return "Unavailable";
    if (saved.character < 0) return "Empty";
    // `strnlen` stops at the end of the array, so a name that fills it needs no final zero.
    return std::string(saved.name, strnlen(saved.name, sizeof saved.name)) + ' ' + std::to_string(percentOf(saved)) + '%';
}

// Copies from memory, so changes that the card doesn't have yet are included. When it returns
// false, nothing has been changed.
bool SlotsSave_LoadProfile(u32 profile) {
    GameGlobals& g = Globals();
    if (profile >= ProfileCount || !g_savedGames || g_savedGames->profile[profile].character < 0) return false;
    Progress_Adventure() = g_savedGames->profile[profile];
    ApCheck_ForgetOwnRewards();
    g.characterIds[0] = Progress_Adventure().character;
    std::snprintf(Game().profileName, sizeof Game().profileName, "%.16s", Progress_Adventure().name);
    Game().completion = Progress_ComputeTotals(Progress_Adventure());
    SlotsSave_PlayedProfile() = i32(profile);
    return true;
}

// True means that the store was accepted; the outcome comes with `SlotsSave_OnCommitted`. If an
// ordinary store fails, the adventure stays in `g_savedGames`, and the next store includes it.
bool SlotsSave_StoreProfile(u32 profile) {
    s_room.status = SlotsRoomStatus::None;
    if (profile >= ProfileCount || !mayStore(profile)) {
        s_room.status = SlotsRoomStatus::Refused;
        return false;
    }
    if (!MemCardFlow_StoreSlots()) return false;
    SaveRecord& slots = *g_savedGames;
    ApCheck_GiveBackRewards(Progress_Adventure());
    slots.profile[profile] = Progress_Adventure();
    SlotsSave_PlayedProfile() = i32(profile);
    prepareRoom(profile);
    return true;
}

// Deleting is replacing by a reset adventure with an empty room record.
bool SlotsSave_DeleteProfile(u32 profile) {
    AdventureProfile empty;
    SaveData_ResetProfile(empty);
    return profile < ProfileCount && replace(profile, empty, {});
}

bool SlotsSave_CopyProfile(u32 from, u32 to) {
    if (from >= ProfileCount || to >= ProfileCount || from == to || !g_savedGames) return false;
    SaveRoomRecord room{};
    SaveRoom_GetSlotRecord(from, &room);
    return replace(to, g_savedGames->profile[from], room);
}

// The early return leaves `s_pending` and `s_replaced` filled, so the newer store's result settles
// them. Both are emptied when they are used, so a further call does nothing more.
void SlotsSave_OnCommitted(bool stored) {
    s_summaries.valid = false;
    if (MemCardFlow_StoresSlotsAgain()) return;  // a newer store follows, and only its result counts
    finishReplacing(stored);
    const i32 profile = std::exchange(s_pending.profile, -1);
    if (profile < 0) return;
    if (s_pending.isBound && profile == s_room.boundProfile)  // while the card was slow, the player may have chosen another place
        commitBound(profile, stored);
    else if (stored)
        commit(profile);
}
