// The movie of the disc: a drive along the shore at sunset, with soft music.
#pragma once
#include "payload.h"

Blob Film_Make();  // sectors of StreamSectorBytes, pictures and sound in turn
