// The sound of each effect and each engine of the game.
#pragma once
#include "game/engine/sound/sound_format.h"

SoundEffect Effect_Entry(int id);
EngineSoundEntry Effect_Engine(int entry);
