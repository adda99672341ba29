// How the item at a location looks.
#pragma once
#include "ap/content/box_model.h"

BoxColour ApItem_DisplayClass(i64 location);  // Plain if the player may not see the item's class
