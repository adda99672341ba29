// The program itself, its neighbours and the user's folders.
#include "platform/plat.h"

#include <unistd.h>

int Plat_ProcessId() { return getpid(); }
