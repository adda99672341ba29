// The names of races and tracks.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>

i32 ApCup_BossTrackOr(i32 level);  // in a seed's race against a hub's boss, that boss's usual track; else `level`

// id: a level, 100 to 104 for a gem cup, or below 0 for the current race. The text is valid until the next call.
const char* TrackNames_Title(i32 id);
std::string TrackNames_Normalise(std::string_view title);
std::string TrackNames_Credits();  // authors of the race's custom track, or ""
void TrackNames_DrawTitleCard();   // draws the race's kind and title on two bars; call in each frame of the opening before a single player's race
