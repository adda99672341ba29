// Makes the movie TEST.STR of the test disc.
#pragma once
#include "payload.h"

Blob Film_Make();  // sectors of `StreamSectorBytes` bytes, some with sound and the others with pictures
