// No hub lies behind an exit yet.
#include "ap/content/hub.h"

void Hub_CheckExitZones(LoadQueue&) {}
