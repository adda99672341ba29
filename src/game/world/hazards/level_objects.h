// Objects of a level that live as threads of their own: their births, and what the level's file tells about them.
#pragma once
#include "core/ids/object.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/thread.h"

// The thread of a level's instance; null when the pools are empty, or when it has one already. The object begins as zeros.
Thread* LevelObject_Birth(Instance* instance, const char* name, u32 objectSize, Fn<ThreadUpdate> update, int bucket = ids::Bucket::LevelObject);

i32 LevelObject_Digit(const Instance& instance);             // the last character of its name, 0 to 9
i32 LevelObject_TableValue(i32 index, i32 whenMissing = 0);  // of the level's table for objects
struct LevelPathView {
    const i16* values;  // three a point, with angles six; null when the level has no such path
    i32 count;

    SVec3 point(i32 number, i32 width) const { return {values[number * width], values[number * width + 1], values[number * width + 2]}; }
    SVec3 angles(i32 number) const { return {values[number * 6 + 3], values[number * 6 + 4], values[number * 6 + 5]}; }
};
LevelPathView Level_Path(i32 number);       // points alone
LevelPathView Level_AnglePath(i32 number);  // with angles
