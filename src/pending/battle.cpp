// Battles count no points yet.
#include "game/world/battle.h"

void Battle_ScoreHit(Driver*, Driver*) {}
