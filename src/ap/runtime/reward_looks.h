// How the item at a location looks.
#pragma once
#include "ap/content/box_model.h"

BoxColour ApItem_DisplayClass(i64 location);  // Plain: the item's class is hidden or unknown
