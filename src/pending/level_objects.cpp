// Objects of a level stand still: no model has a birth or a touch function yet.
#include "game/world/level_objects.h"
#include "core/ids/object.h"

const ModelType& ModelType_For(i32) {
    static constexpr ModelType none{"", nullptr, nullptr};
    return none;
}
void RingFlash_Update(Thread* thread) { thread->flags |= ids::ThreadFlag::Dead; }
