/*
 * Copies the held buttons and the four stick axes of the first pad for the renderer, or returns 0
 * and leaves `pad` as it was while the display is off, the game is paused or a menu scene runs.
 */
#include "game/engine/input_display.h"

#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "game/engine/controller.h"
#include "game/engine/game_globals.h"
#include "renderer/console_asks.h"

using namespace ids;

bool g_inputDisplayOn;

int InputDisplay_GetPadState(PadPicture& pad) {
    if (!g_inputDisplayOn || Game().gameMode & (GameMode::AnyPause | GameMode::MenuScene)) return 0;
    const ControllerRecord& shown = Pad_Controllers().pads[0];
    pad = {shown.held & PadBit::All, u8(shown.axis[0]), u8(shown.axis[1]), u8(shown.axis[2]), u8(shown.axis[3])};
    return 1;
}
