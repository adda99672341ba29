// Warp pads of the hubs. A level's instance named "warppad#" and a number leads to the level, or the gem cup, of that number.
#pragma once
#include "game/engine/formats/level_format.h"
#include "game/world/hub/hub_races.h"

bool WarpPad_IsName(const char (&name)[16]);
i32 WarpPad_Destination(const char (&name)[16]);  // a level, or from PadNumber::GemCup0 on a gem cup
void WarpPad_Birth(Instance* instance);
void WarpPads_Draw();                     // their beams and signs, once the cameras of the picture are set
void WarpPads_RenewRewards();             // what hangs over the pads of this hub has changed
i32 WarpPad_AskingDestination();          // of the pad that has opened the menu of its races; -1 none
void WarpPad_OnRaceChosen(HubRace race);  // there; None: the player goes back

struct PadPlace {
    SVec3 position;
    i16 yaw;  // of the pad
};
bool WarpPad_SpawnPoint(const LevelHeader& level, i32 destination, PadPlace& out);  // before the pad; false when the level has none that leads there
