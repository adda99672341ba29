// Room links: which copy of the program is the game of this folder, and the link that waits until the player can answer it.
#pragma once
#include "ap/link/room_link_store.h"

// ---- start-up
StoreDir& RoomLink_Dir();  // the state folder, without a path until it is there
bool RoomLink_InitStateDir(const std::string& path);
PlatLock RoomLink_AcquirePrimaryLock();  // only Busy tells that another copy is the game
void RoomLink_ReleasePrimaryLock();
bool RoomLink_HoldsPrimaryLock();

struct StartInputs {
    bool hasRequest, stateReady, isPrimary, mayUseSteam, hasSteamRoute, underSteam;
};
enum class StartDecision { Start, StartWithRequest, HandOver, AlreadyRunning, ThroughSteam };
StartDecision RoomLink_DecideStart(const StartInputs& inputs);

bool RoomLink_ForwardRequest(const LaunchRequest& request);   // to the copy that is the game, now or soon; the console tells how it went
void RoomLink_StoreOwnRequest(const LaunchRequest& request);  // offered as soon as the game runs
void RoomLink_InitRuntime(bool isPrimary);

// ---- while the game runs
const char* RoomLink_Poll(bool atMainMenu);                                    // once a frame; a message for the player, or null
void RoomLink_SetCurrentSession(const char* serverAddress, const char* slot);  // null for none
bool RoomLink_NoticeShown();                                                   // that another program opens the links
void RoomLink_TouchNotice();

// ---- the link that waits
struct RoomLinkState {
    bool hasCurrent, isWaiting, isFresh;  // fresh: nobody has told the player
    LaunchRequest current;                // of the session that runs
    RoomLinkRequest waiting;
    i64 deadline;  // on the tick clock
    int shownFrames;
    bool isFromLink;     // the player accepted a link, and its room has not let him in yet
    bool needsPassword;  // that room asks for one, which no link has
};
RoomLinkState& RoomLink_State();

enum class LinkOffer { Expired, IsCurrent, Repeated, Waiting, Replaced };
LinkOffer RoomLink_OfferRequest(RoomLinkState& state, const RoomLinkRequest& link, i64 nowMs, i64 tickMs, bool checkCurrent);

struct LinkPromptInputs {
    bool atMainMenu;  // and nothing else is open there
    bool isNeeded;    // always where a save already has a connection: no link from a web page may replace it unasked
    i64 tickMs;
    bool confirm, cancel;
};
enum class LinkPrompt { None, NotNow, Shown, AcceptedUnasked, Accepted, Cancelled, Expired };
LinkPrompt RoomLink_StepPrompt(RoomLinkState& state, const LinkPromptInputs& inputs, RoomLinkRequest& link);  // `link`: the shown or accepted one
