// Makes the game archive, BIGFILE.BIG: a directory, followed by files, for example of levels, karts and texts.
#pragma once
#include "payload.h"

Blob Archive_Make();
