// Room links: decides which copy of the program runs the game when several are started from one folder, and offers received links to the player.
#pragma once
#include "ap/link/room_link_store.h"

StoreDir& RoomLink_Dir();  // folder that all copies started from this game folder share; its path is empty until `RoomLink_InitStateDir` has succeeded
bool RoomLink_InitStateDir(const std::string& path);
PlatLock RoomLink_AcquirePrimaryLock();  // Busy: another copy runs the game. Error: can't find out whether another copy does
void RoomLink_ReleasePrimaryLock();
bool RoomLink_HoldsPrimaryLock();

struct StartInputs {
    bool hasRequest, stateReady, isPrimary, mayUseSteam, hasSteamRoute, underSteam;
};
enum class StartDecision { Start, StartWithRequest, HandOver, AlreadyRunning, ThroughSteam };
StartDecision RoomLink_DecideStart(const StartInputs& inputs);

// stores the link for the copy that runs the game, or for the next one that is started; false: that failed
bool RoomLink_ForwardRequest(const LaunchRequest& request);
void RoomLink_StoreOwnRequest(const LaunchRequest& request);  // keeps the link in this copy, which will offer it to the player
void RoomLink_InitRuntime(bool isPrimary);

const char* RoomLink_Poll(bool atMainMenu);  // call every frame; returns a message when a link begins to wait for the main menu, else null
void RoomLink_SetCurrentSession(const char* serverAddress, const char* slot);  // the room that the player plays in or is joining; null: none
bool RoomLink_NoticeShown();  // true: the notice that another program opens room links was shown before, or there is no folder to remember that
void RoomLink_TouchNotice();

struct RoomLinkState {
    bool hasCurrent, isWaiting, isFresh;  // isFresh: no message about the link was shown yet
    LaunchRequest current;                // the room that the player plays in or is joining, if `hasCurrent` is true
    RoomLinkRequest waiting;
    i64 deadline;  // when the waiting link expires, in milliseconds of SDL_GetTicks
    int shownFrames;
    bool isFromLink;     // true: a link was accepted, and no room has admitted the player since
    bool needsPassword;  // the link's room needs a password, which links don't contain
};
RoomLinkState& RoomLink_State();

enum class LinkOffer { Expired, IsCurrent, Repeated, Waiting, Replaced };
LinkOffer RoomLink_OfferRequest(RoomLinkState& state, const RoomLinkRequest& link, i64 nowMs, i64 tickMs, bool checkCurrent);

struct LinkPromptInputs {
    bool atMainMenu;
    bool isNeeded;  // false: the link is accepted without asking the player; only tests use that
    i64 tickMs;
    bool confirm, cancel;
};
enum class LinkPrompt { None, NotNow, Shown, AcceptedUnasked, Accepted, Cancelled, Expired };
LinkPrompt RoomLink_StepPrompt(RoomLinkState& state, const LinkPromptInputs& inputs, RoomLinkRequest& link);  // `link` receives the shown or accepted link
