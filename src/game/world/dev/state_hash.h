// Writes a line for each frame with hashes of what decides a game. Two builds must write the same lines if the same buttons are pressed. Only named fields
// count, no addresses and no times of this machine. Frames in which a level loads have no line, since their number varies.
#pragma once

// VEK_DEV_HASH=FILE names the file; VEK_DEV_HASH_FIELDS=LINE adds every field of that line with its name, to find the one that differs.
void StateHash_WriteRow();
