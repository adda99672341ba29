// A few seconds of a drive along a track, for the panel of the track selection.
#pragma once
#include "level.h"

Blob TrackFilm_Make(const LevelPlan& plan);  // pictures in sectors of the archive, without sound
