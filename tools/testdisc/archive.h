// The game archive: a directory, and all levels, karts, texts and pictures behind it.
#pragma once
#include "payload.h"

Blob Archive_Make();
