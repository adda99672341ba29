/*
 * Shows turning 3D models beside the boxes of saved adventures, all owned by one thread.
 * `LoadSave_BirthIcons` creates what is missing and hides every icon; `LoadSave_PlaceIcons` must
 * follow in the same frame to reveal and position those of a slot. The thread's callback turns
 * them, and `LoadSave_KillIcons` releases them together with the thread.
 */
#include "menu/screens/load_save_icons.h"

#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/draw/hud/hud_icons.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/thread.h"
#include "game/engine/transform.h"
#include "game/world/hub/reward_models.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 Middle = 256, MiddleLine = 108;
struct IconPlan {
    i32 model;
    u32 colour;  // 0: the model's own colours
    i16 scale;
    i16 x, y;  // from the upper left corner of the saved adventure's box
    i32 spin;
};
// Icon `i` of the global array uses plan `i % IconsOfSlot`, so slot 1 owns the icons 3 to 5. The
// order here must stay the same for birth, placing and lighting.
constexpr IconPlan Plans[] = {
    {Model::Key, 0x0DCA6000, 1280, 195, 31, 341}, {Model::Trophy, 0, 3072, 120, 13, 3925}, {Model::Relic, 0x060A5FF0, 768, 195, 13, 0}};
constexpr i32 IconsOfSlot = i32(std::size(Plans));

// The thread is recognised by its callback, so no pointer to it has to be kept.
Thread* findThread() {
    Thread* thread = Game().threadBuckets[Bucket::Other].first;
    while (thread && thread->update != callback<LoadSave_UpdateIcons>) thread = thread->sibling;
    return thread;
}

void birth(MenuIcon3D& icon, const IconPlan& plan, Thread* thread) {
    ModelRecord* const model = Game().modelTable[plan.model];
    icon = {model ? Instance_BirthFirstView(model, "loadsave", thread) : nullptr, 0, plan.spin};
    // Without a model the entry stays empty, and the next `LoadSave_BirthIcons` tries again.
    if (!icon.instance) return;
    if (plan.colour) HudIcon_SetLook(*icon.instance, plan.colour, InstanceFlag::BlendIcon);
    std::fill(std::begin(icon.instance->scale), std::end(icon.instance->scale), plan.scale);
}
}  // namespace

void LoadSave_BirthIcons() {
    constexpr u32 Flags = 0x8030D;
    Thread* thread = findThread();
    if (!thread) {
        thread = Thread_Birth(Flags, callback<LoadSave_UpdateIcons>, "LoadSave", nullptr);
        for (MenuIcon3D& icon : Globals().loadSaveIcons) icon = {};
    }
    if (!thread) return;
    for (i32 i = 0; i < i32(std::size(Globals().loadSaveIcons)); ++i) {
        MenuIcon3D& icon = Globals().loadSaveIcons[i];
        if (!icon.instance) birth(icon, Plans[i % IconsOfSlot], thread);
        // Hidden anew in each call, so a slot that is not placed in this frame disappears.
        if (icon.instance) icon.instance->flags |= InstanceFlag::Hidden;
    }
}

void LoadSave_KillIcons() {
    Thread* const thread = findThread();
    if (!thread) return;
    for (MenuIcon3D& icon : Globals().loadSaveIcons) {
        Instance_Release(icon.instance);
        icon = {};
    }
    thread->flags |= ThreadFlag::Dead;
    // Without its callback the dying thread is no longer found by `findThread`, so a new one can
    // be born.
    thread->update = nullptr;
}

void LoadSave_PlaceIcons(i32 slot, i32 x, i32 y) {
    constexpr i32 Depth = 256;  // equal to the view's `projectionDistance`, so that one unit is one point of the screen
    if (slot < 0 || slot >= i32(std::size(Globals().loadSaveIcons)) / IconsOfSlot) return;
    for (i32 i = 0; i < IconsOfSlot; ++i) {
        Instance* const icon = Globals().loadSaveIcons[IconsOfSlot * slot + i].instance;
        if (!icon) continue;
        icon->flags &= ~InstanceFlag::Hidden;
        // Screen points become offsets from the middle: with `x` = 20 the key lies at 20 + 195 -
        // 256 = -41.
        icon->matrix.t = {x + Plans[i].x - Middle, y + Plans[i].y - MiddleLine, Depth};
    }
}

void LoadSave_UpdateIcons(Thread*) {
    constexpr SVec3 Light = {-3224, 2463, 562};
    constexpr i32 TurnPerFrame = 60;
    for (i32 i = 0; i < i32(std::size(Globals().loadSaveIcons)); ++i) {
        MenuIcon3D& icon = Globals().loadSaveIcons[i];
        if (!icon.instance) continue;
        // A full turn is 4096, and the mask wraps it: 4090 + 60 becomes 54.
        icon.spin = (icon.spin + Fps60_Halve(TurnPerFrame)) & 0xFFF;
        const SVec3 angles = {0, i16(icon.spin), 0};
        Matrix_FromAngles(icon.instance->matrix, angles);
        if (Plans[i % IconsOfSlot].colour) Instance_SetViewLights(icon.instance, angles, Light);
    }
}
