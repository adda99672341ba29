// No letter challenge is ever armed.
#include "game/asks/level_entry.h"

void ApTrial_ForgetUnlessLevel(i32) {}
