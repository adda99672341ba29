#include "game/world/kart/kart_queries.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "game/engine/game_globals.h"

using namespace ids;

static constexpr u8 HubOverlay = 2, FirstHub = 25, LastHub = 29;

bool Kart_IsFree(const Driver& driver) {
    return driver.kartState == KartState::Driving || driver.kartState == KartState::Drifting || driver.kartState == KartState::AntiShift;
}

i32 Adventure_CurrentHubIndex() {
    const GameState& game = Game();
    const bool inHub = (game.gameMode & GameMode::Hub) && game.overlayIndex == HubOverlay && game.levelId >= FirstHub && game.levelId <= LastHub;
    return inHub ? game.levelId - FirstHub : -1;
}

u32 PlayerColour_Fade(const Driver& driver) {
    const i32 counter = driver.hitShake;
    if (counter == 0) return 0x808080;
    return counter < 0 ? u32(7899000 + 261124 * counter) : u32(7895175 - 263164 * counter);
}
