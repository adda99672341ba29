// What a camera shows before the lights: a flight over the track or, where the level has none, a turn round the kart.
#pragma once
#include "game/world/race_camera.h"

void Camera_ChooseIntro(RaceCamera& camera, const Driver& driver);
void Camera_SetupPathFlight(RaceCamera& camera);  // nothing without a path
void Camera_SetupChase(RaceCamera& camera, const Driver& driver);

bool CameraIntro_IsRunning(const RaceCamera& camera);
void CameraIntro_Step(RaceCamera& camera, CameraView& out);  // once a frame, after the pose behind the kart
