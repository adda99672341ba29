// Writes hashes of the game's state for each frame in which no level loads, to compare two builds.
#pragma once

// VEK_DEV_HASH=FILE names the file; VEK_DEV_HASH_FIELDS=LINE adds the names and values of all fields for that line.
void StateHash_WriteRow();
