#include "game/draw/exhaust_palette.h"

#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_turbo.h"
#include "renderer/vram.h"

using namespace ids;

namespace {
constexpr int Colours = 16;
struct PalettePlace {
    int x, y;
};
constexpr PalettePlace Palettes[] = {{176, 256}, {464, 257}};  // places of the flames' palettes in the console's video memory

u16 swapRedAndBlue(u16 colour) { return u16((colour & 0x83E0) | (colour & 31) << 10 | (colour >> 10 & 31)); }

// Blue flames are the usual flames with red and blue exchanged, so the palette's colours show whether its flames are blue now.
void colour(const PalettePlace& place, bool blueWanted) {
    u16 palette[Colours];
    Vram_ReadRect(palette, place.x, place.y, Colours, 1);
    i32 blueness = 0;
    for (u16& entry : palette) {
        blueness += (entry >> 10 & 31) - (entry & 31);
        entry = swapRedAndBlue(entry);
    }
    if (blueness && (blueness > 0) != blueWanted) Vram_WriteRect(palette, 0, 0, Colours, 1, place.x, place.y);
}

bool hasBlueFire(const GameState& game) {
    const Driver* const driver = game.drivers[0];
    if (game.playerCount != 1 || !driver || driver->airTime >= LongestAirTime) return false;
    return (driver->reserves && g_settings.keepReserveFire) || (driver->reserves > 0 && Kart_FireLevel(*driver) == HighestFireLevel);
}
}  // namespace

void ExhaustPalette_Update(const GameState& game) {
    const bool plays = Globals().loadStep == LoadStep::None && game.overlayIndex == Overlay::Race;
    if (!plays || game.gameMode & (GameMode::Cutscene | GameMode::LoadPending | GameMode::MenuScene)) return;
    const bool blue = hasBlueFire(game);
    for (const PalettePlace& place : Palettes) colour(place, blue);
}
