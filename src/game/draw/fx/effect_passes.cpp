/*
 * Settles in which views linked or hidden instances appear, by changing the flags in their view
 * records, and draws webs, skids and wakes. Effects_FramePasses runs the steps: some only in
 * races, some only in the hub, and the rest in either. The helpers for linked instances walk a
 * list of sibling threads and copy the state of a leading instance to its partner, view by view up
 * to the number of players. These changes must be made before the instances themselves are drawn.
 */
#include "game/draw/fx/effect_passes.h"

#include "core/dev_dump.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/draw/fx/skids.h"
#include "game/draw/fx/wakes.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_state.h"
#include "game/engine/geom_lib.h"
#include "game/engine/picture/packet.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"
#include "game/world/effect_objects.h"
#include "game/world/hub/warp_pads.h"
#include "game/world/kart/kart_turbo.h"

#include <algorithm>

using namespace ids;

// Null is allowed, so callers needn't check for a missing instance. It only ever clears the flag,
// so several rules may hide the same instance in any order.
static void hide(Instance* instance, int view) {
    if (instance) instance->views()[view].flags &= ~ViewFlag::Visible;
}

// Replaces this one flag; the other flags of `to` stay as they are.
static void copyVisible(InstanceView& to, const InstanceView& from) { to.flags = (to.flags & ~ViewFlag::Visible) | (from.flags & ViewFlag::Visible); }

// Shows `to` in this view only if `from` is shown there. Both then use the ordering table of `from`.
static void copyPlace(InstanceView& to, const InstanceView& from) {
    copyVisible(to, from);
    to.slotNear = from.slotNear;
    to.slotFar = from.slotFar;
    to.otBase = from.otBase;
    to.otBaseReflected = from.otBaseReflected;
}

// An object may lack one of its parts; then nothing is copied.
static void copyPlaces(Instance* to, Instance* from) {
    if (!to || !from) return;
    for (int i = 0; i < Game().playerCount; ++i) copyPlace(to->views()[i], from->views()[i]);
}

void Burst_SyncViews(Thread* first) {
    for (Thread* thread = first; thread; thread = thread->sibling) {
        const BurstObject& burst = *Thread_Object<BurstObject>(thread);
        copyPlaces(burst.shockwave, burst.lead);
        copyPlaces(burst.second, burst.lead);
    }
}

// In a burst the shockwave follows the lead, but here the shockwave is the one that is followed.
void Blowup_SyncViews(Thread* first) {
    for (Thread* thread = first; thread; thread = thread->sibling) {
        const BlowupObject& object = *Thread_Object<BlowupObject>(thread);
        copyPlaces(object.blowup, object.shockwave);
    }
}

void Instance_CopyViewState(Thread* first) {
    for (Thread* thread = first; thread; thread = thread->sibling) {
        Instance* const twin = Thread_Object<TurboFlame>(thread)->second;
        if (!twin || !thread->instance) continue;
        // Tested for each view separately: where the twin has a box of its own, it keeps its own
        // visibility and table entries, while it may follow the first flame in another view.
        for (int i = 0; i < Game().playerCount; ++i)
            if (!(twin->views()[i].flags & ViewFlag::OwnBox)) copyPlace(twin->views()[i], thread->instance->views()[i]);
    }
}

// A weapon that a player drops from a fast kart has a copy for a moment. This player sees only the copy, other players see only the weapon.
void Follower_SyncViews(Thread* first) {
    for (Thread* thread = first; thread; thread = thread->sibling) {
        if (thread->flags & ThreadFlag::Dead) continue;
        const FollowerObject& follower = *Thread_Object<FollowerObject>(thread);
        // If driver 1 dropped the weapon, view 1 hides the weapon and view 0 hides the copy.
        // Without a driver, the copy is hidden in every view. `weapon` must be set whenever
        // `driver` is.
        for (int i = 0; i < Game().playerCount; ++i) hide(follower.driver && follower.driver->driverId == i ? follower.weapon->instance : thread->instance, i);
    }
}

// Passes over threads whose object isn't a driver. The instance may be null, which `hide` accepts.
template <class Do> static void forEachPlayer(Do&& action) {
    for (Thread* thread = Game().threadBuckets[Bucket::Player].first; thread; thread = thread->sibling)
        if (const Driver* const driver = thread->object.as<Driver>()) action(*driver, thread->instance.get());
}

void Kart_HideFromOtherViews() {
    forEachPlayer([](const Driver& driver, Instance* kart) {
        // The ticks are part of the loop's condition, so a visible player's kart isn't touched.
        for (int i = 0; driver.invisibleTicks && i < Game().playerCount; ++i)
            if (i != driver.driverId) hide(kart, i);
    });
}

void Kart_BlinkWhenProtected() {
    // A kart blinks only while more ticks than this are left; shorter protection doesn't show.
    constexpr i32 LongProtection = 672;
    // Karts are hidden in every other step of frames(1) frames. If that is 2, they are shown in
    // frames 0 and 1 and hidden in 2 and 3.
    if (!(Game().frameCount / frames(1) & 1)) return;
    forEachPlayer([](const Driver& driver, Instance* kart) {
        for (int i = 0; driver.invulnerableTicks > LongProtection && i < Game().playerCount; ++i) hide(kart, i);
    });
}

// The next two functions change nothing at present, since warp pads show their numbers as text. Each level of detail would be a digit.

static void showDigit(Instance& number, int digit) {
    // Digits start at 1 and levels of detail at 0, so `digit` must lie between 1 and `lodCount`.
    // The caller checks this.
    ModelLod& lod = number.model->lods[digit - 1];
    for (int i = 0; i < Game().playerCount; ++i) {
        InstanceView& view = number.views()[i];
        view.commandList = lod.commands;
        view.frame = lod.frame;
        view.textureLayouts = lod.textures;
        view.colours = lod.colours;
    }
}

void WarpPad_SetNumberModels() {
    for (Thread* pad = Game().threadBuckets[Bucket::WarpPad].first; pad; pad = pad->sibling) {
        const WarpPadNumber* const number = pad->object.as<WarpPadNumber>();
        if (!number) continue;
        int place = 0;
        for (Thread* child = pad->child; child && place < 2; child = child->sibling) {
            Instance* const shown = child->instance;
            if (!shown || !shown->model || shown->model->id != Model::HudSize) continue;
            // The place moves on even if the digit is then rejected, so the second fitting child
            // still gets the second digit. Children with other models use up no place.
            const int digit = number->digits[place++];
            if (digit >= 1 && digit <= shown->model->lodCount) showDigit(*shown, digit);
        }
    }
}

// Draws the line only if both ends are within reach and in front of the camera; it isn't cut off
// at the edge of that range.
void Web_DrawLine(const CameraView& view, const LVec3& from, const LVec3& to) {
    constexpr i32 Fading = 2560, Gone = 4608, Brightest = 63, Farthest = 30000;
    constexpr u32 TranslucentLine = 0x42;
    constexpr int Words = 4;
    PrimArena& arena = Game().drawBuffer->primitives;
    const LVec3* const ends[2] = {&from, &to};
    for (int i = 0; i < 2; ++i) {
        const LVec3 away = {ends[i]->x - view.position.x, ends[i]->y - view.position.y, ends[i]->z - view.position.z};
        // The GTE takes 16-bit coordinates. A distance beyond 32767 would wrap around when
        // narrowed below, so the limit must stay under that.
        if (std::max({std::abs(away.x), std::abs(away.y), std::abs(away.z)}) > Farthest) return;
        GeomLib_LoadVertex(i, {i16(away.x), i16(away.y), i16(away.z)});
    }
    // RTPT projects three points at once. The third is only filler, and its result isn't read.
    GeomLib_LoadVertex(2, {});
    Gte_LoadViewRotation(view);
    Gte_Execute(GteCommand::RTPT);
    // After RTPT, `sz[1]` belongs to `from` and `sz[2]` to `to`; 0 means an end at or behind the
    // camera. The depth of `from` alone decides the brightness and the table entry.
    const i32 depth = gte.sz[1];
    if (!depth || !gte.sz[2] || depth >= Gone || !Packet_HasSpace(arena, Words)) return;
    // 0x46E00 is 4608 * 63, so the grey falls evenly from 63 at depth 2560 to 0 at 4608. Depth
    // 3584 gives 64512 / 2048 = 31. As the line is added to the picture, a darker grey means a
    // fainter line.
    const u32 grey = u32(depth <= Fading ? Brightest : (0x46E00 - depth * Brightest) / 2048);
    Packet_Add(arena, View_WorldEntry(view, depth / 64), DrawMode::Add, TranslucentLine << 24 | grey * 0x010101, gte.sxy[0].word, gte.sxy[1].word);
}

void SpiderWeb_Draw(Thread* first, const CameraView* views) {
    constexpr i32 BodyHeight = 96, Ceiling = 1344;
    for (Thread* thread = first; thread; thread = thread->sibling) {
        const Instance* const shadow = Thread_Object<SpiderObject>(thread)->shadow;
        if (!shadow || !thread->instance) continue;
        const LVec3& anchor = shadow->matrix.t;
        // Both ends take x and z from the shadow, which keeps the thread vertical. With the shadow
        // at height 0 and the spider at 500, it runs from 596 to 1344.
        const LVec3 body = {anchor.x, thread->instance->matrix.t.y + BodyHeight, anchor.z}, ceiling = {anchor.x, anchor.y + Ceiling, anchor.z};
        for (int i = 0; i < Game().playerCount; ++i) Web_DrawLine(views[i], body, ceiling);
    }
}

// Labels the polygons that `draw` adds. A step that only changes flags leaves an empty range.
template <class Draw> static void noted(const char* name, Draw&& draw) {
    const u32* const first = Game().drawBuffer->primitives.cursor;
    draw();
    DevDump_NoteRange(first, Game().drawBuffer->primitives.cursor, name);
}

void Effects_FramePasses(GameState& game) {
    const auto bucket = [&](int number) { return game.threadBuckets[number].first.get(); };
    if (game.overlayIndex == Overlay::Race) {
        Kart_HideFromOtherViews();
        Kart_BlinkWhenProtected();
        noted("burst", [&] { Burst_SyncViews(bucket(Bucket::Burst)); });
        noted("blowup", [&] { Blowup_SyncViews(bucket(Bucket::Blowup)); });
        noted("spiderWebs", [&] { SpiderWeb_Draw(bucket(Bucket::Spider), game.viewRecords); });
        noted("startText", [&] { Follower_SyncViews(bucket(Bucket::Follower)); });
    }
    if (game.overlayIndex == Overlay::Hub && (game.gameMode & GameMode::Hub)) {
        noted("warpPadNums", WarpPad_SetNumberModels);
        noted("warpPads", WarpPads_Draw);
    }
    noted("turbo", [&] { Instance_CopyViewState(bucket(Bucket::Turbo)); });
    // The marks are projected for one camera at a time, so each view draws those of players and
    // robots anew.
    for (int i = 0; i < game.playerCount; ++i)
        for (int karts : {Bucket::Player, Bucket::Robot}) {
            noted("skids", [&] { Skids_Draw(bucket(karts), game.viewRecords[i]); });
            noted("wakes", [&] { Wakes_Draw(bucket(karts), game.viewRecords[i]); });
        }
}

void Effects_FramePassesIfEnabled(GameState& game) {
    if (game.renderFlags & RenderFlag::Effects) Effects_FramePasses(game);
}
