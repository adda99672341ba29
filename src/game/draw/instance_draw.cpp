#include "game/draw/instance_draw.h"

void Instances_DrawPass(GameState&) {}
