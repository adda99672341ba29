// What the race is called: on its title card, in menus and in reports.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>

i32 ApCup_BossTrackOr(i32 level);  // the track where the game itself would race this boss

// A level, a cup from 100 on, or the current race below 0. Capitals of the game's font. Valid until the next call.
const char* TrackNames_Title(i32 id);
std::string TrackNames_Normalise(std::string_view title);
std::string TrackNames_Credits();  // who made the custom track of this race; else ""
void TrackNames_DrawTitleCard();   // every frame while RunningRace::titleCardFrames counts
