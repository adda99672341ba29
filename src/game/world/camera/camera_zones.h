// Zones of a level that have their own camera rules. They only count while CameraFlag::PathFlight is set, for example after the finish.
#pragma once
#include "game/engine/view/race_camera.h"

namespace CameraMode {  // RaceCamera::mode, and the rule of a camera zone
enum Type : i16 {
    Chase = 0,
    Pose = 3,   // stands still and doesn't turn
    Watch = 4,  // stands still and looks at the kart
    Overhead = 7,
    Behind = 8,  // follows the kart at an offset that the zone sets
    Path = 9,    // moves along the track and looks at the kart
    Orbit = 10,
    WatchFar = 11,
    Rail = 12,  // moves on a line between two points and follows the kart
    PathWatch = 13,
    BehindLoose = 14,  // like Behind, but turned by `Driver::cameraYaw` instead of the kart's direction
    Driver = 15,       // above the driver's head, turned like the kart
    DriverLevel = 16,  // like Driver, but always level
};
}

void CameraZone_Follow(RaceCamera& camera);  // switches to the camera rule that applies at the kart's position
// Does nothing for CameraMode::Chase. True: the view also has its pose with all fractions (see `Camera_ShowPose`).
bool CameraZone_Place(RaceCamera& camera, CameraView& out);
