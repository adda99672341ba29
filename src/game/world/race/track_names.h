// What the race is called: on its title card, in menus and in reports.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>

const char* Text_Lookup(i32 id);  // of the disc's language, "" for ids that it does not have

i32 ApCup_BossTrackOr(i32 level);  // the track where the game itself would race this boss

// A level, a cup from 100 on, or the current race below 0. Capitals of the game's font. Valid until the next call.
const char* Hud_TrackTitleLine(i32 id);
std::string Title_Normalise(std::string_view title);
std::string Hud_TrackCreditsLine();  // who made the custom track of this race; else ""
void Hud_RaceTitleCard();            // every frame while RunningRace::titleCardFrames counts
