// Plays a menu's sound at the usual volume and pitch.
#pragma once
#include "game/engine/sound/sound.h"

inline void Menu_Play(ids::Sound::Type sound) { Sound_PlayEffectDefault(sound, SoundPlain); }
