// The multiworld connection for the rest of the program. Call these functions from the game's thread. Returned texts and spans may be gone after the next
// `ApSession_Poll`, or when the room is left. Progress that is made while the connection is lost is usually sent later.
#pragma once
#include "core/types.h"
#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// ---- the connection and the room
void ApSession_Reconnect(std::string address, std::string slotName, std::string password);  // leaves the current room first; connects in the background
void ApSession_RenewLine(const std::string& address = {});  // reconnects to the same room and keeps its seed; address: new address of the room, if it has moved
void ApSession_Rest();  // closes the connection until `ApSession_RenewLine`; the seed stays and new checks wait. Without a seed the room is left
void ApSession_Teardown();
void ApSession_Poll();  // call once a frame; handles what the room has sent. If there is much, the rest waits for the next call
bool ApSession_End();   // call after `ApSession_Teardown` when the program ends. False: the connection's thread still works, so destroy nothing that it uses

// Failed: the room or this program refuses; Unreachable: the attempts continue; GaveUp: no more attempts; Resting: closed by `ApSession_Rest`.
enum class ApStatus { None, Connecting, Connected, Failed, Unreachable, GaveUp, Resting };
ApStatus ApSession_GetConnectionStatus();
const std::string& ApSession_GetStatusText();  // for the player: why connecting has failed; may be empty
bool ApSession_IsSlotConnected();
bool ApSession_IsOtherSeedThere();  // true: the address of the played room now has another seed, which only `ApSession_Reconnect` joins
bool ApSession_IsLockedOut();       // true: the played room was made again, and this program can't play the new one. `ApSession_RenewLine` tries to join again
bool ApSession_IsPlayed(const std::string& seedName, const std::string& slotName);  // true if this seed is loaded for this slot, with or without a connection
int ApSession_GetSlotNumber();                                                      // -1 until a slot is joined
int ApSession_GetPlayerCount();
const std::string& ApSession_GetDisplayAddress();  // the server's host name, without port and path
const std::string& ApSession_GetServerAddress();   // lower case, without the scheme; can have a port and a path
const std::string& ApSession_GetRoomSeedName();
const std::string& ApSession_GetSlotName();
std::optional<u64> ApSession_GetRoomSlotHash();  // hash of seed and slot name; empty without a connection
// Random number of a room and slot; a room that is made again from the same seed usually has another one. Empty without a connection, and for a moment after
// joining.
std::optional<u64> ApSession_GetRoomFeedToken();
bool ApSession_IsPlayerOnThisGame(int slot);
bool ApSession_TakeRoomLeft();  // true once if the game must forget the items of the last room

// Steps of `ApSession_Reconnect`. Call that function, not these.
bool ap_net_init(const std::string& address);  // false: connecting is not allowed now, and the status text has the reason
void ApSession_SetCredentials(const std::string& slotName, const std::string& password);

// ---- what other folders provide; null removes a function
void ApSession_SetConnectGate(const char* (*reasonToStayAway)());  // reasonToStayAway returns a text for the player, or null if connecting is allowed now
void ApSession_SetReconnectHook(void (*before)());  // called at the start of `ApSession_Reconnect`, so that the server of a solo room can be ended
// called with the room that is being joined; both null: there is no room any more
void ApSession_SetRoomChangedHook(void (*changed)(const char* address, const char* slotName));
void ApSession_SetSoloJobQuery(bool (*isRunning)());
bool ApSession_IsSoloJobActive();
// Sets the room that this computer hosts, and the file in which the room's checks are written down; empty texts: none.
void ApSession_SetSoloRoom(const std::string& journalPath, const std::string& seedName);
void PendingStore_SetRoot(const std::string& folder);  // folder of the saved adventures, in which the session also stores progress

// ---- locations, the goal, and progress that the room may lack
bool ApSession_SendCheck(i64 location);  // stores and sends an earned check. False: the check already awaits confirmation, or the room can't be played
void ApSession_HoldCheck(i64 location);  // stores a check without sending it; `ApSession_SendCheck` or `ApSession_SendHeldChecks` sends it later
void ApSession_SendHeldChecks();
bool ApSession_TakeUnwrittenCheck();   // true once if the disk refused a check, which may therefore be lost
bool ApSession_IsProgressKnown();      // true: the room has sent its progress; until then `ApSession_HasUnprovenProgress` returns false
bool ApSession_HasUnprovenProgress();  // true: files hold progress that may be somebody else's and that the room may lack; ask the player before sending it
void ApSession_SendUnprovenProgress();
int ApSession_CountWaitingChecks();              // checks that the room has not confirmed; held checks don't count, nor sent ones in a room on this computer
void send_goal();                                // reports to the room that the player has reached the goal; repeated after each new connection
bool ApSession_IsLocationChecked(i64 location);  // true as soon as the check was sent, even if the room hasn't confirmed it
bool ApSession_IsSlotLocation(i64 location);
bool ApSession_IsLocationOpen(i64 location);  // true if the slot has the location and it isn't checked yet
// A checked location proves no win: when another player finishes, the server may check all locations that hold that player's items.
bool ApSession_IsWon(i64 location);    // true: the player has earned the check with this program, even before a restart
void ApSession_NoteWin(i64 location);  // remembers that the player has earned the check, even if the location is already checked
int ApSession_GetSlotLocationCount();
int ApSession_GetCheckedLocationCount();
u32 ApSession_GetLocationGeneration();  // changes when the slot's locations or checks may have changed

// ---- items
struct ReceivedItem {
    i64 item, location;
    i64 index;  // position in the room's list for this slot, which comes again after a new connection
    i32 player;
    u32 flags;
};
struct ScoutedItem {
    i64 item;
    i32 player;  // the player who gets the item
    u32 flags;
};
struct ItemNames {
    std::string_view item, player;  // "Unknown" if the name is not known
};
std::span<const ReceivedItem> ApSession_TakeReceivedItems(int most);  // up to `most` waiting items, the oldest first; the next call replaces them
std::optional<ItemNames> ApSession_GetReceivedItemNames(i64 item, i32 sender);
bool ApSession_HasScoutInfo();  // the room has said which item lies at each of the slot's locations
const ScoutedItem* ApSession_GetScoutedItem(i64 location);
std::optional<ItemNames> ApSession_GetScoutedItemNames(i64 location);
std::optional<i64> ApAdapt_OwnScoutedItem(i64 location);  // the item at this location if it is for the player; 0: for another player; empty: not known yet

// ---- messages
struct SessionMessage {
    std::string text;
    bool isTalk;  // true for chat and hints, which the chat screen shows brighter than other messages
};
u32 ApSession_GetMessageLogGeneration();                 // changes when the log is emptied; the serial numbers then begin at 1 again
u32 ApSession_GetMessageCount();                         // number of messages since the log was last emptied, including those that are no longer kept
const SessionMessage* ApSession_GetMessage(u32 serial);  // serial: from 1; null: no such message, or it is no longer kept
bool ApSession_Say(const std::string& text);             // sends a chat message; false: there is no connection, or the text is blank or longer than 200 bytes

// ---- DeathLink
struct ReceivedDeath {
    std::string cause, source;
};
std::optional<ReceivedDeath> ApSession_PopDeathLink();  // removes and returns the oldest death that another player has sent; empty: none
u32 ApSession_TakeDeathLinkDropCount();                 // deaths since the last call that were dropped because too many waited
void deathlink_send(const std::string& cause);          // cause: without the player's name, for example "fell off"; empty: "wiped out"
void deathlink_enable();
void deathlink_disable();

// ---- opened doors, played scenes and beaten bosses. "Known" usually means that the room has sent the value since the slot was joined
bool ApSession_TakeDoorBarrier();  // true once after each joining: the game then counts its items anew. Until this call no opened door is stored
// true if the slot is connected, `ApSession_TakeDoorBarrier` was called, no received item waits, and the room's doors are known
bool ApSession_IsDoorStateSynced();
u32 ApSession_GetOpenedDoorBits();   // doors that any client of the slot has opened, as bits of DoorBit
u32 ApSession_GetDoorSessionBits();  // doors that were opened or found open during this connection, as bits of DoorBit
void ApSession_MarkDoorSessionBits(u32 bits);
void ApSession_MarkDoorCompleted(u32 bits);

bool ApSession_IsFinalSceneKnown();
bool ApSession_IsFinalScenePlayed();  // unused at present, but the room stores the value
bool ApSession_IsFinalOpenMessageShown();
void ApSession_MarkFinalScenePlayed();
void ApSession_MarkFinalOpenMessageShown();
bool ApSession_IsBossDoorSceneKnown();
bool ApSession_IsBossDoorScenePlayed(u32 boss);  // boss: BossId of a hub's boss, 0 to 3
void ApSession_MarkBossDoorScenePlayed(u32 boss);

bool ApSession_IsBossWonKnown();  // only tests use this
u32 ApSession_GetBossWonBits();   // bits 0 to 3: bosses of the hubs; bit 4: the final boss; bit 6: the Final Challenge. Ignore bit 5, which stands for no boss
void ApBoss_RecordWin(u32 bits);  // bits: newly beaten bosses, as in `ApSession_GetBossWonBits`; the Final Challenge needs a call of its own

// ---- fruit, the Quenna shop and used items
enum class ShopBuy { Sent, NotPossible, Busy, NotOnSale, TooDear, AlreadyBought };
i64 ApSession_GetQuennaBanked();  // all fruit that was ever banked, also what was spent since; includes fruit from received items
i64 ApSession_GetQuennaSpendable();
void ApSession_BankQuenna(i64 amount);  // amount: fruit that the player has collected; fruit from items is counted without this call
bool ApSession_IsQuennaShopKnown();
bool ApSession_IsShopBuyPending();
bool ApSession_IsShopSlotBought(i64 location);
// onSaleAt: how much fruit must have been banked in all before this slot of the shop is on sale
ShopBuy ApSession_BuyShopSlot(i64 location, i32 price, i32 onSaleAt);
bool quenna_shop_hint(std::span<const i64> locations);
i32 ApSession_GetKartFruit();  // received fruit that the player's kart still has to get; stored on the disk
void ApSession_KeepKartFruit(i32 amount);
u32 ApSession_GetUsedItems();  // a bit for each item of useful_items.cpp that a race has used up; stored on the disk
void ApSession_KeepUsedItems(u32 bits);

// ---- effects and hints that must not happen twice. ItemIndex: index of the newest item whose one-time effect is done; TurboFired is kept, but nothing counts
// it up any more
enum class FxStore { ItemIndex, TurboFired, ReserveSpent };
enum class FxState { Unknown, Absent, Known };
struct FxStoreEntry {
    FxState state;
    i64 value;
    u32 revision;  // changes whenever state or value may have changed
};
bool ApSession_NoteEffect(const ReceivedItem& item);  // marks the item's one-time effect as done; false: it was done before, or the room sends too many
void ApSession_KeepEffects();                         // writes the notes of `ApSession_NoteEffect` to the disk
FxStoreEntry ApSession_GetFxStoreEntry(FxStore which);
void fx_store_set(FxStore which, i64 value, const char* operation);  // operation: how the room changes its value; "max" keeps the higher one
bool ApSession_IsPadHintLatchKnown();
bool ApSession_IsLocationPadHinted(i64 location);
// asks the room to hint these locations, except those that were hinted this way before; returns the number of requested hints
int pad_approach_hint(int pad, std::span<const i64> locations);

// ---- settings that belong to the slot. Empty or null: there is no value yet. The room sends its value after the call of the ..._subscribe function
using SlotValues = std::array<i32, 68>;
std::optional<i32> ApSession_GetStoredDifficulty();
std::optional<i32> ApSession_GetStoredCharacter();  // CharacterId of the racer that the player has chosen
bool ApSession_IsStoredCharacterKnown();            // the room has answered; if `ApSession_GetStoredCharacter` is still empty, the room has no valid value
u32 ApSession_GetStoredCharacterRevision();
const SlotValues* ApSession_GetEditStats();  // the player's changes to the karts' constants, in the order of EditableStats; each is -32767 to 32767
u32 ApSession_GetEditStatsRevision();
// Ranks of upgrades that the player has set lower than the received items allow; -1 where nothing is lowered.
const SlotValues* ApSession_GetRankSelection();
u32 ApSession_GetRankSelectionRevision();
void difficulty_set(i32 value);
void character_set(i32 racer);
void editstats_set(const SlotValues& values);
void statselect_set(const SlotValues& values);
void difficulty_subscribe(i32 localDefault);  // localDefault: difficulty to begin with; below 0: none
void character_subscribe(i32 localDefault);
void editstats_subscribe();
void statselect_subscribe();
