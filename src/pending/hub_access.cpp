// Without a seed no hub trip and no destination can be chosen.
#include "ap/runtime/hub_access.h"

ApHubAccess ApHub_Access() { return {}; }
bool ApTracker_FillEntryLocations(const ApEntryPlace&) { return false; }
