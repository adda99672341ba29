// Developers' switches for movers. A switch is on with any value, also with 0.
#pragma once
#include "core/types.h"

struct Instance;

bool MoverSwitch_Rest();  // the movers' clocks stand still
bool MoverSwitch_Only();  // the level itself isn't drawn
bool MoverSwitch_Held();  // movers on timed paths and movers that ride on karts stand still
bool MoverSwitch_Any();   // movers on timed paths wait for no kart and no lap
bool MoverSwitch_Hidden();
void MoverLog_Append(const char* line);  // adds a line to the file of VEK_DEV_MOVER_LOG; does nothing without that variable
bool MoverLog_IsDue();                   // true every VEK_DEV_MOVER_LOG_EVERY frames (293 if unset); false without VEK_DEV_MOVER_LOG
