// No device is read yet, so nothing is bound.
#include "psx/pad/controls.h"

void Controls_Load() {}
