// A patch for the test disc that turns one of its tracks into a night track.
#pragma once
#include "tests/tracks/import/small_disc.h"

ByteString NightPatch_Make();
