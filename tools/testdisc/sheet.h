// Draws a contact sheet of the disc's textures and of most models.
#pragma once
#include "picture.h"

Picture Sheet_Make();
