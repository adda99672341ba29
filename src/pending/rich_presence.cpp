// Friends hear nothing yet.
#include "presence/rich_presence.h"

void RichPresence_Stop(int) {}
