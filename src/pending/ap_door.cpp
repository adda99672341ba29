// Asked only with a seed.
#include "game/asks/hub_doors.h"

bool ApDoor_IsOpen(i32, i32) { return false; }
void ApDoor_ReportOpened(i32, i32) {}
void ApDoor_MirrorProgressBits(i32, i32) {}
