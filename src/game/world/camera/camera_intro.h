// Three camera movements, for example before the start lights or after the finish: a flight over the track, the level's camera zones, and a turn round the
// kart.
#pragma once
#include "game/engine/view/race_camera.h"

// for the time after the start, despite the name: the level's camera zones move the camera, or the camera circles the kart
void Camera_ChooseIntro(RaceCamera& camera, const Driver& driver);
void Camera_LeaveKartsBack(RaceCamera& camera, const Driver& driver);  // for demos: ends the view from behind the kart
void Camera_SetupPathFlight(RaceCamera& camera);                       // the level must have a path
void Camera_SetupChase(RaceCamera& camera, const Driver& driver);      // makes the camera circle the kart, beginning on the side where the camera is now

void CameraIntro_Begin(RaceCamera& camera, const Driver& driver);  // begins a flight over the track, or a turn round the kart
bool CameraIntro_IsRunning(const RaceCamera& camera);
void CameraIntro_Step(RaceCamera& camera, CameraView& out);  // once a frame, after the camera behind the kart has moved
