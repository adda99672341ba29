// A contact sheet of all textures, read back from the files of the video memory as the game would.
#pragma once
#include "picture.h"

Picture Sheet_Make();
