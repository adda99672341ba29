// Warp pads of the hubs. An instance named "warppad#" and a number leads to the level or gem cup with that number, unless a seed has put another race there.
#pragma once
#include "game/engine/formats/level_format.h"
#include "game/world/hub/hub_races.h"

bool WarpPad_IsName(const char (&name)[16]);
// number in the pad's name: the level to which the pad leads without a seed, or from PadNumber::GemCup0 on a gem cup
i32 WarpPad_Destination(const char (&name)[16]);
void WarpPad_Birth(Instance* instance);
void WarpPads_Draw();                     // beams and signs; call after the cameras of the frame are set
void WarpPads_RenewRewards();             // call when the prizes of this hub's pads have changed
i32 WarpPad_AskingDestination();          // destination of the pad whose menu of races is open; -1 none
void WarpPad_OnRaceChosen(HubRace race);  // call when the menu of races is closed; None: the player goes back

struct PadPlace {
    SVec3 position;
    i16 yaw;  // yaw of the pad. A kart that is put in front of the pad gets a quarter turn more, and so looks away from the pad
};
// a position in front of the pad that leads to `destination`; false if the level has no such pad
bool WarpPad_SpawnPoint(const LevelHeader& level, i32 destination, PadPlace& out);
