// Computer karts. They drive on the lanes of the level, which are lists of points; these points are called frames.
#pragma once
#include "game/engine/driver.h"

struct LevelHeader;

void Robot_DriveUpdate(Thread* thread);

// chooses the karts whose speed the computer karts follow, and the computer karts that can be heard; call in each frame without a pause
void Robot_UpdateListeners();

// also takes all karts off their lanes; call before computer karts are created, or before `Nav_RestoreBotsToLanes`
void Robot_BindLanes(const LevelHeader* level);
void Robot_StartOnLane(Driver& driver);
i32 Nav_RestoreBotsToLanes();                               // call after lanes have changed; returns the number of karts that were sent back to a lane
void Robot_ConvertDriver(Driver& driver);                   // the computer takes over this kart; without a lane, only the kart's race time becomes final
void Robot_BuildReturnFrame(Driver& driver, bool atStart);  // sets up the way from the kart to Driver::navFrame; atStart: the kart first points along the grid
void Robot_TouchObjects(Thread* thread);

// The mask lets a computer kart down on its lane. The first function looks for a frame with safe ground, the second takes the kart's present frame.
void Robot_RescueFindFrame(Thread* thread);
void Robot_RescueStart(Thread* thread);
