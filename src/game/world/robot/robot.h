// Computer karts drive on the lanes of the level: lists of points, which are called frames. A kart is beside its lane only after a push, or while the kart
// still drives to the lane.
#pragma once
#include "game/engine/driver.h"

struct LevelHeader;

void Robot_DriveUpdate(Thread* thread);  // update of the thread of a kart that the computer drives

void Robot_UpdateListeners();  // chooses the karts whose speed the AI karts follow, and the AI karts that can be heard; call in each frame without a pause

// finds the lanes of `level`, and takes all karts off the old lanes; call before the AI karts are created, or before Nav_RestoreBotsToLanes
void Robot_BindLanes(const LevelHeader* level);
void Robot_StartOnLane(Driver& driver);    // begins the way from the grid to the nearest lane
i32 Nav_RestoreBotsToLanes();              // call after lanes have changed; sends each AI kart to the nearest frame of its lane; returns the number of karts
void Robot_ConvertDriver(Driver& driver);  // the computer takes over this kart; without a lane, only the kart's race time becomes final
void Robot_BuildReturnFrame(Driver& driver, bool atStart);  // sets up the way from the kart to Driver::navFrame; atStart: the kart first points along the grid
void Robot_TouchObjects(Thread* thread);                    // lets the kart hit crates, fruit and other objects in its way

// The mask lets an AI kart down on its lane: Robot_RescueFindFrame at a frame with safe ground, Robot_RescueStart at the kart's present frame.
void Robot_RescueFindFrame(Thread* thread);
void Robot_RescueStart(Thread* thread);
