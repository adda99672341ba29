// Drawing order of the world in a player's view: the farther away, the higher the entry in the ordering table.
#pragma once
#include "game/engine/view/camera_view.h"

#include <algorithm>

inline constexpr i32 NearestWorldEntry = 1, FarthestWorldEntry = 1023;
inline u32* View_WorldEntry(const CameraView& view, i32 entry) { return view.ot + std::clamp(entry, NearestWorldEntry, FarthestWorldEntry); }
