// The connection to the multiworld as the rest of the program sees it; no other header of this room is for others. Everything here belongs to
// the game's thread. Questions are cheap enough for every frame, and without a room they answer no, 0, null or an empty text. Texts and spans
// stay valid until the next ApSession_Poll. Commands never throw; what would be lost when the line is down is kept and sent later.
#pragma once
#include "core/types.h"
#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// ---- the connection
void ApSession_Reconnect(std::string address, std::string slotName, std::string password);  // ends the room that is played now
void ApSession_RenewLine(const std::string& address = {});  // to the same room, whose seed stays meanwhile; address: where it is served now
void ApSession_Rest();  // the line ends until the function above; the seed that is played stays, and what is won waits. Without one the same as the next
void ApSession_Teardown();
void ApSession_Poll();  // once a frame; all that comes from the room is taken in here
bool ApSession_End();   // with the program, after the teardown. False: a message is still being read, and nothing that its reader may use must go

enum class ApStatus { None, Connecting, Connected, Failed, Unreachable, GaveUp, Resting };  // Unreachable: it goes on trying
ApStatus ApSession_GetConnectionStatus();
const std::string& ApSession_GetStatusText();  // why it failed
bool ApSession_IsSlotConnected();
bool ApSession_IsOtherSeedThere();  // behind the address of the room that is played: only ApSession_Reconnect joins it
bool ApSession_IsLockedOut();       // the room that is played was made anew, and this program can't play it so. ApSession_RenewLine asks it again
bool ApSession_IsPlayed(const std::string& seedName, const std::string& slotName);  // its seed is here, with or without a line
int ApSession_GetSlotNumber();                                                      // -1 without a client
int ApSession_GetPlayerCount();
const std::string& ApSession_GetDisplayAddress();  // the host alone
const std::string& ApSession_GetServerAddress();   // lower case, with port and path
const std::string& ApSession_GetRoomSeedName();
const std::string& ApSession_GetSlotName();
std::optional<u64> ApSession_GetRoomSlotHash();   // of seed and slot name
std::optional<u64> ApSession_GetRoomFeedToken();  // drawn once for each room and slot: tells a room from one that was made anew
bool ApSession_IsPlayerOnThisGame(int slot);
bool ApSession_TakeRoomLeft();  // true once after a room was left: what it has sent counts no more

// The steps of ApSession_Reconnect, for those who need them one by one.
bool ap_net_init(const std::string& address);  // false: the gate is closed, and the status text tells why
void ApSession_SetCredentials(const std::string& slotName, const std::string& password);

// ---- what others decide; each of these has one owner, and null takes the function away
void ApSession_SetConnectGate(const char* (*reasonToStayAway)());                               // null from it: go on
void ApSession_SetReconnectHook(void (*before)());                                              // a room that is played alone ends
void ApSession_SetRoomChangedHook(void (*changed)(const char* address, const char* slotName));  // null, null: no room any more
void ApSession_SetSoloJobQuery(bool (*isRunning)());
bool ApSession_IsSoloJobActive();
void ApSession_SetSoloRoom(const std::string& journalPath, const std::string& seedName);  // a room that this computer hosts; empty: none
void PendingStore_SetRoot(const std::string& folder);  // of the saved adventure: sent checks wait there for the room's answer

// ---- locations
bool ApSession_SendCheck(i64 location);          // a location was earned: sent now or as soon as the room is back. False: it waits for the room already
void ApSession_HoldCheck(i64 location);          // the player has won it, and goes on in a moment: it is kept already, and the function above sends it
void ApSession_SendHeldChecks();                 // he went on another way
bool ApSession_TakeUnwrittenCheck();             // true once when the disk did not take one: it is lost with the program
int ApSession_CountWaitingChecks();              // that the room has not confirmed
void send_goal();                                // sent again whenever this room is joined anew, until the program ends
bool ApSession_IsLocationChecked(i64 location);  // also when the room has not confirmed it yet
bool ApSession_IsSlotLocation(i64 location);
bool ApSession_IsLocationOpen(i64 location);  // in the slot, and not checked yet
int ApSession_GetSlotLocationCount();
int ApSession_GetCheckedLocationCount();
u32 ApSession_GetLocationGeneration();  // another number: one of the answers above may have changed

// ---- items
struct ReceivedItem {
    i64 item, location;
    i64 index;  // in the room's list for this slot. After a new connection the list comes again: the taker remembers the last one
    i32 player;
    u32 flags;
};
struct ScoutedItem {
    i64 item;
    i32 player;  // who gets it
    u32 flags;
};
struct ItemNames {
    std::string_view item, player;  // "Unknown" when nobody knows them
};
std::span<const ReceivedItem> ApSession_TakeReceivedItems(int most);  // in order; the rest waits
std::optional<ItemNames> ApSession_GetReceivedItemNames(i64 item, i32 sender);
bool ApSession_HasScoutInfo();  // all locations of the slot were looked at
const ScoutedItem* ApSession_GetScoutedItem(i64 location);
std::optional<ItemNames> ApSession_GetScoutedItemNames(i64 location);
std::optional<i64> ApAdapt_OwnScoutedItem(i64 location);  // 0: there is another player's; none: it was not looked at

// ---- messages
struct SessionMessage {
    std::string text;
    bool isTalk;  // chat or a hint
};
u32 ApSession_GetMessageLogGeneration();                 // another number: the log began anew
u32 ApSession_GetMessageCount();                         // since it began
const SessionMessage* ApSession_GetMessage(u32 serial);  // 1 is the first; null when it is no longer kept
bool ApSession_Say(const std::string& text);             // at most 200 bytes

// ---- DeathLink
struct ReceivedDeath {
    std::string cause, source;
};
std::optional<ReceivedDeath> ApSession_PopDeathLink();  // the oldest
u32 ApSession_TakeDeathLinkDropCount();                 // deaths that nobody took in time
void deathlink_send(const std::string& cause);          // "fell off"; empty: "wiped out"
void deathlink_enable();
void deathlink_disable();

// ---- progress that every client of the slot shares. "Known": the room has told what it holds
bool ApSession_TakeDoorBarrier();    // true once after joining: the doors wait for items and storage
bool ApSession_IsDoorStateSynced();  // the barrier is down, and the doors are known
u32 ApSession_GetOpenedDoorBits();   // 4 bits
u32 ApSession_GetDoorSessionBits();  // of this connection
void ApSession_MarkDoorSessionBits(u32 bits);
void ApSession_MarkDoorCompleted(u32 bits);

bool ApSession_IsFinalSceneKnown();
bool ApSession_IsFinalScenePlayed();  // unused at present, but the room keeps the answer
bool ApSession_IsFinalOpenMessageShown();
void ApSession_MarkFinalScenePlayed();
void ApSession_MarkFinalOpenMessageShown();
bool ApSession_IsBossDoorSceneKnown();
bool ApSession_IsBossDoorScenePlayed(u32 hub);  // 0 to 3
void ApSession_MarkBossDoorScenePlayed(u32 hub);

bool ApSession_IsBossWonKnown();  // false: the room hasn't sent the won bosses yet. Unused at present
u32 ApSession_GetBossWonBits();   // bits 0 to 3 the hubs' bosses, bit 4 the final one
void ApBoss_RecordWin(u32 bits);  // nothing when one of them is known

// ---- the Quenna bank and shop
enum class ShopBuy { Sent, NotPossible, Busy, NotOnSale, TooDear, AlreadyBought };
i64 ApSession_GetQuennaBanked();        // all that was ever banked, with the fruit of received items
i64 ApSession_GetQuennaSpendable();     // what is left of it
void ApSession_BankQuenna(i64 amount);  // collected fruit
bool ApSession_IsQuennaShopKnown();
bool ApSession_IsShopBuyPending();
bool ApSession_IsShopSlotBought(i64 location);
ShopBuy ApSession_BuyShopSlot(i64 location, i32 price, i32 onSaleAt);  // onSaleAt: the bank's total from which it can be bought
bool quenna_shop_hint(std::span<const i64> locations);
i32 ApSession_GetKartFruit();  // received in a seed without a bank, for the next race; kept on the disk
void ApSession_KeepKartFruit(i32 amount);

// ---- what must not happen twice
enum class FxStore { ItemIndex, TurboFired, ReserveSpent };  // up to which item one-time effects were applied; how many of the two were used up
enum class FxState { Unknown, Absent, Known, NotANumber };
struct FxStoreEntry {
    FxState state;
    i64 value;
    u32 revision;  // another number: told anew
};
bool ApSession_NoteEffect(const ReceivedItem& item);  // false: that very item has had its effect here, as far as this program knows
void ApSession_KeepEffects();                         // on the disk
FxStoreEntry ApSession_GetFxStoreEntry(FxStore which);
void fx_store_set(FxStore which, i64 value, const char* operation);  // "max" or "replace"
bool ApSession_IsPadHintLatchKnown();
bool ApSession_IsLocationPadHinted(i64 location);
int pad_approach_hint(int pad, std::span<const i64> locations);  // how many are hinted for the first time

// ---- settings that follow the slot. They are known once the player or the room has set them; the room's answer follows the subscription
using SlotValues = std::array<i32, 68>;
std::optional<i32> ApSession_GetStoredDifficulty();
std::optional<i32> ApSession_GetStoredCharacter();  // 0 to 15
bool ApSession_IsStoredCharacterKnown();            // the room has told it, or that there is none
u32 ApSession_GetStoredCharacterRevision();
const SlotValues* ApSession_GetEditStats();  // each -32767 to 32767
u32 ApSession_GetEditStatsRevision();
const SlotValues* ApSession_GetRankSelection();  // each -1 to 4
u32 ApSession_GetRankSelectionRevision();
void difficulty_set(i32 value);
void character_set(i32 racer);
void editstats_set(const SlotValues& values);
void statselect_set(const SlotValues& values);
void difficulty_subscribe(i32 localDefault);  // below 0: none
void character_subscribe(i32 localDefault);
void editstats_subscribe();
void statselect_subscribe();
