// Makes the disc's movie: a drive along the shore at sunset, with soft music.
#pragma once
#include "payload.h"

Blob Film_Make();  // sectors of StreamSectorBytes; sectors with sound are between those with pictures
