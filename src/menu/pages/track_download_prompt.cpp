/*
 * Offers to download the custom tracks that a room needs and the player lacks, and shows the
 * progress and the result. `TrackDownload_IsPromptDue` is polled each frame and first has the
 * inbox installed, so that tracks already there needn't be downloaded. `TrackDownload_Prompt` then
 * makes `frame` the screen's callback, which draws the current step and reads the buttons until
 * `finish` hands control back through `whenDone`. The state in `s` outlives the prompt and keeps
 * it from returning for a room that was just answered.
 */
#include "menu/pages/track_download_prompt.h"

#include "ap/contract/admission.h"
#include "ap/runtime/needed_downloads.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/world/dev/dev_screen.h"
#include "menu/game_menu.h"
#include "menu/menu_sound.h"
#include "menu/pages/page_list.h"
#include "menu/screens/main_menu.h"
#include "menu/text/ui_text.h"
#include "tracks/registry/consent.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/track_library.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
// `frame` tells only `Offer` from the other two; whether it shows progress or the result depends
// on whether an installation is running.
enum class Step { Offer, Downloading, Result };
struct {
    Step step = Step::Offer;
    u64 answeredFor = 0;  // hash of the room whose prompt was closed last; 0: none
    u64 lookedFor = 0;    // hash of the room for which the inbox was searched last; 0: none
    bool isInstalling = false;
    void (*whenDone)() = MainMenu_Open;  // default for a quick state that shows this prompt and is loaded before `TrackDownload_Prompt` was called
} s;

// Counted anew at each call, so the number falls as tracks become ready.
i32 countMissing() { return i32(SeedTracks_Rows().size()) - SeedTracks_CountReady(); }

struct Texts {
    std::string title, lines[2], buttons;
};

// With 2 of 5 missing tracks available the text begins "2 can be downloaded now"; with all 5 it
// begins "All", and with a single missing track "It".
std::string offerOf(const SeedDownloadPlan& plan, i32 missing) {
    const std::string size = DownloadSize_Text(plan.bytes);
    if (plan.count < missing) return std::to_string(plan.count) + " can be downloaded now: " + size + ".";
    return std::string(missing == 1 ? "It" : "All") + " can be downloaded now: " + size + ".";
}

// Only the `Downloadable` texts offer a choice; the others just inform, and their button closes
// the prompt.
Texts describe(const SeedDownloadPlan& plan) {
    const i32 missing = countMissing();
    const bool isOne = missing == 1;
    const std::string title = "THIS ROOM NEEDS " + std::to_string(missing) + " MISSING TRACK" + (isOne ? "" : "S");
    switch (plan.kind) {
    case SeedDownloadPlan::Busy: return {title, {"A download is already running.", "The Seed tab in Mods shows it."}, "*: OK"};
    case SeedDownloadPlan::None:
        return {title,
                {isOne ? "It has no download." : "None has a download.", "The Seed tab in Mods tells how to get " + std::string(isOne ? "it." : "each one.")},
                "*: OK"};
    case SeedDownloadPlan::Downloadable:
        return {title,
                {offerOf(plan, missing), plan.count < missing ? "The Seed tab in Mods tells how to get the rest."
                                         : isOne              ? "Download it?"
                                                              : "Download them?"},
                "*: DOWNLOAD   ^: LATER"};
    default: return {title, {"They cannot be downloaded here.", "The Seed tab in Mods says why."}, "*: OK"};
    }
}

void draw(const Texts& texts) {
    constexpr i32 Width = 452, TitleLine = 70, Top = 90, LineHeight = 12, ButtonLine = 150;
    constexpr u32 Centred = TextColour::White | TextColour::AlignCentre;
    const auto line = [](const std::string& text, i32 y, u32 colour) { UiText_DrawClipped(text, {PageLine::Middle, y, Width, Font::Small, colour}); };
    // Fetched before the text is drawn: the box is added last but uses the entry that was current
    // at the start.
    u32* const entry = Game().drawBuffer->menuOtEntry;
    line(texts.title, TitleLine, TextColour::Orange | TextColour::AlignCentre);
    i32 y = Top;
    // A text takes at least one line of 12 plus a gap of 2, even if it is empty. After a text 24
    // high, the next one moves from 90 to 116.
    for (const std::string& text : texts.lines) y += std::max(Font_DrawWrapped(text.c_str(), PageLine::Middle, y, Width, Font::Small, Centred), LineHeight) + 2;
    line(UiText_MapPadGlyphs(texts.buttons), ButtonLine, Centred);
    Menu_DrawBox({24, 60, 464, 108}, BoxStyle::NoShadow, entry);
}

// "Later" counts as an answer too. Just the last room is remembered, so after a different room has
// been answered, the first one can be asked about again.
void finish() {
    s.answeredFor = ContentPlan_GetRoomIdentityHash();
    s.whenDone();
}

void offer(u32 tapped) {
    // Tested each frame, so the prompt ends by itself if the tracks arrive in some other way.
    if (!countMissing()) return finish();
    const SeedDownloadPlan plan = SeedTracks_Plan();
    draw(describe(plan));
    if (!(tapped & (PageKey::Confirm | PageKey::Back))) return;
    // In the other kinds of plan the confirm button means no more than OK and ends the prompt.
    const bool downloads = plan.kind == SeedDownloadPlan::Downloadable && (tapped & PageKey::Confirm);
    Menu_Play(tapped & PageKey::Confirm ? Sound::MenuChoose : Sound::MenuBack);
    if (!downloads) return finish();
    // If the start fails, the next frame shows the result page with the installer's text.
    s.step = SeedTracks_StartInstall() ? Step::Downloading : Step::Result;
}

void frame(GameMenu*) {
    // Must be read before the input is cleared, which keeps the press from having a second effect
    // elsewhere in the menu.
    const u32 tapped = Globals().playerTapped[0];
    GameMenu_ClearInput();
    if (s.step == Step::Offer) return offer(tapped);
    if (SeedTracks_IsInstalling()) {  // the installation continues when the player leaves
        draw({"DOWNLOADING TRACKS", {SeedTracks_InstallText(), "PLEASE WAIT"}, "^: PLAY ON"});
        if (tapped & PageKey::Back) finish();
        return;
    }
    // Reached when the installation has ended and also when it couldn't start.
    DevScreen_NamePage("downloaded");
    draw({"TRACK DOWNLOAD", {SeedTracks_InstallText(), ""}, "*: OK"});
    if (tapped & (PageKey::Confirm | PageKey::Back)) finish();
}
}  // namespace

// True: tracks of the inbox are being installed, since the room may need them.
static bool isInstallingInbox(u64 room) {
    // `isNew` is true once for each change of room, so the inbox is searched once and later calls
    // just follow the installation. `wasInstalling` is the answer of the call before.
    const bool isNew = std::exchange(s.lookedFor, room) != room, wasInstalling = std::exchange(s.isInstalling, TrackLibrary_InstallInbox(isNew));
    // The inbox may have supplied missing tracks, so the needs are checked again. This call still
    // returns true, and the prompt waits for the new count: installer answers of true, true,
    // false, false give true, true, true, false.
    if (wasInstalling && !s.isInstalling) NeededTracks_Check();
    return s.isInstalling || wasInstalling;
}

bool TrackDownload_IsPromptDue() {
    const u64 room = ContentPlan_GetRoomIdentityHash();
    // `isInstallingInbox` must stay last, because it starts work. It is reached only for an
    // unanswered room with checked needs and missing tracks, while the menu rests.
    if (!room || s.answeredFor == room || !MainMenu_IsResting() || !NeededTracks_AreChecked() || !countMissing() || isInstallingInbox(room)) return false;
    const auto isSettled = [](ListState state) { return state == ListState::Held || state == ListState::Missing; };
    // Both lists must have been loaded or found missing; before that, the plan could still change.
    return isSettled(TrackRegistry_GetStatus().state) && isSettled(Consent_GetState().state);
}

void TrackDownload_Prompt(void (*whenDone)()) {
    // If the player left during a download and the prompt comes up again, it continues with the
    // progress instead of a new offer.
    s.step = SeedTracks_IsInstalling() ? Step::Downloading : Step::Offer;
    s.whenDone = whenDone;
    MainMenu_OpenScreen(callback<frame>, "download");
}
