// Chooses samples, pitches and volumes for the game's sound effects and engines.
#pragma once
#include "game/engine/sound/sound_format.h"

SoundEffect Effect_Entry(int id);
EngineSoundEntry Effect_Engine(int entry);
