// Without a seed no hub trip and no destination can be chosen.
#include "game/asks/hub_doors.h"

ApHubAccess ApHub_Access() { return {}; }
bool ApTracker_FillEntryLocations(const ApEntryPlace&) { return false; }
