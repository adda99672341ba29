// The name that a thread of the game got when created.
#pragma once
#include "game/engine/thread.h"
#include "psx/console_space.h"

inline const char* ThreadName_Of(const Thread& thread) {
    if (thread.nameKey >= ConsoleBase) return static_cast<const char*>(PsxSpace_ToHost(thread.nameKey));
    return thread.nameKey ? __ehdr_start + thread.nameKey : "";
}
