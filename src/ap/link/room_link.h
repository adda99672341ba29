// Room links: decides which copy of the program is the game of this folder, and keeps a link until the player can answer it.
#pragma once
#include "ap/link/room_link_store.h"

// ---- start-up
StoreDir& RoomLink_Dir();  // the state folder; its path is empty until RoomLink_InitStateDir has succeeded
bool RoomLink_InitStateDir(const std::string& path);
PlatLock RoomLink_AcquirePrimaryLock();  // Busy means that another copy is the game; other failures don't
void RoomLink_ReleasePrimaryLock();
bool RoomLink_HoldsPrimaryLock();

struct StartInputs {
    bool hasRequest, stateReady, isPrimary, mayUseSteam, hasSteamRoute, underSteam;
};
enum class StartDecision { Start, StartWithRequest, HandOver, AlreadyRunning, ThroughSteam };
StartDecision RoomLink_DecideStart(const StartInputs& inputs);

bool RoomLink_ForwardRequest(const LaunchRequest& request);   // hands the link to the copy that is the game or will be soon; prints the result on the console
void RoomLink_StoreOwnRequest(const LaunchRequest& request);  // the link is offered to the player as soon as the game runs
void RoomLink_InitRuntime(bool isPrimary);

// ---- while the game runs
const char* RoomLink_Poll(bool atMainMenu);                                    // call every frame; returns a message for the player, or null
void RoomLink_SetCurrentSession(const char* serverAddress, const char* slot);  // null: no session
bool RoomLink_NoticeShown();  // true: the notice that another program opens the links was shown, or there is no state folder
void RoomLink_TouchNotice();

// ---- the link that waits
struct RoomLinkState {
    bool hasCurrent, isWaiting, isFresh;  // isFresh: the player has not been told about the link
    LaunchRequest current;                // the running session
    RoomLinkRequest waiting;
    i64 deadline;  // in milliseconds of SDL_GetTicks
    int shownFrames;
    bool isFromLink;     // the player has accepted a link, but the link's room hasn't admitted the player yet
    bool needsPassword;  // the room of the link needs a password; links don't contain one
};
RoomLinkState& RoomLink_State();

enum class LinkOffer { Expired, IsCurrent, Repeated, Waiting, Replaced };
LinkOffer RoomLink_OfferRequest(RoomLinkState& state, const RoomLinkRequest& link, i64 nowMs, i64 tickMs, bool checkCurrent);

struct LinkPromptInputs {
    bool atMainMenu;  // true only if nothing else is open in the main menu
    bool isNeeded;  // true: the player has to confirm. Always so if a save already has a connection: no link from a web page may replace it without a question
    i64 tickMs;
    bool confirm, cancel;
};
enum class LinkPrompt { None, NotNow, Shown, AcceptedUnasked, Accepted, Cancelled, Expired };
LinkPrompt RoomLink_StepPrompt(RoomLinkState& state, const LinkPromptInputs& inputs, RoomLinkRequest& link);  // `link` receives the shown or accepted link
