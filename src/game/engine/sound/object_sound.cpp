/*
 * Turns an object's place into the volume, balance and echo with which the nearest player hears
 * it. `Sound_WordAtInstance` picks the nearest view and packs these values into one word, where 0
 * means that nobody is near enough. The other functions pass this word on, either to start a
 * single sound or to keep a loop up to date through a handle that the caller stores.
 */
#include "game/engine/sound/object_sound.h"
#include "core/ids/geometry.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/object_transform.h"
#include "game/engine/sound/sound.h"
#include "game/engine/surface.h"

namespace {
constexpr i32 FullDistance = 300, EarshotLimit = 9000;

LVec3 offsetFrom(const CameraView& view, const Instance& instance) {
    const LVec3& at = instance.matrix.t;
    return {at.x - view.position.x, at.y - view.position.y, at.z - view.position.z};
}

struct Listener {
    const CameraView* view;
    i32 distance;
};
Listener nearestListener(const Instance& instance) {
    // Starting at the limit means that a view at distance 9000 or more is never chosen and `view`
    // stays null. If two views are equally near, the first player's wins.
    Listener nearest{nullptr, EarshotLimit};
    for (int i = 0; i < Game().playerCount; ++i) {
        const CameraView& view = Game().viewRecords[i];
        const i32 distance = Sound_DistanceToView(view, instance);
        if (distance < nearest.distance) nearest = {&view, distance};
    }
    return nearest;
}

// Falls in a straight line from 255 at distance 300. At 4650, half way, it gives 255 - 127 = 128,
// and just inside the limit it is still 1.
i32 volumeAt(i32 distance) { return distance <= FullDistance ? 255 : 255 + (FullDistance - distance) * 255 / (EarshotLimit - FullDistance); }
}  // namespace

i32 Sound_DistanceToView(const CameraView& view, const Instance& instance) {
    const LVec3 offset = offsetFrom(view, instance);
    return Math_LengthFixed(offset.x, offset.y, offset.z);
}

i32 Sound_BalanceInView(const CameraView& view, const Instance& instance) {
    constexpr i32 Centre = 128;
    LVec3 offset = offsetFrom(view, instance);
    Gte_RotateVector(view.matrix, offset);
    // A sound exactly above, below or at the view has no direction.
    if (offset.x == 0 && offset.z == 0) return Centre;
    const i32 angle = -(Math_Atan2(offset.x, -offset.z) + 2048) & 0xFFF;
    // Angles from half a turn upwards become negative, so left and right are mirrored. Angle 1024
    // gives side 128 and, after the limit below, balance 255; angle 3072 gives -128 and balance 0.
    // Angle 1536, behind to the right, gives 192 and the balance 384 - 192 = 192, just like side
    // 64 in front.
    const i32 side = (angle < 2048 ? angle : angle - 4096) / 8;  // in 512ths of a turn: 0 in front, 128 right, -128 left
    if (side > Centre) return 3 * Centre - side;                 // a sound behind the listener has the same balance as one in front
    if (side < -Centre) return -Centre - side;
    return std::min(side + Centre, 255);
}

u32 Sound_WordAtInstance(const Instance& instance, i32 volume, i32 pitch) {
    const Listener listener = nearestListener(instance);
    if (!listener.view) return 0;
    // The echo depends on the surface at the listener's view, not on the one at the object, and
    // there may be no surface.
    const SurfaceRecord* const surface = listener.view->surface;
    const bool echoes = surface && surface->flags & ids::TerrainFlag::Echo;
    return Sound_Word(volume * volumeAt(listener.distance) / 255, pitch, Sound_BalanceInView(*listener.view, instance), echoes);
}

u32 Sound_PlayAtInstance(i32 id, const Instance& instance) {
    const u32 word = Sound_WordAtInstance(instance);
    return word ? Sound_PlayEffect(id, SoundRetrigger, word) : 0;
}

void Sound_UpdateAtInstance(u32* slot, i32 id, const Instance& instance) {
    // The low 16 bits of a handle hold the number of its sound. They can't equal -1, so that id
    // ends any loop here before the return below.
    if (*slot && i32(*slot & 0xFFFF) != id) {
        Sound_StopHandle(*slot);
        *slot = 0;
    }
    if (id == -1) return;
    const u32 word = Sound_WordAtInstance(instance);
    if (*slot)
        Sound_UpdateHandle(*slot, word);  // goes on silently while nobody is near
    else if (word)
        *slot = Sound_PlayEffect(id, SoundPlain, word);
}
