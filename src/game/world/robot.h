// Karts that the computer drives along the level's lanes.
#pragma once
#include "game/engine/driver.h"

void Robot_DriveUpdate(Thread* thread);    // of a robot's thread, and of a human kart that the computer has taken over
void Robot_StartOnLane(Driver& driver);    // from where the kart stands
void Robot_ConvertDriver(Driver& driver);  // the computer drives on in this kart
