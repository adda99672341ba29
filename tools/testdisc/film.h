// Makes the disc's movie.
#pragma once
#include "payload.h"

Blob Film_Make();  // sectors of `StreamSectorBytes`; sectors with sound are between those with pictures
