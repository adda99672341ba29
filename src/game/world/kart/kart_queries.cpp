/*
 * Answers small questions from the state of a driver or the game without changing anything.
 */
#include "game/world/kart/kart_queries.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "game/engine/game_globals.h"

using namespace ids;

static constexpr u8 HubOverlay = 2, FirstHub = 25, LastHub = 29;

bool Kart_IsFree(const Driver& driver) {
    return driver.kartState == KartState::Driving || driver.kartState == KartState::Drifting || driver.kartState == KartState::Standing;
}

i32 Adventure_CurrentHubIndex() {
    const GameState& game = Game();
    // The level number alone isn't enough: the hub mode and the hub overlay must be active, too.
    const bool inHub = (game.gameMode & GameMode::Hub) && game.overlayIndex == HubOverlay && game.levelId >= FirstHub && game.levelId <= LastHub;
    return inHub ? game.levelId - FirstHub : -1;
}

u32 PlayerColour_Fade(const Driver& driver) {
    constexpr u32 Grey = 0x808080, Green = 0x00FF00, Red = 0x0000FF;
    constexpr u32 FromGreen = 0x040004 - 0x000400, FromRed = 0x040400 - 0x000004;  // each step of 1/30 s moves every channel 4 nearer to grey
    constexpr i32 Start = 30;                                                      // after a hit, hitShake is 30 or -30
    const i32 shake = driver.hitShake;
    if (!shake) return Grey;
    // Red is the lowest byte. At -30 the colour is pure green; at -1, 29 steps give 0x748B74,
    // close to grey. Values beyond 30 either way would make the step count wrap.
    return shake < 0 ? Green + FromGreen * u32(Start + shake) : Red + FromRed * u32(Start - shake);
}
