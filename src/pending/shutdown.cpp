// The system takes everything back when the process ends.
#include "core/shutdown.h"

void App_ShutdownIfStarted() {}
