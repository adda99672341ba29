// The colour of an item box, which can show what kind of item is inside.
#pragma once
#include "ap/content/box_model.h"

// Colour for the class of the item at this location: progression, useful, filler or trap; Plain: the class is hidden or unknown.
BoxColour ApItem_DisplayClass(i64 location);
