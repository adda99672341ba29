// The letters of token races, as checks of the multiworld.
#pragma once
#include "game/engine/thread.h"

int ApLetter_OnTouched(Thread* letter, Thread* toucher, CollQuery* query);  // Thread::touch
