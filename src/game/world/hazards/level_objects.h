// Objects of a level that have threads of their own: their creation, and their data in the level file.
#pragma once
#include "core/ids/object.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/thread.h"

// Null: `instance` is null or has a thread already, or the pools are empty. The thread's object is filled with zeros.
Thread* LevelObject_Birth(Instance* instance, const char* name, u32 objectSize, Fn<ThreadUpdate> update, int bucket = ids::Bucket::LevelObject);

// number of an object among those of its kind: the digit at the end of its name, or 0
i32 LevelObject_Digit(const Instance& instance);
// entry of the level's objectTable, for example how long a plant waits; `whenMissing` if the table is missing or too short
i32 LevelObject_TableValue(i32 index, i32 whenMissing = 0);
struct LevelPathView {
    const i16* values;  // three values for each point, six with angles; null: no such path
    i32 count;

    SVec3 point(i32 number, i32 width) const { return {values[number * width], values[number * width + 1], values[number * width + 2]}; }
    SVec3 angles(i32 number) const { return {values[number * 6 + 3], values[number * 6 + 4], values[number * 6 + 5]}; }
};
LevelPathView Level_Path(i32 number);       // three values for each point, to be read with `point(i, 3)`
LevelPathView Level_AnglePath(i32 number);  // six values for each point, to be read with `point(i, 6)` and `angles(i)`
