// Developer switches of the movers. They are environment variables that are read each time; any value counts as set.
#pragma once
#include "core/types.h"

struct Instance;

bool MoverSwitch_Rest();                 // VEK_DEV_MOVERS_REST: clocks stand still
bool MoverSwitch_Only();                 // VEK_DEV_MOVERS_ONLY: nothing else is drawn
bool MoverSwitch_Held();                 // that, or VEK_DEV_MOVERS_HELD: they stay where they are
bool MoverSwitch_Any();                  // that, or VEK_DEV_MOVERS_OPEN: nothing stops them
bool MoverSwitch_Hidden();               // VEK_DEV_HIDE_MOVERS
void MoverLog_Append(const char* line);  // to the file of VEK_DEV_MOVER_LOG, if any
bool MoverLog_IsDue();                   // every VEK_DEV_MOVER_LOG_EVERY frames
