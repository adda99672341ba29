/*
 * Carries a room link from the program's start to the player's answer. The start decision either
 * hands the link to the running copy through the store or keeps it in `s_run`. RoomLink_Poll moves
 * links from both places into `s_state`, where at most one waits, and RoomLink_StepPrompt ends the
 * wait by acceptance, cancellation or expiry. The folder must be set before the lock and the store
 * are used, and polling does nothing until RoomLink_StoreOwnRequest or RoomLink_InitRuntime has
 * run.
 */
#include "ap/link/room_link.h"

#include "ap/session/ap_session.h"
#include "core/log.h"
#include "core/split_mix.h"
#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <utility>

static constexpr std::size_t LongestFolder = 991;
static constexpr int PollEvery = 30;  // frames between two looks for a link from another copy of the program
// frames in which the prompt ignores buttons, because the player may have pressed them for the menu before the prompt
static constexpr int FramesBeforeAnswer = 20;
static constexpr const char* NoticeFile = "room-link-notice.txt";

static StoreDir s_dir;
static RoomLinkState s_state;
static struct {
    RoomLinkRequest own;
    bool hasOwn, isActive, isPolling;
    int frame;
} s_run;

StoreDir& RoomLink_Dir() { return s_dir; }

// Both locks belong to the old folder, so they are released before the path changes. After a
// failure the path stays empty.
bool RoomLink_InitStateDir(const std::string& path) {
    RoomLink_ReleasePrimaryLock();
    StoreDir_Unlock(s_dir);
    s_dir.path.clear();
    if (path.empty() || path.size() > LongestFolder || !Dir_Create(path)) return false;
    s_dir.path = path;
    return true;
}

PlatLock RoomLink_AcquirePrimaryLock() { return s_dir.primary.held() ? PlatLock::Held : LockFile_OpenPrimary(s_dir); }
void RoomLink_ReleasePrimaryLock() { s_dir.primary.close(); }
bool RoomLink_HoldsPrimaryLock() { return s_dir.primary.held(); }

StartDecision RoomLink_DecideStart(const StartInputs& inputs) {
    if (!inputs.stateReady) return StartDecision::Start;
    if (!inputs.isPrimary) return inputs.hasRequest ? StartDecision::HandOver : StartDecision::AlreadyRunning;
    if (!inputs.hasRequest) return StartDecision::Start;
    // A copy that Steam has started must not go to Steam again, or the program would restart
    // endlessly; `underSteam` ends that circle with StartWithRequest.
    const bool throughSteam = inputs.mayUseSteam && inputs.hasSteamRoute && !inputs.underSteam;
    return throughSteam ? StartDecision::ThroughSteam : StartDecision::StartWithRequest;
}

static u64 newToken(i64 nowMs) {  // differs between requests, also those of other copies of the program
    static u64 counter;
    // Shifts bind tighter than ^. The counter separates two calls within one millisecond, the
    // process id two copies that ask at the same time.
    return SplitMix(static_cast<u64>(nowMs) ^ ++counter << 20 ^ static_cast<u64>(Plat_ProcessId()) << 40);
}

static RoomLinkRequest linkOf(const LaunchRequest& request) {
    const i64 now = Plat_WallMs();
    return {request, newToken(now), now};
}

bool RoomLink_ForwardRequest(const LaunchRequest& request) {
    const LinkStoreStatus status = LinkStore_PutRequest(s_dir, linkOf(request), Plat_WallMs());
    NativeLog_Print("[VEK-AP] %s\n", RoomLinkStore_StatusText(status));
    // AlreadyWaiting counts as success, because the running copy will find the same link in the
    // store.
    return status == LinkStoreStatus::Handed || status == LinkStoreStatus::Replaced || status == LinkStoreStatus::AlreadyWaiting;
}

void RoomLink_StoreOwnRequest(const LaunchRequest& request) {
    s_run.own = linkOf(request);
    s_run.hasOwn = s_run.isActive = true;
}

void RoomLink_InitRuntime(bool isPrimary) {
    ApSession_SetRoomChangedHook(RoomLink_SetCurrentSession);
    s_run.isActive = true;
    // A copy without the primary lock must not poll, or it would take links meant for the copy
    // that runs the game.
    s_run.isPolling = isPrimary;
}

RoomLinkState& RoomLink_State() { return s_state; }

static i64 tickMs() { return static_cast<i64>(SDL_GetTicks()); }

static void offerAndLog(const RoomLinkRequest& link) {
    // Indexed by LinkOffer, so the order must match that enum.
    static constexpr const char* Lines[] = {
        "[AP LINK] room link expired before it could be offered\n", "[AP LINK] room link is the current session; kept as it is\n",
        "[AP LINK] room link repeated; already waiting\n",          "[AP LINK] room link waiting for the main menu\n",
        "[AP LINK] newer room link replaced the waiting one\n",
    };
    const LinkOffer result = RoomLink_OfferRequest(s_state, link, Plat_WallMs(), tickMs(), false);
    ApLog_WriteLine(Lines[static_cast<int>(result)]);
}

static void pollStore() {
    RoomLinkRequest link;
    const LinkStoreStatus status = LinkStore_TakeRequest(s_dir, link, Plat_WallMs());
    // NoneWaiting and Busy are ordinary results and stay out of the log; after Busy the file is
    // still there for the next look.
    if (status == LinkStoreStatus::Received)
        offerAndLog(link);
    else if (status != LinkStoreStatus::NoneWaiting && status != LinkStoreStatus::Busy)
        ApLog_Print("[AP LINK] %s\n", RoomLinkStore_StatusText(status));
}

static void watchPassword() {
    static ApStatus before = ApStatus::None;
    const ApStatus status = ApSession_GetConnectionStatus();
    if (std::exchange(before, status) == status) return;  // only a new status can be about the link's room; the old one may be of another room
    if (status == ApStatus::Connected) s_state.isFromLink = s_state.needsPassword = false;
    // `isFromLink` survives a failure, so a further attempt at the link's room is judged too.
    if (status == ApStatus::Failed && s_state.isFromLink) s_state.needsPassword = ApSession_GetStatusText().find("InvalidPassword") != std::string::npos;
}

const char* RoomLink_Poll(bool atMainMenu) {
    if (!s_run.isActive) return nullptr;
    watchPassword();
    if (++s_run.frame % PollEvery == 0) {
        // The own link goes first, so a different link found in the store in the same frame
        // replaces it.
        if (s_run.hasOwn) offerAndLog(s_run.own);
        s_run.hasOwn = false;
        if (s_run.isPolling) pollStore();
    }
    if (atMainMenu || !s_state.isWaiting) return nullptr;  // in the main menu a prompt offers the link, so no message is needed
    if (tickMs() >= s_state.deadline) {
        s_state.isWaiting = s_state.isFresh = false;
        ApLog_WriteLine("[AP LINK] waiting room link expired\n");
        return nullptr;
    }
    const bool isFresh = s_state.isFresh;
    // Cleared with the first message, so one link is announced once. A new link sets it again, a
    // repeated one doesn't.
    s_state.isFresh = false;
    return isFresh ? "Room link waiting for the main menu" : nullptr;
}

void RoomLink_SetCurrentSession(const char* serverAddress, const char* slot) {
    LaunchRequest request;
    const bool isKnown = serverAddress && slot && LaunchRequest_FromAddress(serverAddress, slot, request);
    if (isKnown && s_state.hasCurrent && LaunchRequest_Equals(s_state.current, request)) return;  // the stored request may also name the room, so it is kept
    s_state.hasCurrent = isKnown;
    s_state.current = isKnown ? request : LaunchRequest();
}

bool RoomLink_NoticeShown() { return s_dir.path.empty() || File_IsRegular(Path_Join(s_dir.path, NoticeFile)); }

void RoomLink_TouchNotice() {
    if (!s_dir.path.empty()) File_WriteNew(Path_Join(s_dir.path, NoticeFile), {});
}

LinkOffer RoomLink_OfferRequest(RoomLinkState& state, const RoomLinkRequest& link, i64 nowMs, i64 tickNow, bool checkCurrent) {
    if (!RoomLink_IsUsable(link, nowMs)) return LinkOffer::Expired;
    if (checkCurrent && state.hasCurrent && LaunchRequest_Equals(state.current, link.request)) {
        state.isWaiting = state.isFresh = false;
        return LinkOffer::IsCurrent;
    }
    // Age is measured by the wall clock, but the deadline runs on ticks, so later clock changes
    // don't move it. A link created 60,000 ms ago and offered at tick 5,000 gets 5,000 - 60,000 +
    // 900,000 = 845,000. The max keeps a link dated in the future from living longer than
    // RoomLinkLifeMs.
    const i64 deadline = tickNow - std::max<i64>(nowMs - link.createdMs, 0) + RoomLinkLifeMs;
    if (state.isWaiting && LaunchRequest_Equals(state.waiting.request, link.request)) {
        // The earlier creation time and deadline win, so opening the same link again doesn't
        // prolong its life or restart its prompt.
        if (link.createdMs < state.waiting.createdMs) {
            state.waiting.createdMs = link.createdMs;
            state.waiting.token = link.token;
        }
        state.deadline = std::min(state.deadline, deadline);
        return LinkOffer::Repeated;
    }
    const bool replaces = state.isWaiting;
    state.isWaiting = state.isFresh = true;
    // Restarts the button delay, so that a press meant for the replaced link can't answer for the
    // new one.
    state.shownFrames = 0;
    state.waiting = link;
    state.deadline = deadline;
    return replaces ? LinkOffer::Replaced : LinkOffer::Waiting;
}

static LinkPrompt endPrompt(RoomLinkState& state, LinkPrompt result) {
    state.isWaiting = state.isFresh = false;
    state.shownFrames = 0;
    if (result == LinkPrompt::Accepted || result == LinkPrompt::AcceptedUnasked) {
        state.hasCurrent = state.isFromLink = true;
        state.needsPassword = false;
        // `waiting` is still intact here, because ending the prompt clears just the flags.
        state.current = state.waiting.request;
    }
    return result;
}

LinkPrompt RoomLink_StepPrompt(RoomLinkState& state, const LinkPromptInputs& inputs, RoomLinkRequest& link) {
    if (!state.isWaiting) return LinkPrompt::None;
    // Tested before the buttons: a confirmation in the frame of the deadline comes too late.
    if (inputs.tickMs >= state.deadline) return endPrompt(state, LinkPrompt::Expired);
    if (!inputs.atMainMenu) {
        state.shownFrames = 0;
        return LinkPrompt::NotNow;
    }
    link = state.waiting;
    // Once the prompt has been shown, the player's answer is awaited even if `isNeeded` turns
    // false.
    if (!inputs.isNeeded && !state.shownFrames) return endPrompt(state, LinkPrompt::AcceptedUnasked);
    state.isFresh = false;
    // Calls 1 to 20 in the main menu ignore the buttons, and call 21 is the first to read them.
    // Leaving the menu starts the count anew.
    if (state.shownFrames < FramesBeforeAnswer) {
        ++state.shownFrames;
        return LinkPrompt::Shown;
    }
    if (inputs.confirm) return endPrompt(state, LinkPrompt::Accepted);
    return inputs.cancel ? endPrompt(state, LinkPrompt::Cancelled) : LinkPrompt::Shown;
}
