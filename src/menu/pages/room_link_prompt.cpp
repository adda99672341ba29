/*
 * Runs the prompt over the main menu in which the player picks a saved adventure for a clicked
 * room link and then confirms that its connection is replaced. Opening it resets the shared prompt
 * state and registers a frame callback, which hands the first player's taps to the link's state
 * machine. The answer decides whether the prompt is drawn, the save is bound to the room, or the
 * prompt ends. Every end without a binding goes through the caller's callback.
 */
#include "menu/pages/room_link_prompt.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/log.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "menu/game_menu.h"
#include "menu/menu_sound.h"
#include "menu/pages/load_save.h"
#include "menu/pages/page_list.h"
#include "menu/screens/main_menu.h"
#include "menu/text/ui_text.h"
#include "solo/save_room.h"

#include <SDL3/SDL_timer.h>
#include <string>

using namespace ids;

namespace {
// The profile counts from 0, while the player sees it from 1.
struct {
    i32 profile;
    bool isReplacing;  // the player is asked whether to replace the save's room
    // Once set, the link is no longer stepped, and the error stays until Back is pressed.
    bool hasFailed;
    void (*whenDone)() = MainMenu_Open;  // default for a quick state that shows this prompt and is loaded before `RoomLinkPrompt_Open` was called
} s_prompt;

// Both the clipping and the shortening of the address use this width, so a shortened address fits
// its line.
constexpr i32 LineWidth = 440;
void drawLine(const std::string& text, i32 y) {
    UiText_DrawClipped(text, {PageLine::Middle, y, LineWidth, Font::Small, TextColour::White | TextColour::AlignCentre});
}

void draw(const LaunchRequest& request) {
    const std::string save = "Save " + std::to_string(s_prompt.profile + 1);
    drawLine(s_prompt.isReplacing ? "Replace connection for " + save + "?" : "Room link - choose " + save, 70);
    drawLine(SlotsSave_FormatSummary(u32(s_prompt.profile)), 86);
    SaveRoomRecord now;
    // The record is looked at only after it was fetched; a failed fetch shows the same text as a
    // save without a room.
    const bool hasRoom = SaveRoom_GetSlotRecord(u32(s_prompt.profile), &now) && now.kind != SaveRoomKind::None;
    drawLine(hasRoom ? Text_FilterDrawable(SaveRoom_SummaryText(u32(s_prompt.profile)), 200) : "New room", 97);
    drawLine(RoomLinkPrompt_AddressLine(request), 112);
    drawLine("slot " + Text_FilterDrawable(request.slot, sizeof request.slot) + '?', 124);
    drawLine(UiText_MapPadGlyphs(s_prompt.isReplacing ? "*: REPLACE   ^: CANCEL" : "Left/Right: Save"), 144);
    if (!s_prompt.isReplacing) drawLine(UiText_MapPadGlyphs("*: SELECT   ^: CANCEL"), 156);
}

void finish(const char* log) {
    if (log) ApLog_WriteLine(log);
    s_prompt.whenDone();
}

// On failure the screen stays open with the error, and `whenDone` waits for Back.
void accept(const LaunchRequest& request) {
    ApLog_WriteLine("[AP LINK] player accepted the room link\n");
    // after a success, `SaveRoom_BindServer` has opened the screen with the saved adventures
    s_prompt.hasFailed = !SaveRoom_BindServer(u32(s_prompt.profile), request.host, request.port, request.slot);
}

// The save is fixed while the replace question stands, so the answer applies to the save it names.
// Left adds `Saves - 1` instead of subtracting 1, which keeps the number from going negative: with
// 4 saves, 0 becomes 3.
void chooseSave(u32 tapped) {
    constexpr i32 Saves = i32(ProfileCount);
    if (s_prompt.isReplacing || !(tapped & (PadBit::Left | PadBit::Right))) return;
    s_prompt.profile = (s_prompt.profile + (tapped & PadBit::Left ? Saves - 1 : 1)) % Saves;
    Menu_Play(Sound::MenuMove);
}

void step(u32 tapped) {
    constexpr i32 DeafFrames = 20;
    RoomLinkState& state = RoomLink_State();
    if (!state.shownFrames) s_prompt.isReplacing = false;  // a new link begins with the choice of the save
    RoomLinkRequest link{};
    // Confirm counts only from the 20th shown frame, so a press still meant for the previous
    // screen chooses nothing. Back has no such delay.
    const bool hears = state.shownFrames >= DeafFrames, confirms = hears && (tapped & PageKey::Confirm);
    // Confirm is passed on only if the replace question was already up before this frame. The
    // first press therefore just raises the question, and accepting takes a second one.
    const LinkPromptInputs inputs = {.atMainMenu = true,
                                     .isNeeded = true,
                                     .tickMs = i64(SDL_GetTicks()),
                                     .confirm = confirms && s_prompt.isReplacing,
                                     .cancel = (tapped & PageKey::Back) != 0};
    switch (RoomLink_StepPrompt(state, inputs, link)) {
    case LinkPrompt::Shown:
        // Set before `chooseSave`, so a direction tapped in the same frame can't switch the save
        // any more.
        if (confirms) s_prompt.isReplacing = true;
        if (confirms) Menu_Play(Sound::MenuChoose);
        chooseSave(tapped);
        return draw(link.request);
    case LinkPrompt::Accepted: return accept(link.request);
    case LinkPrompt::Cancelled: return finish("[AP LINK] player kept the current session\n");
    case LinkPrompt::Expired: return finish("[AP LINK] waiting room link expired\n");
    default: return finish(nullptr);
    }
}

// The taps are copied before the input is cleared, since the prompt handles them itself.
void frame(GameMenu*) {
    const u32 tapped = Globals().playerTapped[0];
    GameMenu_ClearInput();
    if (!s_prompt.hasFailed) {
        step(tapped);
    } else {
        UiText_DrawWrappedBlock("Could not save this room link. Press Back.", PageLine::Middle, 96, 400);
        if (tapped & PageKey::Back) return finish(nullptr);
    }
    Menu_DrawBox({24, 56, 464, 118}, BoxStyle::NoShadow, Game().drawBuffer->menuOtEntry);
}
}  // namespace

std::string RoomLinkPrompt_AddressLine(const LaunchRequest& request) {
    std::string line = Text_FilterDrawable(std::string(request.host) + ':' + std::to_string(request.port), sizeof request.host + 8) + ',';
    const std::string mark = "..";
    // The first cut drops one character and puts the mark in front; later cuts also drop the old
    // mark. "abcdef" becomes "..bcdef", then "..cdef".
    for (bool cut = false; Font_ShownWidth(line, Font::Small) > LineWidth; cut = true) line = mark + line.substr((cut ? mark.size() : 0) + 1);
    return line;
}

bool RoomLinkPrompt_IsDue() { return RoomLink_State().isWaiting && MainMenu_IsResting(); }

void RoomLinkPrompt_Open(void (*whenDone)()) {
    // The state must be complete before the screen opens, because `frame` reads it.
    s_prompt = {0, false, false, whenDone};
    MainMenu_OpenScreen(callback<frame>, "room");
}
