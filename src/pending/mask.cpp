// The mask does not circle its kart yet: it is gone when its time is over.
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/world/kart_mask.h"

void Mask_Update(Thread* thread) {
    MaskObject& mask = *Thread_Object<MaskObject>(thread);
    if (thread->instance) thread->instance->flags |= ids::InstanceFlag::Hidden;
    if (mask.beam) mask.beam->flags |= ids::InstanceFlag::Hidden;
    mask.timeLeft -= Game().frameTicks;
    if (mask.timeLeft > 0) return;
    if (mask.driver->maskObject.get() == thread) mask.driver->maskObject = nullptr;
    mask.driver->kartFlags &= ~ids::KartFlag::MaskOn;
    if (mask.beam) Instance_Release(mask.beam);
    thread->flags |= ids::ThreadFlag::Dead;
}
