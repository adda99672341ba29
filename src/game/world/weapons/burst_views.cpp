/*
 * Decides for each player's camera which explosions it may show, and flashes the picture as one
 * begins around it. For each camera, a search through the threads in the Burst bucket picks at
 * most one explosion that surrounds the camera. The update then points the instances of that
 * explosion at the camera and those of the others at null. The choice is made anew in each call,
 * so hidden explosions return once the camera is outside.
 */
#include "game/world/weapons/burst_views.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/view/camera_view.h"
#include "game/world/effect_objects.h"

#include <cstdlib>

using namespace ids;

namespace {
struct Around {  // burst: null if the camera is in no explosion
    const Thread* burst = nullptr;
    i32 frame = 0, aside = 0;  // aside: distance from the middle of the view
};

LVec3 seenFrom(const CameraView& view, const LVec3& place) {
    return GeomLib_ApplyMatrixToLong(view.cameraMatrix, {place.x - view.position.x, place.y - view.position.y, place.z - view.position.z});
}

Around burstAround(const CameraView& view) {
    constexpr i32 Wide = 256;
    Around found;
    for (Thread* thread = Game().threadBuckets[Bucket::Burst].first; thread; thread = thread->sibling) {
        const Instance* const lead = thread->flags & ThreadFlag::Dead ? nullptr : Thread_Object<BurstObject>(thread)->lead.get();
        if (!lead) continue;
        const LVec3 at = seenFrom(view, lead->matrix.t);
        if (std::abs(at.x) >= Wide || std::abs(at.y) >= Wide || std::abs(at.z) >= 2 * view.projectionDistance) continue;
        // The explosion with the lowest animation frame wins, so one that has just begun hides the
        // older ones. On a tie the first in the list stays.
        if (!found.burst || lead->animFrame < found.frame) found = {thread, lead->animFrame, std::abs(at.x) + std::abs(at.y)};
    }
    return found;
}

void flash(CameraView& view, i32 aside) {
    // aside is at most 255 + 255 = 510, which gives 8191 - 4080 = 4111. The fade therefore starts
    // above its target of 4096, and the negative step leads down to it.
    view.fade = i16(8191 - aside * 8);
    view.fadeTarget = 4096;
    view.fadeStep = -136;
}
}  // namespace

void Burst_UpdateViews() {
    GameState& game = Game();
    if (!game.threadBuckets[Bucket::Burst].first) return;
    for (i32 i = 0; i < game.playerCount; ++i) {
        CameraView& view = game.viewRecords[i];
        const Around around = burstAround(view);
        if (around.burst && around.frame == 1) flash(view, around.aside);
        for (Thread* thread = game.threadBuckets[Bucket::Burst].first; thread; thread = thread->sibling) {
            const BurstObject& burst = *Thread_Object<BurstObject>(thread);
            for (Instance* const part : {burst.lead.get(), burst.second.get(), burst.shockwave.get()})
                if (part) part->views()[i].view = around.burst && around.burst != thread ? nullptr : &view;
        }
    }
}
