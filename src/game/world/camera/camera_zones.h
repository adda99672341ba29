// Places of a level where the camera leaves the kart: it stands still, runs on a rail, looks down, or keeps another distance.
#pragma once
#include "game/engine/view/race_camera.h"

namespace CameraMode {  // rule of a zone
enum Type : i16 {
    Chase = 0,
    Pose = 3,   // stands still
    Watch = 4,  // stands still and looks at the kart
    Overhead = 7,
    Behind = 8,  // at fixed places of the kart's frame
    Path = 9,    // along the track
    Orbit = 10,  // round the kart
    WatchFar = 11,
    Rail = 12,  // between two points, beside the kart
    PathWatch = 13,
    BehindLoose = 14,  // turns more slowly than the kart
    Driver = 15,       // through the driver's eyes
    DriverLevel = 16,  // without the kart's lean
};
}

void CameraZone_Follow(RaceCamera& camera);                  // takes the zone that the kart is in
void CameraZone_Place(RaceCamera& camera, CameraView& out);  // by the camera's mode; not for Chase
