// Karts that the computer drives along the level's lanes. They know neither tyres nor walls: each stands somewhere between two frames of its
// lane, beside it only after a push.
#pragma once
#include "game/engine/driver.h"

struct LevelHeader;

void Robot_DriveUpdate(Thread* thread);  // of a robot's thread, and of a human kart that the computer has taken over

void Robot_UpdateListeners();  // once a race frame: whom robots chase, and which of them are heard

void Robot_BindLanes(const LevelHeader* level);             // at the start of a level, before the robots are born
void Robot_StartOnLane(Driver& driver);                     // from its place on the grid
i32 Nav_RestoreBotsToLanes();                               // after the lanes have changed under them: onto the nearest frame; how many
void Robot_ConvertDriver(Driver& driver);                   // the computer drives on in this kart; nothing without a lane
void Robot_BuildReturnFrame(Driver& driver, bool atStart);  // the way from where the kart stands to its frame
void Robot_TouchObjects(Thread* thread);                    // crates, fruit and other objects that it drives through

// A fallen robot goes back to a frame with safe ground and sinks down there. Each of them goes on with the thread's new update.
void Robot_RescueFindFrame(Thread* thread);
void Robot_RescueStart(Thread* thread);
