// Zones of a level where the camera doesn't follow the kart as usual, but for example stands still or circles the kart. They only count while
// CameraFlag::PathFlight is set, for example after the finish.
#pragma once
#include "game/engine/view/race_camera.h"

namespace CameraMode {  // RaceCamera::mode, and the rule of a camera zone
enum Type : i16 {
    Chase = 0,
    Pose = 3,   // stands still and doesn't turn
    Watch = 4,  // stands still and looks at the kart
    Overhead = 7,
    Behind = 8,  // at a fixed position relative to the kart
    Path = 9,    // moves along the track and looks at the kart
    Orbit = 10,  // circles the kart
    WatchFar = 11,
    Rail = 12,  // moves on a line between two points and stays beside the kart
    PathWatch = 13,
    BehindLoose = 14,  // like Behind, but turns more slowly than the kart
    Driver = 15,       // above the driver's head, turned like the kart
    DriverLevel = 16,  // like Driver, but without the kart's lean
};
}

void CameraZone_Follow(RaceCamera& camera);                  // switches to the camera rule that applies at the kart's position
void CameraZone_Place(RaceCamera& camera, CameraView& out);  // places the camera by its CameraMode; does nothing for Chase
