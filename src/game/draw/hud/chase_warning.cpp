/*
 * Shows a player that a weapon is chasing the kart: a marker above the kart, two arrowheads beside
 * it and a beep that quickens as the weapon comes closer. Each call measures the distance, stores
 * the results in the Driver, plays the sound and then draws, if the kart can be projected into the
 * view. The stored weapon outlives the chase, because the marker is still drawn for the rest of
 * its pulse when the chaser is gone. The pulse itself is only read here.
 */
#include "game/draw/hud/chase_warning.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/prims.h"
#include "game/engine/sound/sound.h"
#include "game/engine/view/view_point.h"
#include "game/world/race/checkpoints.h"
#include "game/world/weapons/weapon_objects.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
// Sizes are fixed-point numbers in which 4096 stands for 1.
constexpr i32 One = 4096;
struct MarkerSize {
    i32 width, height;
};
// Width and height of the marker for each step of the pulse. Step 0 is the plain size; step 8 is
// almost flat, with 16 * 3337 / 4096 = 13 by 16 * 409 / 4096 = 1.
constexpr auto Sizes = Table_Of<MarkerSize>({{4096, 4096},
                                             {3686, 4300},
                                             {3276, 4505},
                                             {4307, 3686},
                                             {5337, 2867},
                                             {5041, 4789},
                                             {4096, 6712},
                                             {2235, 4195},
                                             {3337, 409},
                                             {6674, 409},
                                             {8192, 409},
                                             {8192, 409},
                                             {8192, 409},
                                             {8192, 1365},
                                             {8192, 3140},
                                             {8192, 4096}});
static_assert(std::size(Sizes) == 16);  // one size for each value of Driver::chasePulse

// Measures on the ground plane only; a difference in height does not count. The squares are added
// in 64 bits and cut to 0x7FFFFFFF, so a chaser at a great distance cannot make the sum wrap round
// and seem near.
i32 distanceTo(const Driver& d, const Thread& chaser) {
    const LVec3 &a = chaser.instance->matrix.t, &b = d.kartInstance->matrix.t;
    const i64 x = a.x - b.x, z = a.z - b.z;
    return i32(Math_SquareRoot(u32(std::min<i64>(x * x + z * z, 0x7FFFFFFF))));
}

// Frames from one beep to the next. The limits belong to the slower step: a distance of exactly
// 5050 already gives frames(10). The caller divides by the result, so it must not be 0.
i32 beepFrames(i32 distance) {
    constexpr i32 Near = 5050, Middle = 10050;
    return frames(distance < Near ? 5 : distance < Middle ? 10 : 30);
}

// Distance along the track from the ball to the kart; nearly a whole lap if the kart is just behind the ball.
i32 wayAhead(const Driver& d, const Thread& ball) {
    const std::span<const Checkpoint> points = Track_Checkpoints(Game().level);
    // The cast is only needed for the parameter of Thread_Object; nothing is written to the
    // thread. The thread must belong to a warp ball, which the caller checks first.
    const u32 from = Thread_Object<WarpBall>(const_cast<Thread*>(&ball))->pathIndex;
    // Also covers a level without checkpoints. The caller takes 0 as near, so the arrows stay
    // visible.
    if (from >= points.size() || d.lastCheckpoint >= points.size()) return 0;
    // Checkpoint distances fall in the direction of travel. A ball at 40 and a kart at 10 are 30
    // units apart; with the places exchanged the result is -30 units, and a lap is added.
    const i32 way = (points[from].distance - points[d.lastCheckpoint].distance) * CheckpointUnit;
    return way < 0 ? way + Track_LapLength(Game().level) : way;
}

// Draws two triangles whose tips point at the kart from both sides, `apart` away from its centre.
// On beep frames the two colours change places.
void drawArrow(PrimArena& arena, u32* entry, const ViewPoint& kart, i32 apart, bool swapped) {
    constexpr u32 RedColour = 0x0000FF, Yellow = 0x00FFFF;
    constexpr i32 Height = 10, Width = 8, Words = 16;
    // Room is tested once for both triangles, so that one is not drawn without the other.
    if (arena.cursor + Words >= arena.limit.get()) return;
    const u32 tip = swapped ? Yellow : RedColour, rest = swapped ? RedColour : Yellow;
    // Packs x into the low and y into the high 16 bits. Without the u16 casts, a negative x would
    // spill into y.
    const auto at = [&](i32 x, i32 y) { return u32(u16(kart.x() + Widescreen_ScaleAbout(x, 0))) | u32(u16(kart.y() + y)) << 16; };
    for (const i32 side : {-1, 1})
        Prim_AddPolyG3(arena, entry, tip, at(side * apart, 0), rest, at(side * (apart + Width), -Height), rest, at(side * (apart + Width), Height));
}

void drawMarker(PrimArena& arena, u32* entry, const ViewPoint& kart, i32 weapon, u32 colour, const MarkerSize& size) {
    constexpr i32 Side = 16;
    // The marker rises with its height: size 4096 gives 16 pixels and a rise of 30, size 6712
    // gives 26 pixels and a rise of 49.
    const i32 width = Widescreen_ScaleAbout(Side * size.width / One, 0), height = Side * size.height / One, rise = size.height * 15 / 2048;
    const ScreenRect place{i16(kart.x() - width / 2), i16(kart.y() - height / 2 - rise), i16(width), i16(height)};
    Prim_AddIconSprite(Game().iconTable[itemIcon(weapon, false)], place, colour, entry, arena);
}
}  // namespace

void Hud_DrawChaseWarning(Driver* driver) {
    constexpr i32 FarAway = 15999, DistanceUnit = 50, Apart = 24, MostApart = 120;
    constexpr u32 White = 0x808080, Alarm = 0x2020C0;
    GameState& game = Game();
    Driver& d = *driver;
    // Drivers beyond the player count have no view of their own to draw into, and driverId is the
    // index into viewRecords below.
    if (d.driverId >= game.playerCount || !d.kartInstance) return;
    Thread* const chaser = d.incomingTracker;
    const CameraView& view = game.viewRecords[d.driverId];
    const ViewPoint kart = View_LoadAndProject(view, d.kartInstance->matrix.t);
    PrimArena& arena = game.drawBuffer->primitives;
    if (!chaser || !chaser->instance) {
        // no weapon chases the kart now, but the marker is still closing
        if (d.chasePulse && kart.valid) drawMarker(arena, view.ot, kart, d.chaseWeapon, White, Sizes[d.chasePulse & 15]);
        return;
    }
    const i32 distance = distanceTo(d, *chaser);
    // Kept in steps of 50, which also serve as pixels for the arrows: they move outwards until
    // distance 4800, where 24 + 96 reaches the limit of 120.
    d.chaseDistance = i16(distance / DistanceUnit);
    const bool beeps = game.frameCount % beepFrames(distance) == 0;
    if (beeps && !(game.gameMode & GameMode::AnyPause)) Sound_PlayEffectDefault(Sound::ChaseWarning, SoundPlain);
    // Comes after the sound, so that a kart outside the view is still warned by ear.
    if (!kart.valid) return;
    const bool ball = chaser->modelIndex == Model::WarpBall;
    // The test for a ball has to come first, because wayAhead reads the thread's object as a
    // WarpBall. A missile therefore never counts as far.
    d.chaseFar = ball && wayAhead(d, *chaser) > FarAway;
    // Stored for the frames after the chase, when there is no chaser left to tell the weapon from.
    d.chaseWeapon = ball ? Weapon::WarpBall : Weapon::Missile;
    if (!d.chaseFar) drawArrow(arena, view.ot, kart, std::min(Apart + d.chaseDistance, MostApart), beeps);
    drawMarker(arena, view.ot, kart, d.chaseWeapon, beeps ? White : Alarm, Sizes[d.chasePulse & 15]);
}
