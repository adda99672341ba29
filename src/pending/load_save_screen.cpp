// The screen does not open.
#include "frontend/load_save_screen.h"

void LoadSaveScreen_Open() {}
