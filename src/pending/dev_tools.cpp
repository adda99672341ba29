// No race runs yet that a developer could look at.
#include "core/dev_tools.h"

void DevRace_Hook() {}
void Race_WriteWhereFile(const char*) {}
