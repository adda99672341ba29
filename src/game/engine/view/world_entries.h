// Where the world lies in a view's ordering table: the first entry is the display's, which stands in front of all that comes near.
#pragma once
#include "game/engine/view/camera_view.h"

#include <algorithm>

inline constexpr i32 NearestWorldEntry = 1, FarthestWorldEntry = 1023;
inline u32* View_WorldEntry(const CameraView& view, i32 entry) { return view.ot + std::clamp(entry, NearestWorldEntry, FarthestWorldEntry); }
