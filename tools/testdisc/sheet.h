// Draws a contact sheet of the disc's textures and of most models. The textures are read back from the files for the video memory, as the game does.
#pragma once
#include "picture.h"

Picture Sheet_Make();
