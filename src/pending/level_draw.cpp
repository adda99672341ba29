// Nothing of the level is in sight yet.
#include "game/draw/level_draw.h"
#include "game/draw/visibility.h"

void LevelDraw_Frame1P(const LevelFrame&) {}
void LevelDraw_Frame2P(const LevelFrame&) {}
void LevelDraw_Frame3P(const LevelFrame&) {}
void LevelDraw_Frame4P(const LevelFrame&) {}
i32 Level_WalkVisibility(const LevelHeader&, const CameraView&, RenderListSet&) { return 0; }
