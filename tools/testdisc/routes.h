// Adds a level's checkpoints and the lanes of the computer karts.
#pragma once
#include "shortcut.h"

void Routes_Add(Payload& payload, At<LevelHeader> header, const Track& track, const std::optional<Shortcut>& shortcut);
