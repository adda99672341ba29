// Computer karts on the level's lanes. They know neither tyres nor walls: each is somewhere between two frames of its lane,
// and beside the lane only after a push.
#pragma once
#include "game/engine/driver.h"

struct LevelHeader;

void Robot_DriveUpdate(Thread* thread);  // update of an AI kart's thread, or of a player's kart that the computer has taken over

void Robot_UpdateListeners();  // once in each frame of a race; chooses the karts to chase, and the AI karts that can be heard

void Robot_BindLanes(const LevelHeader* level);             // when a level starts, before the AI karts are created
void Robot_StartOnLane(Driver& driver);                     // drives from the grid to the lane
i32 Nav_RestoreBotsToLanes();                               // call after lanes have changed; puts each AI kart on the nearest frame and returns their number
void Robot_ConvertDriver(Driver& driver);                   // the computer takes over this kart; without a lane, only the kart's race time becomes final
void Robot_BuildReturnFrame(Driver& driver, bool atStart);  // the way from the kart's position to its frame of the lane
void Robot_TouchObjects(Thread* thread);                    // touches crates, fruit and other objects in the way

// A fallen AI kart returns to a frame with safe ground and sinks down there. These functions set the thread's next update.
void Robot_RescueFindFrame(Thread* thread);
void Robot_RescueStart(Thread* thread);
