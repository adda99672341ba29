// Developers' environment variables for movers. They are read at each call, and any value switches them on.
#pragma once
#include "core/types.h"

struct Instance;

bool MoverSwitch_Rest();                 // VEK_DEV_MOVERS_REST: the movers' clocks stand still
bool MoverSwitch_Only();                 // VEK_DEV_MOVERS_ONLY: draws nothing but movers
bool MoverSwitch_Held();                 // true also for MoverSwitch_Only; VEK_DEV_MOVERS_HELD: movers don't move
bool MoverSwitch_Any();                  // true also for MoverSwitch_Held; VEK_DEV_MOVERS_OPEN: nothing stops movers
bool MoverSwitch_Hidden();               // VEK_DEV_HIDE_MOVERS
void MoverLog_Append(const char* line);  // writes to the file of VEK_DEV_MOVER_LOG, if it is set
bool MoverLog_IsDue();                   // true every VEK_DEV_MOVER_LOG_EVERY frames
