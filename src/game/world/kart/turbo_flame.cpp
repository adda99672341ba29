// The two flames behind a kart with a boost.
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/object_transform.h"
#include "game/engine/rumble.h"
#include "game/engine/sound/sound.h"
#include "game/engine/whole_frame.h"
#include "game/world/kart/kart_body.h"
#include "game/world/kart/kart_effects.h"
#include "game/world/kart/kart_turbo.h"

namespace {
using namespace ids;

// The second flame runs three models ahead of the first, so the two don't flicker alike.
constexpr int FlameModels = 8, SecondAhead = 3;
// Bright, Burnt: values of Instance::fade, which is 0 for a full flame; above Burnt the flame is gone
constexpr i32 One = 4096, Bright = 2500, Burnt = 4095;
constexpr i32 HighestPitch = 192;

void place(Instance& flame, const Driver& d, i32 size, i16 side) {
    const Instance& kart = *d.kartInstance;
    Instance_ShowLikeKart(flame, d);
    Instance_PlaceRelative(flame, kart, {side, 0, 0});
    // Size 8 is full scale, 4096; size 4 is half of it.
    for (i16& scale : flame.scale) scale = i16(One * size / 8);
    if (side < 0) {
        // Negating the first column turns the left flame into a mirror image of the right one.
        for (auto& row : flame.matrix.m) row[0] = i16(-row[0]);
        flame.flags |= InstanceFlag::Mirrored;
    }
    constexpr u32 OnWater = InstanceFlag::WaterSplit | InstanceFlag::Reflection;
    // Both water flags are copied from the kart, set or not, so the flames are split and reflected
    // just as it is.
    flame.flags = (flame.flags & ~OnWater) | (kart.flags & OnWater);
    flame.splitHeight = kart.splitHeight;
}

void showModel(Instance& flame, i32 step) {
    // When a model isn't loaded, the flame keeps the one it has.
    if (ModelRecord* const model = Game().modelTable[Model::TurboFlame0 + step % FlameModels]) flame.model = model;
}

void roar(Driver& d, const Instance& flame, const TurboFlame& f) {
    // Volume stays at 130 until fade reaches 2016, where 256 - 126 is 130 too, then falls evenly
    // to 0 at 4096, so there is no jump.
    const i32 fade = flame.fade, volume = fade >= 4112 ? 0 : fade < 2016 ? 0x82 : 256 - fade / 16;
    Sound_UpdateLoop(&d.loopHandles[KartLoop::Flame], Sound::TurboFlame,
                     Sound_Word(volume, std::min(f.soundStep + 16, 128), 128, d.kartFlags & KartFlag::Echo));
}

// True: the flames have faded out.
bool burnsOut(const Driver& d, Instance& flame, const TurboFlame& f) {
    constexpr i32 Fading = 256, LongAir = 15 * 32;
    // Empty reserves don't put the flame out at once in a long jump: after more than 480 ticks in
    // the air it burns on while `holdTimer` lasts. A new boost during the fading brings it back by
    // the same steps.
    if (d.reserves > 0 || (d.airTime > LongAir && f.holdTimer > 0)) {
        flame.fade = i16(std::max(flame.fade - Fading, 0));
        return false;
    }
    // From a full flame it takes 16 whole frames of 256 to reach 4096 and end the thread.
    flame.fade = i16(std::min(flame.fade + Fading, One));
    return flame.fade > Burnt;
}
}  // namespace

void Turbo_UpdateFlame(Thread* thread) {
    TurboFlame& f = *Thread_Object<TurboFlame>(thread);
    Driver& d = *f.driver;
    Instance* const first = thread->instance;
    if (!d.kartInstance || !first) {
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    const i32 size = Math_Clamp(f.size, 4, 8);
    // Placing is done in every call, before the check for a whole frame, so the flames don't lag
    // behind the kart.
    place(*first, d, size, 18);
    if (f.second) place(*f.second, d, size, -18);
    // The test on the old value makes this run once, in the call where the delay reaches 0 or
    // less.
    if (f.startDelay > 0 && (f.startDelay = i16(f.startDelay - Game().frameTicks)) <= 0) {
        first->flags &= ~InstanceFlag::Hidden;
        if (f.second) f.second->flags &= ~InstanceFlag::Hidden;
    }
    if (first->fade < Bright) Pad_SetRumbleA(d, 4, 4);
    if (Kart_IsHuman(d)) roar(d, *first, f);
    // From here on things count in whole frames, so that animation and fading don't run faster at
    // a higher frame rate.
    if (!isWholeFrame()) return;

    f.step = i16((f.step + 1) % FlameModels);
    f.soundStep = i16(std::min(f.soundStep + 1, HighestPitch));
    if (f.holdTimer > 0) --f.holdTimer;
    showModel(*first, f.step);
    if (f.second) showModel(*f.second, f.step + SecondAhead);
    if (burnsOut(d, *first, f)) thread->flags |= ThreadFlag::Dead;
    // The second flame has no fade of its own; burnsOut works on the first alone.
    if (f.second) f.second->fade = first->fade;
}
