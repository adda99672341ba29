// One line a frame with hashes of all that decides a game, so that two builds can be compared: the same pads must give the same lines.
// Only named fields count, no addresses and no times of this machine. Frames in which a level loads have no line: they may be more or fewer.
#pragma once

// VEK_DEV_HASH=FILE gets the lines; VEK_DEV_HASH_FIELDS=LINE adds every field of that line by its name, to find the one that differs.
void StateHash_WriteRow();
