/*
 * Animates a waving banner, dripping water and a flashing ring. The banner and the ring have
 * threads that keep their progress in the thread object: the banner's update rewrites the vertex
 * heights in its model, and the ring's update draws the ring anew in each frame until it ends its
 * own thread. The drips have no thread; `Level_EmitDrips` chooses points of a level path from the
 * frame counter and the player's movement, and leaves the rest to the particles.
 */
#include "game/world/hazards/level_effects.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/view_point.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/whole_frame.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/light_band.h"
#include "game/world/weapons/weapon_particles.h"

#include <cstdlib>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 WaveLength = 64;
struct BannerObject {
    u32 start;  // step of the wave, 0 to 63
    // 0 if the vertices can't be rewritten; `updateBanner` then does nothing.
    i32 vertexCount;
};

// Layout of a vertex in an unpacked model frame. `updateBanner` reads x as the place across the
// cloth and overwrites y.
struct VertexBytes {
    u8 x, y, z;
};

// Null: there are no vertices, or they are packed.
VertexBytes* verticesOf(const Instance& banner) {
    const ModelLod* const lod = banner.model ? banner.model->lods.get() : nullptr;
    ModelFrame* const frame = lod && !lod->packing ? lod->frame.get() : nullptr;
    // `verticesAt` counts bytes from the start of the frame, hence the cast to bytes before the
    // addition.
    return frame ? reinterpret_cast<VertexBytes*>(reinterpret_cast<u8*>(frame) + frame->verticesAt) : nullptr;
}

// Gets the number of vertices from the drawing commands: a command above the colours takes a new
// vertex unless it is marked as using an old one again. Counting stops at 1024.
i32 countVertices(const Instance& banner) {
    constexpr i32 Most = 1024;
    const ModelLod* const lod = banner.model ? banner.model->lods.get() : nullptr;
    // `verticesOf` returns null without a `lod`, so `lod` can be read after that test.
    if (!verticesOf(banner) || !lod->commands) return 0;
    i32 count = 0;
    for (const u32* command = lod->commands.get() + 1; *command != ModelCommand::End && count < Most; ++command)
        if (*command > ModelCommand::LastColour && !(*command & ModelCommand::OldVertex)) ++count;
    return count;
}

// Height of the wave at a point of the cloth; `across`: place of that point, 0 to 255 from side to side. The cloth is held at both sides, so the middle moves
// most.
i32 swing(u32 start, i32 across) {
    constexpr i32 Ahead = 10, Held = 64;
    // Dividing by 4 spreads one wave of 64 steps over the width. With start 38 and across 128 the
    // phase is (38 + 32 + 10) % 64 = 16, a quarter of the wave: the sine is 4096 and the height
    // 4096 / 64 = 64.
    const i32 phase = i32(start + u32(across) / 4 + Ahead) % WaveLength, wave = Math_Sin(phase * 128 * 32 / WaveLength) / 64;
    // The wave grows from nothing at the edge to half its height at 32 and its full height at 64,
    // where it meets the middle part without a step. The other side mirrors this.
    if (across < Held) return wave * 4 * across / 256;
    return across > 256 - Held ? wave * 4 * (256 - across) / 256 : wave;
}

void updateBanner(Thread* thread) {
    BannerObject& object = *Thread_Object<BannerObject>(thread);
    // Moving on whole frames alone keeps the wave at the same speed when `fps60Mode` doubles the
    // frame rate.
    if (!object.vertexCount || !isWholeFrame()) return;
    object.start = (object.start + 1) % WaveLength;
    VertexBytes* const vertices = verticesOf(*thread->instance);
    // The wave lies between -64 and 64, so adding 128 gives 64 to 192, which fits in a byte. The
    // heights are written into the model's own frame, so they change for whatever else draws that
    // model.
    for (i32 i = 0; i < object.vertexCount; ++i) vertices[i].y = u8(swing(object.start, vertices[i].x) + 128);
}
}  // namespace

void StartBanner_Birth(Instance* banner) {
    constexpr i32 MostPlayers = 3;
    // With four players the banner still gets its thread, but no update, and the cloth hangs
    // still.
    const bool waves = Game().playerCount <= MostPlayers;
    Thread* const thread = LevelObject_Birth(banner, "startbanner", sizeof(BannerObject), waves ? Fn<ThreadUpdate>(callback<updateBanner>) : nullptr);
    if (thread) Thread_Object<BannerObject>(thread)->vertexCount = countVertices(*banner);
}

void Level_EmitDrips() {
    constexpr i32 FreeParticles = 19, Interval = 8, Near = 5760, Ahead = 16;
    constexpr i8 Depth = 8;
    const GameState& game = Game();
    const Driver* const player = game.drivers[0];
    const LevelHeader* const level = game.level;
    if (game.playerCount >= 2 || CustomTrack_LevelIdOrCustom() != Level::LoopyDrains || !player || !level || level->pathCount <= 1) return;
    // At 60 frames per second the odd frames are left out. Otherwise `frame` below would have the
    // same value twice and each drip would be born twice.
    if (fps60Mode && (game.frameCount & 1)) return;
    const LevelPathView points = Level_Path(1);
    const i32 frame = game.frameCount / frames(1);
    // Estimates where the player will be in 16 frames, in whole units. From 25088 to 25600 the
    // kart has moved 512, so the result is (25600 + 16 * 512) >> 8 = 132, while the kart is at
    // 100.
    const auto soon = [&](i32 now, i32 before) { return (now + Ahead * (now - before)) >> 8; };
    const i32 x = soon(player->position.x, player->previousPosition.x), z = soon(player->position.z, player->previousPosition.z);
    const ParticlesOfThisFrame always;
    i32 left = Pool_Of(PoolId::Particle).freeList.count;
    // Stops while 19 particles are still free, so that the drips don't use up the pool.
    for (i32 i = points.count - 1; i >= 0 && left > FreeParticles; --i) {
        const SVec3 at = points.point(i, 3);
        // Adding `i` lets neighbouring points drip in turn: point 3 drips in frames 5, 13 and 21.
        // The distance is the sum of both axes, which needs no square root.
        if ((frame + i) % Interval || std::abs(at.x - x) + std::abs(at.z - z) > Near) continue;
        Particle* const drip = Particle_BirthAt(WeaponParticles::Drip, {at.x, at.y, at.z});
        if (!drip) return;
        drip->depthBias = Depth;
        --left;
    }
}

namespace {
constexpr i32 RingFrames = 20;

// Goes in a straight line from one key to the next. At 30 frames per second, frame 3 lies halfway
// between the keys 2 and 4: 8192 + (3072 - 8192) * 1 / 2 = 5632.
i32 ringSize(i32 frame) {  // 4096 = 1.0
    static constexpr struct { i32 frame, size; } Keys[] = {{0, 1024}, {2, 8192}, {4, 3072}, {8, 614}, {RingFrames, 0}};
    // Stops at the last key, so `to` stays inside the table. `frame` has to be below the last
    // key's frame, which `RingFlash_Update` ensures.
    const auto* to = Keys + 1;
    while (to + 1 < std::end(Keys) && frames(to->frame) <= frame) ++to;
    const auto* const from = to - 1;
    return from->size + (to->size - from->size) * (frame - frames(from->frame)) / (frames(to->frame) - frames(from->frame));
}

// size: 4096 = 1.0; turn: 4096 is a full turn.
void drawRing(const SVec3& centre, i32 size, i32 turn) {
    constexpr i32 Radius = 64, Height = 32, One = 4096;
    constexpr u32 Grey = 0x7F7F7F;
    const CameraView& view = Game().viewRecords[0];
    // If the picture isn't loaded, the ring is drawn without one.
    const IconEntry* const picture = IconGroup_ForParticles(ids::IconGroup::Ring) ? Icon_At(ids::IconGroup::Ring, 0) : nullptr;
    Gte_LoadViewRotation(view);
    LightBand_Draw({{centre.x, centre.y, centre.z}, Radius * size / One, Height * size / One, turn, One / 4, 4, Grey, picture ? Grey : 0, picture}, view);
}
}  // namespace

Thread* RingFlash_Birth(const SVec3& point) {
    Thread* const thread = Thread_Birth(u32(sizeof(RingFlash)) << ThreadFlag::ObjectSizeShift | ThreadFlag::SmallStack | Bucket::Other,
                                        callback<RingFlash_Update>, nullptr, nullptr);
    if (thread) *Thread_Object<RingFlash>(thread) = {0, point, 0};
    return thread;
}

void RingFlash_Update(Thread* thread) {
    RingFlash& ring = *Thread_Object<RingFlash>(thread);
    const i32 last = frames(RingFrames), frame = ring.frame++;
    // The size uses the count before this frame and the turn the count after it. With 20 frames,
    // the ring starts at size 1024 and turn 204, and reaches the full turn of 4096 in the last
    // frame it is drawn.
    drawRing(ring.point, ringSize(frame), ring.frame * 4096 / last);
    if (ring.frame >= last) thread->flags |= ThreadFlag::Dead;
}
