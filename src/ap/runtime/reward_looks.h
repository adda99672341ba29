// The colour of an item box, which can show what kind of item is inside.
#pragma once
#include "ap/content/box_model.h"

// Plain: the item's class is hidden or unknown.
BoxColour ApItem_DisplayClass(i64 location);
