#include "menu/pages/cheats_page.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/sound/sound.h"
#include "menu/pages/page_list.h"
#include "menu/text/menu_text.h"

#include <iterator>

using namespace ids;

namespace {
constexpr const char* NotEverywhere = "Off in Adventure and Time Trial.";
constexpr struct Cheat {
    const char* name;
    u32 bit;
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
constexpr i32 Count = i32(std::size(Cheats));

i32 s_row;

void draw() {
    constexpr i32 Top = 52, Step = 10, DescriptionLine = 174, NoteLine = 184;
    u32* const ot = Game().drawBuffer->menuOtEntry;
    Menu_DrawCentredLines("Cheats", ot);
    for (i32 row = 0; row < Count; ++row) {
        const i32 y = Top + Step * row;
        PageList_DrawLabel(Cheats[row].name, y, row == s_row);
        PageList_DrawValue(Game().gameMode2 & Cheats[row].bit ? "ON" : "OFF", y);
    }
    PageList_DrawBar(Top + Step * s_row, Step);
    Font_DrawString(Cheats[s_row].description, 256, DescriptionLine, Font::Small, TextColour::White | TextColour::AlignCentre);
    Font_DrawString(Cheats[s_row].note, 256, NoteLine, Font::Small, TextColour::White | TextColour::AlignCentre);
    PageList_DrawFooter("*: TOGGLE   ^: BACK");
}
}  // namespace

void CheatsPage_Open() { s_row = 0; }

bool CheatsPage_Frame(u32 tapped) {
    draw();
    PageList_Move(s_row, Count, tapped);
    if (tapped & (PadBit::MenuConfirm | PadBit::Left | PadBit::Right)) {
        Game().gameMode2 ^= Cheats[s_row].bit;
        Sound_PlayEffectDefault(Game().gameMode2 & Cheats[s_row].bit ? Sound::Reward : Sound::MenuChoose, SoundPlain);
    } else if (tapped & PadBit::MenuBack) {
        Sound_PlayEffectDefault(Sound::MenuBack, SoundPlain);
        return true;
    }
    return false;
}
