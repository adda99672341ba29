// Makes a film for the track selection: a drive along the track.
#pragma once
#include "level.h"

Blob TrackFilm_Make(const LevelPlan& plan);  // sectors of 2048 bytes, without sound
