// Sounds of menus: moving, choosing and going back.
#pragma once
#include "game/engine/sound/sound.h"

inline void Menu_Play(ids::Sound::Type sound) { Sound_PlayEffectDefault(sound, SoundPlain); }
