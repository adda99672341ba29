/*
 * Offers the game's cheats as rows that read ON or OFF, each tied to one bit of Game().gameMode2.
 * The table holds the texts and bits, and rowOf turns an entry into a row whose actions flip its
 * bit. Nothing is stored here: the flag word of the game is the only state.
 */
#include "menu/pages/cheats_page.h"

#include "core/ids/game_mode.h"
#include "game/engine/game_globals.h"
#include "menu/page.h"

using namespace ids;

namespace {
constexpr const char* NotEverywhere = "Off in Adventure and Time Trial.";
constexpr struct Cheat {
    const char* name;
    u32 bit;
    // The note becomes the second line of the hint; an empty one leaves that line blank.
    const char *description, *note;
} Cheats[] = {{"Max Quenna", GameMode2::CheatMaxQuenna, "Always ten Quenna Fruit.", NotEverywhere},
              {"Infinite Masks", GameMode2::CheatInfiniteMasks, "Endless masks.", NotEverywhere},
              {"Infinite Turbos", GameMode2::CheatInfiniteTurbos, "Endless turbo boosts.", NotEverywhere},
              {"Infinite Bombs", GameMode2::CheatInfiniteBombs, "Endless bombs.", NotEverywhere},
              {"Super Engine", GameMode2::CheatSuperEngine, "A super engine all race.", NotEverywhere},
              {"Invisibility", GameMode2::CheatInvisibility, "Players are invisible all race.", ""},
              {"Super Turbo Pads", GameMode2::CheatSuperTurboPads, "Every turbo pad is a super pad.", "Not in Time Trial."},
              {"Icy Tracks", GameMode2::CheatIcyTracks, "Every track is as slippery as ice.", ""},
              {"Adventure AI", GameMode2::CheatAdventureAi, "Opponents drive as in Adventure.", ""},
              {"Super Hard", GameMode2::CheatSuperHard, "Opponents drive harder still.", ""},
              {"One Lap Race", GameMode2::CheatOneLapRace, "Arcade and VS races are one lap.", ""},
              {"Turbo Counter", GameMode2::CheatTurboCounter, "Counts chained turbo boosts.", ""}};

PageRow rowOf(const Cheat& cheat) {
    const bool on = Game().gameMode2 & cheat.bit;
    // Chosen from the state before the flip: a cheat that is off gets Reward, because choosing the
    // row turns it on.
    const i32 sound = on ? Sound::MenuChoose : Sound::Reward;
    // XOR lets one action serve both ways, so stepping left or right does the same as choosing.
    // The bit is copied into the closure.
    const auto toggle = [bit = cheat.bit] { Game().gameMode2 ^= bit; };
    return {.label = cheat.name,
            .value = on ? "ON" : "OFF",
            .hint = std::string(cheat.description) + '\n' + cheat.note,
            .choose = toggle,
            .step = [toggle](i32) { toggle(); },
            .sound = sound,
            .stepSound = sound};
}

Page cheats() {
    Page page = {.title = "Cheats", .footer = "*: TOGGLE   ^: BACK"};
    for (const Cheat& cheat : Cheats) page.rows.push_back(rowOf(cheat));
    return page;
}
}  // namespace

void CheatsPage_Open() { Page_Open(cheats); }
