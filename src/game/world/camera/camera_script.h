// A camera that leaves its kart for a while: to a door that opens, to a mask that speaks. Then it goes back.
#pragma once
#include "game/engine/view/race_camera.h"

void CameraScript_MoveTo(RaceCamera& camera, const SVec3& position, const SVec3& angles, i32 frames);
void CameraScript_Return(RaceCamera& camera);  // in as many frames as it came
bool CameraScript_IsRunning(const RaceCamera& camera);
bool CameraScript_HasArrived(const RaceCamera& camera);
i32 CameraScript_Share(const RaceCamera& camera);  // of the way: 0 behind the kart, 4096 at its goal

void CameraScript_Apply(RaceCamera& camera, CameraView& out);  // once a frame, after the pose behind the kart

// A place before the camera, in world units: to the right of its line of sight, above it, and away from it.
LVec3 CameraView_PointBefore(const CameraView& view, i32 right, i32 up, i32 away);
