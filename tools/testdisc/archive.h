// Makes the game archive, BIGFILE.BIG: a directory, followed by the files of levels, karts, films, texts and pictures.
#pragma once
#include "payload.h"

Blob Archive_Make();
