// What a camera shows before the lights and after the finish: a flight over the track, the level's own places, a turn round the kart.
#pragma once
#include "game/engine/view/race_camera.h"

void Camera_ChooseIntro(RaceCamera& camera, const Driver& driver);     // for a player who has finished: the level's places, or round his kart
void Camera_LeaveKartsBack(RaceCamera& camera, const Driver& driver);  // of a demonstration: a rival who keeps his distance would fill that view
void Camera_SetupPathFlight(RaceCamera& camera);                       // of a level that has a path
void Camera_SetupChase(RaceCamera& camera, const Driver& driver);      // round the kart, from where the camera is

void CameraIntro_Begin(RaceCamera& camera, const Driver& driver);  // before the lights
bool CameraIntro_IsRunning(const RaceCamera& camera);
void CameraIntro_Step(RaceCamera& camera, CameraView& out);  // once a frame, after the pose behind the kart
