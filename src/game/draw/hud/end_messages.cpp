/*
 * Draws what each player sees in their own view after the finish: a message box and, in battles, a
 * page of hits. The hits work as a vote. Each call first counts the players who are done and,
 * while one is missing, runs every player's panel, which reads the buttons and changes that
 * player's bits in race.panelFlags. The message box reads the same bits, so hiding the hits takes
 * the message away too. Once all are done, Race_HideResults is called and the bits are cleared.
 */
#include "game/draw/hud/end_messages.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "core/table.h"
#include "core/text.h"
#include "game/asks/menus.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/race_end.h"
#include "psx/pad/controls.h"

#include <algorithm>
#include <cstdio>
#include <string>

using namespace ids;

namespace {
namespace PanelFlag {
constexpr u8 HitsTaken = 1, Hidden = 2;  // bits of RunningRace::panelFlags; HitsTaken: the panel shows the hits taken instead of those landed
}
constexpr u32 Centred = TextColour::AlignCentre;

// Puts the racer's character name in place of the first %s, but only if bit 0 of the message's
// flags asks for it. A text without %s stays as it is.
std::string messageText(const EndMessage& message, const Driver& racer) {
    std::string text = Text_LookupString(message.text);
    const std::size_t name = message.flags & 1 ? text.find("%s") : std::string::npos;
    if (name != std::string::npos) text.replace(name, 2, Text_LookupString(characterName(CharacterId(Globals().characterIds[racer.driverId & 7] & 15))));
    return text;
}

void drawTally(const CameraView& view, const Driver& own, bool taken) {
    constexpr HudSpot Two[] = {{128, 53}, {384, 53}}, More[] = {{85, 53}, {170, 53}, {85, 67}, {170, 67}};
    const GameState& game = Game();
    Font_DrawString(Text_LookupString(taken ? Text::HitsTaken : Text::HitsLanded), view.x + (view.width >> 1), view.y + 35, Font::Credits,
                    Centred | TextColour::White);
    // The list includes the owner of the view. Numbers are padded to two digits, so 5 hits for the
    // second player read p2:05.
    for (i32 other = 0; other < game.playerCount; ++other) {
        char text[32];
        std::snprintf(text, sizeof text, "p%d:%2.02d", other + 1, taken ? own.hitsFromDriver[other] : own.hitsOnDriver[other]);
        const HudSpot at = Hud_Place(view, game.playerCount == 2 ? Table_At(Two, other) : Table_At(More, other));
        // A seat without a driver falls back to its own number; the mask keeps either one within
        // four player colours.
        const i32 colour = game.drivers[other] ? game.drivers[other]->colourNumber : other;
        Hud_DrawLabel(text, at.x, at.y, Centred | u32(TextColour::Player0 + (colour & 3)));
    }
}

i32 widthOf(std::string_view text) { return Font_ShownWidth(text, Font::Small); }

void tell(const CameraView& view, const char* text) {
    if (!(Game().gameMode & GameMode::Battle)) return;  // only battles need this text, since all other results have their own prompts
    constexpr i32 Foot = 14, LineHeight = 10;
    const std::string prompt = UiText_MapGlyphsOf(g_controls.players[view.number & 3].device, text);
    const WrappedText lines = Text_WrapLines(prompt, view.width, widthOf, 2);
    // The prompt grows upwards: the last line sits 14 above the bottom edge, and with two lines
    // the first sits at 24.
    for (i32 i = 0; i < lines.lineCount; ++i)
        Hud_DrawLabel(std::string(lines.lines[std::size_t(i)]).c_str(), view.x + view.width / 2,
                      view.y + view.height - Foot - (lines.lineCount - 1 - i) * LineHeight, Centred | TextColour::White);
}

// Shows a player's hits in a battle, landed or taken, and handles the buttons that swap or hide them.
void runPanels(GameState& game, i32 player) {
    constexpr u32 Show = PadBit::SquareCopy, Swap = PadBit::Left | PadBit::Right, Hide = PadBit::Start | PadBit::Cross;
    constexpr i16 HideFrom = 120;
    u8& flags = Game().race.panelFlags[player];
    const u32 buttons = Globals().controllers->pads[player].pressed;
    const CameraView& view = game.viewRecords[player];
    // A hidden panel reacts only to the button that brings it back. The return keeps the same
    // press from also swapping or hiding.
    if (flags & PanelFlag::Hidden) {
        tell(view, "WAITING FOR THE OTHERS");
        Prim_AddTranslucentRect({view.x, view.y, view.width, view.height}, 0, PrimBlend::Half, game.drawBuffer->menuOtEntry, game.drawBuffer->primitives);
        if (buttons & Show) flags &= u8(~PanelFlag::Hidden);
        return;
    }
    if (buttons & Swap) flags ^= PanelFlag::HitsTaken;
    if (game.race.endCountdown < HideFrom) {
        // Hidden is known to be clear here, so the flip sets it. The hits are still drawn in this
        // frame and vanish in the next.
        if (buttons & Hide) flags ^= PanelFlag::Hidden;
        tell(view, "*: GO ON");
    }
    if ((game.gameMode & GameMode::Battle) && game.drivers[player]) drawTally(view, *game.drivers[player], flags & PanelFlag::HitsTaken);
}

// A player without a pad can't hide the panels, so the others don't wait.
bool isDone(i32 player) { return (Game().race.panelFlags[player] & PanelFlag::Hidden) || !Globals().controllers->pads[player].packet; }
}  // namespace

void EndOfRace_DrawMessages() {
    const GameState& game = Game();
    i32 player = 0;
    // The player number also advances past a skipped racer, since it picks the flags and the view.
    // This relies on the threads being in seat order.
    for (const Thread* thread = game.threadBuckets[Bucket::Player].first; thread && player < game.playerCount; thread = thread->sibling, ++player) {
        const Driver* const racer = thread->object.as<Driver>();
        if (!racer || !racer->endMessage || (Game().race.panelFlags[player] & PanelFlag::Hidden)) continue;
        racer->endMessage->word = 0;
        const CameraView& view = game.viewRecords[player];
        Menu_DrawTextBox(messageText(*racer->endMessage, *racer).c_str(), view.x + (view.width >> 1), view.y + (view.height >> 3), 0, Font::Credits, Centred,
                         BoxStyle::NoShadow);
    }
}

void EndOfRace_DrawBattleTallies() {
    GameState& game = Game();
    // Counted anew in each call, before the panels read the buttons: a player who shows the hits
    // again takes the vote back, and the last press needed counts from the next call.
    i32 done = 0;
    for (i32 player = 0; player < game.playerCount; ++player) done += isDone(player);
    if (done < game.playerCount) {
        for (i32 player = 0; player < game.playerCount; ++player) runPanels(game, player);
        return;
    }
    Race_HideResults(game);
    std::fill(std::begin(Game().race.panelFlags), std::end(Game().race.panelFlags), u8(0));
}
