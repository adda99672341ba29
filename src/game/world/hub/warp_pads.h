// Warp pads of the hubs, which lead to races.
#pragma once
#include "game/engine/formats/level_format.h"
#include "game/world/hub/hub_races.h"

bool WarpPad_IsName(const char (&name)[16]);
// number in the pad's name: a level, or `PadNumber::GemCup0` plus the number of a gem cup
i32 WarpPad_Destination(const char (&name)[16]);
void WarpPad_Birth(Instance* instance);
void WarpPads_Draw();                     // call after the cameras of the frame are set
void WarpPads_RenewRewards();             // call when the models over this hub's pads are out of date
i32 WarpPad_AskingDestination();          // destination of the pad whose menu of races is open; -1: none
void WarpPad_OnRaceChosen(HubRace race);  // None: the player goes back

struct PadPlace {
    SVec3 position;
    i16 yaw;  // the pad's yaw; a kart needs a quarter turn more to look away from the pad
};
// a position in front of the pad; false: the level has no such pad
bool WarpPad_SpawnPoint(const LevelHeader& level, i32 destination, PadPlace& out);
