#include "game/draw/level/view_box.h"

#include <gtest/gtest.h>
#include <iterator>
