// Moves a camera away from its kart for a while, for example to a door that opens, and then back.
#pragma once
#include "game/engine/view/race_camera.h"

void CameraScript_MoveTo(RaceCamera& camera, const SVec3& position, const SVec3& angles, i32 frames);
void CameraScript_Return(RaceCamera& camera);  // moves the camera back behind the kart, as fast as the last `CameraScript_MoveTo`
bool CameraScript_IsRunning(const RaceCamera& camera);
bool CameraScript_HasArrived(const RaceCamera& camera);
i32 CameraScript_Share(const RaceCamera& camera);  // 0: behind the kart, 4096: at the target

void CameraScript_Apply(RaceCamera& camera, CameraView& out);  // once a frame, after the camera behind the kart has moved

// `right`, `up` and `away` are relative to the camera, in world units.
LVec3 CameraView_PointBefore(const CameraView& view, i32 right, i32 up, i32 away);
