// The sentences of scenes, and who speaks them.
#pragma once
#include "core/types.h"

namespace SceneLine {
enum Type : int { Adventure0, Adventure1, Adventure2, Adventure3, Ending0, Ending1, Ending2, FinalEnding0, FinalEnding1, FinalEnding2, Count };
}
const char* SceneLine_Text(i32 line);  // null for an unknown line
i32 SceneLine_Speaker(i32 line);       // character id, -1: nobody
