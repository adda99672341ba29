// No location is waiting for a race.
#include "game/asks/checks.h"

void ApCheck_LapCompleted(GameState&, Driver&, u32) {}
void ApCap_NoteWeaponUse(const Driver&, i32) {}
