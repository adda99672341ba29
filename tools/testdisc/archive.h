// Makes the game archive, BIGFILE.BIG.
#pragma once
#include "payload.h"

Blob Archive_Make();
