// How an item that lies behind a location looks.
#pragma once
#include "ap/content/box_model.h"

BoxColour ApItem_DisplayClass(i64 location);  // Plain: the player may not see it
