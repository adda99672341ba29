// Draws a contact sheet of textures and models of the test disc.
#pragma once
#include "picture.h"

Picture Sheet_Make();
