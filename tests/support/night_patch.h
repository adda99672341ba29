// A patch of the test disc by which one of its tracks is raced at night: for those who import tracks.
#pragma once
#include "tests/tracks/import/small_disc.h"

ByteString NightPatch_Make();
