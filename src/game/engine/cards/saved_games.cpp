/*
 * Runs the traffic with the memory card as a chain of stages, because an answer comes some frames
 * after its request. The public functions only note a wish in `memcardAction`;
 * `MemCardFlow_Update` starts it once the card is at rest and later hands the result to the
 * handler of the current stage. The chains end in `rest`, which frees the card for the next wish
 * and opens it again. The adventures themselves live in `s_slots`, whose records are merged with
 * those of the running game when they are loaded and stored.
 */
#include "game/engine/cards/saved_games.h"

#include "core/ids/game_mode.h"
#include "core/notice.h"
#include "game/asks/recording.h"
#include "game/asks/records.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/ghost_tape.h"
#include "game/engine/sound/sound.h"
#include "psx/memcard/card_files.h"

#include <algorithm>
#include <utility>

namespace {
// The saved adventures stay outside the console's memory, so that loading a save state doesn't bring back old ones.
SlotsData s_slots;
bool s_areKnown;     // true: `s_slots` must not be reset to empty adventures
bool s_slotsWanted;  // true: the adventures must be stored as soon as the card has finished its present request
bool s_isFileKnown;  // false: the next save of the adventures first renames their old file on the card, so that nothing is lost
bool s_hasFailed;    // true: the last attempt to store the adventures has failed

// `size` passes through an `i16`, so it must not exceed 32767.
void request(CardCode code, const char* name, const char* title = nullptr, void* data = nullptr, u32 size = 0) {
    MemCard_SetOperation(code, 0, name, title, data, i16(size));
    MemCard_SetBusy();
}
void requestSlots(CardCode code, const char* title = nullptr) { request(code, SlotsSaveName, title); }
void openCard() { request(CardCode::Open, SlotsSaveName); }

void begin(i16 stage) {
    Globals().memcardStage = stage;
    Globals().memcardReady = 0;
}

// Ends a chain. This clears the action and the ghost index, so a handler must read both before it
// calls this.
void rest(i16 stage) {
    GameGlobals& g = Globals();
    g.memcardStage = stage;
    g.memcardAction = CardAction::None;
    g.memcardReady = 1;
    g.ghostDeleteIndex = -1;
    openCard();
}

// While the flag is set, a second call keeps what has been put into the slots since the first.
// `loadSlots` clears the flag, so that a reset after an unsuccessful load takes effect.
void resetSlots() {
    GameGlobals& g = Globals();
    if (g.saveDefaultsSet == 1) return;
    SaveData_Reset(s_slots.save);
    g.saveDefaultsSet = 1;
}

// `saveChecked` is 0 until the answer arrives, which makes `MemCardFlow_StoreSlots` refuse in the
// meantime.
void loadSlots() {
    GameGlobals& g = Globals();
    g.saveChecked = g.saveLoaded = g.saveDefaultsSet = 0;
    begin(CardStage::Loading);
    requestSlots(CardCode::Load);
}

void acceptSlots();

// Goes on with empty adventures and the running game's records. `saveChecked` becomes 1, so
// storing is allowed, while `saveLoaded` stays 0 because nothing came from the card.
void startWithoutSave(i16 stage) {
    // A loaded save state may wrongly say that the card is empty. The known adventures must stay.
    if (s_areKnown && s_slots.save.magic == SaveMagic) return acceptSlots();
    GameGlobals& g = Globals();
    resetSlots();
    // A best lap of 0 on the first track is taken as the sign that the record tables were never
    // filled.
    if (!Progress_Records().track[0].normal.bestLap.time) Progress_InitRecordTables(Progress_Records());
    s_slots.save.records = Progress_Records();
    g.saveChecked = 1;
    g.saveLoaded = 0;
    rest(stage);
}

// Clearing the flag makes the next store set the damaged file aside instead of overwriting it.
// `acceptSlots` and `startWithoutSave` can't call each other endlessly: the latter goes back only
// if the magic number is right, and then `acceptSlots` doesn't refuse.
void refuseSlots(i16 stage) {
    s_isFileKnown = false;
    Notice_Print("[VEK] The saved games can't be read: their file is damaged. Older ones: OPTIONS > Backups\n");
    Globals().saveInvalid = stage == CardStage::NoSave;
    startWithoutSave(stage);
}

// Success doesn't set the flag here. Only a finished load or store does, so a retry after a failed
// store passes through the renaming again.
bool keepUnknownFile() { return s_isFileKnown || File_KeepDamaged(MemCard_SlotPath(MemCard_BuildPath(0, SlotsSaveName))); }

// Only the `MutePads` bits are taken from the saved options; the other bits of the running mode
// stay.
void takeVibration() {
    constexpr u32 Mute = ids::GameMode::MutePads;
    Game().gameMode = (Game().gameMode & ~Mute) | (s_slots.save.records.options.modeBits & Mute);
}

void acceptSlots() {
    GameGlobals& g = Globals();
    if (s_slots.save.magic != SaveMagic) return refuseSlots(CardStage::NoSave);
    SaveData_Mend(s_slots.save);
    s_areKnown = true;
    g.saveChecked = g.saveLoaded = 1;
    g.saveInvalid = 0;
    // The running game's records must be merged in first, because the next line overwrites them.
    Progress_MergeRecords(s_slots.save.records, Progress_Records());
    Progress_Records() = s_slots.save.records;
    Sound_ApplyOptionVolumes();
    takeVibration();
    rest(CardStage::Ready);
}

// With 5 ghosts and row 1, entries 2 to 4 move to 1 to 3 and the count becomes 4. A row outside
// the list, such as -1, changes nothing.
void eraseListed(CardState& card, i32 row) {
    if (row < 0 || row >= card.listedCount) return;
    std::move(card.listed + row + 1, card.listed + card.listedCount, card.listed + row);
    --card.listedCount;
}

// With 3 ghosts and row 1, entries 1 and 2 move to 2 and 3, and the new ghost takes 1. If the list
// is full, its last entry drops out; a row past the end is moved to the end.
void insertListed(CardState& card, i32 row) {
    const i32 most = i32(std::size(card.listed));
    row = std::clamp<i32>(row, 0, std::min<i32>(card.listedCount, most - 1));
    card.listedCount = i16(std::min(card.listedCount + 1, most));
    std::move_backward(card.listed + row, card.listed + card.listedCount - 1, card.listed + card.listedCount);
    card.listed[row] = card.newGhost;
}

// When a ghost is replaced, the old one has already left the list here, so `ghostInsertIndex` is
// applied to the shortened list.
void finishGhost() {
    GameGlobals& g = Globals();
    Recording_Save(Card_State().ghostName);
    insertListed(Card_State(), g.ghostInsertIndex);
    GhostCatalogue_Invalidate();
    Ghost_OnStored();
    g.saveStored = 1;
    rest(CardStage::Ready);
}

// A replaced ghost is deleted only now, when the new one is on the card.
void ghostIsStored() {
    GameGlobals& g = Globals();
    if (g.ghostDeleteIndex < 0) return finishGhost();
    begin(CardStage::Deleting);
    request(CardCode::Delete, Card_State().chosenGhost);
}

// Ends both a plain deletion and the second half of a replacement. `memcardAction` still holds
// `StoreGhost` in the latter case, which tells them apart. If the old ghost can't be deleted
// during a replacement, it stays in the list and the new one is added all the same.
void ghostIsDeleted(i16 result) {
    GameGlobals& g = Globals();
    const bool isGone = result == CardResult::Done, isReplaced = g.memcardAction == CardAction::StoreGhost;
    if (isGone) {
        Recording_Delete(0, Card_State().chosenGhost);
        eraseListed(Card_State(), std::exchange(g.ghostDeleteIndex, i16(-1)));
    } else {
        Notice_Print("[VEK] The ghost %s could not be deleted\n", Card_State().chosenGhost);
    }
    if (isReplaced) return finishGhost();
    GhostCatalogue_Invalidate();
    g.saveStored = isGone;
    rest(CardStage::Ready);
}

void chooseGhost(i32 row) { MemCard_GhostFileName(Card_State().chosenGhost, Card_State().listed[row]); }

// Called in updates at rest; false means that no action waits. `begin` leaves the resting stages,
// so an action is started once although `memcardAction` stays set until `rest`.
bool startAction() {
    static constexpr char Title[] = "Velocity Edge Karts";
    static char title[64];
    GameGlobals& g = Globals();
    CardState& card = Card_State();
    switch (g.memcardAction) {
    case CardAction::StoreSlots:
        if (!keepUnknownFile()) {  // the old file can't be renamed, and may be the player's only copy
            s_hasFailed = true;
            SlotsSave_OnCommitted(false);
            // No card request was made, so no answer will end this action. Without this call, each
            // update would try the renaming again.
            rest(Globals().memcardStage);
            return true;
        }
        Text_ToFullWidth(title, sizeof title, Title);
        requestSlots(CardCode::Store, title);
        begin(CardStage::Storing);
        return true;
    case CardAction::StoreGhost:
        request(CardCode::Store, card.ghostName, card.ghostTitle, g.ghostSaveRecord.get(), GhostTapeSize);
        begin(CardStage::Storing);
        return true;
    case CardAction::DeleteGhost:
        request(CardCode::Delete, card.chosenGhost);
        begin(CardStage::Deleting);
        return true;
    default: return false;
    }
}

void onLoaded(i16 result) {
    // Must come before the handlers, because `acceptSlots` may still find a wrong magic number and
    // set the flag back to false.
    s_isFileKnown = result == CardResult::Done;
    switch (result) {
    case CardResult::Done: return acceptSlots();
    case CardResult::Missing: return startWithoutSave(CardStage::NoSave);
    default: return refuseSlots(CardStage::Error);
    }
}

// After a failed store the card is at rest again, so a menu can ask for another store.
void onStored(i16 result) {
    // Also set after a failure: the adventures in memory may be newer than those on the card, and
    // a card that seems empty later must not reset them.
    s_areKnown = true;
    GameGlobals& g = Globals();
    const bool isGhost = g.memcardAction == CardAction::StoreGhost;
    if (!isGhost) s_hasFailed = result != CardResult::Done;
    // `rest` also drops `ghostDeleteIndex`, so a ghost that was to be replaced survives a failed
    // store.
    if (result != CardResult::Done) return rest(CardStage::Ready);
    if (isGhost) return ghostIsStored();
    s_isFileKnown = true;  // not before: a drive that was missing may come back with older adventures
    g.saveInvalid = 0;
    g.saveStored = 1;
    rest(CardStage::Ready);
}

// Every result other than a missing file leads to a load, whose own result then decides whether
// the file is usable.
void onOpened(i16 result) {
    if (result == CardResult::Missing) {
        Globals().saveInvalid = 0;
        startWithoutSave(CardStage::NoSave);
    } else {
        loadSlots();
    }
}

void answer(i16 result) {
    switch (Globals().memcardStage) {
    case CardStage::Start: return onOpened(result);
    case CardStage::Loading: return onLoaded(result);
    case CardStage::Storing: return onStored(result);
    case CardStage::Deleting: return ghostIsDeleted(result);
    default: return openCard();  // as long as there is no request, the game opens the card again and again
    }
}

bool isAtRest() { return Globals().memcardStage >= CardStage::Error; }

// Accepts one action at a time. Clearing `saveStored` here lets the caller tell this request's
// success from that of an earlier one.
bool ask(i16 action) {
    GameGlobals& g = Globals();
    if (!isAtRest() || g.memcardAction != CardAction::None) return false;
    g.memcardAction = action;
    g.memcardReady = g.saveStored = 0;
    return true;
}
}  // namespace

SaveRecord* g_savedGames;

std::span<u8> MemCardFlow_Slots() { return {reinterpret_cast<u8*>(&s_slots), sizeof s_slots}; }

void MemCardFlow_Start() {
    GameGlobals& g = Globals();
    s_isFileKnown = s_slotsWanted = s_areKnown = s_hasFailed = false;
    SaveData_Reset(s_slots.save);
    g_savedGames = &s_slots.save;
    g.memcardStage = CardStage::Start;
    g.memcardAction = CardAction::None;
    g.memcardReady = 1;
    g.saveDefaultsSet = 1;
    g.saveChecked = g.saveLoaded = g.saveInvalid = g.saveStored = 0;
    g.ghostLoadIndex = g.ghostDeleteIndex = -1;
    openCard();
}

// A waiting wish is taken up first, so it can start in the same update. An action that starts
// takes precedence over the answer to the open request that `rest` has made.
void MemCardFlow_Update() {
    if (s_slotsWanted && ask(CardAction::StoreSlots)) s_slotsWanted = false;
    if (isAtRest() && startAction()) return;
    const CardState& card = Card_State();
    if (MemCard_OperationDone(CardResult::Busy)) return;
    // Only the end of the expected operation on the expected card may move the stage on.
    if (card.last.code == card.expected.code && card.last.card == card.expected.card) answer(card.result);
}

// Reads into a local copy, so a failed read leaves the known adventures as they are. The card
// state is put back at the end, because the chain of stages goes on from it as if this read hadn't
// happened.
void MemCardFlow_ReadNow() {
    const CardState before = Card_State();
    SlotsData read;
    if (Globals().saveLoaded && MemCard_LoadSave(0, SlotsSaveName, {reinterpret_cast<u8*>(&read), sizeof read}) == CardResult::Done) {
        SaveData_Mend(read.save);
        s_slots = read;
        s_isFileKnown = true;
    }
    Card_State() = before;
}

void MemCardFlow_ForgetFile() { s_isFileKnown = false; }

// Merges into a copy of the saved records, so `s_slots` itself stays unchanged until the next
// store.
void MemCardFlow_KeepRecords() {
    if (!Globals().saveChecked) return;
    RecordsBlock& restored = Progress_Records();
    RecordsBlock kept = s_slots.save.records;
    Progress_MergeRecords(kept, restored);
    restored = kept;
    takeVibration();
}

// True means accepted, not stored. If the card is busy, the wish waits in `s_slotsWanted`, and
// several wishes become one store. The card request itself is made in a later
// `MemCardFlow_Update`, so the caller can still change `g_savedGames` right after this returns;
// `SlotsSave_StoreProfile` relies on that.
bool MemCardFlow_StoreSlots() {
    GameGlobals& g = Globals();
    if (!g.saveChecked) return false;
    s_slotsWanted = !ask(CardAction::StoreSlots);
    Options_CaptureForSave();
    Progress_MergeRecords(Progress_Records(), s_slots.save.records);
    s_slots.save.records = Progress_Records();
    return true;
}

bool MemCardFlow_StoresSlotsAgain() { return s_slotsWanted; }
bool MemCardFlow_HasFailed() { return s_hasFailed && s_isFileKnown; }
void MemCardFlow_ForgetFailure() { s_hasFailed = false; }

bool MemCardFlow_DeleteGhost(i32 row) {
    GameGlobals& g = Globals();
    // `ask` comes last because it already claims the card; a wrong row must not leave an action
    // behind.
    if (row < 0 || row >= Card_State().listedCount || !ask(CardAction::DeleteGhost)) return false;
    g.ghostDeleteIndex = i16(row);
    chooseGhost(row);
    return true;
}

// Row -1 passes the test and leaves `ghostDeleteIndex` at -1, so `ghostIsStored` skips the
// deletion.
bool MemCardFlow_StoreGhost(i32 row) {
    GameGlobals& g = Globals();
    if (row >= Card_State().listedCount || !g.ghostSaveRecord || !ask(CardAction::StoreGhost)) return false;
    g.ghostDeleteIndex = i16(row);
    if (row >= 0) chooseGhost(row);
    return true;
}
