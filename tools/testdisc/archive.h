// Makes the game archive: a directory, followed by the files of levels, karts, films, texts and pictures.
#pragma once
#include "payload.h"

Blob Archive_Make();
