/*
 * Decides which model instances each player's view shows, and fills a record for each of them.
 * Instances_DrawPass goes through the views from the last to the first, over the level's lists and
 * then over the pool. For each instance addToList calls prepare, which finds place, level of
 * detail, animation frame, matrices and extent, and stops as soon as one of them rules the
 * instance out. What remains gets its routines and an entry in the list, which ends with an empty
 * entry. Pass carries the memory for the list and for the ordering tables, both used up from front
 * to back.
 */
#include "game/draw/instance_draw.h"

#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/draw/level_views.h"
#include "game/draw/model_modes.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/player_views.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gte/precise_camera.h"

#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
constexpr i32 One = 4096, NearDepth = 4096, NearShift = 2;  // most objects nearer than NearDepth are calculated at four times the scale, for precision
constexpr i32 StepsPerUnit = 4, LastStep = 255;             // a model stores coordinates from 0 to LastStep, to be multiplied by StepsPerUnit

struct Pass {  // working values while the list of a frame's visible instances is made
    GameState& game;
    u32 detailMask;
    bool paused;
    InstanceDrawEntry *next, *last;  // next free entry of the frame's list of visible instances, and the end of the list's memory
    u32 *cursor, *end;               // free memory for the ordering tables that instances have of their own
};

struct Placement {
    LVec3 place;  // relative to the view, times 2 to the power of `shift`
    i32 depth;    // distance along the line of sight, in world units
    int shift;
    bool isNear;  // the model is calculated at four times the scale
};

bool isMover(const Instance& instance) { return instance.definition && std::memcmp(instance.definition->tag, "CMov", 4) == 0; }

// Gives the position in the view's axes. A ViewRelative instance is stored in these axes already,
// so it isn't turned.
Placement placeIn(const CameraView& view, const Instance& instance) {
    const LVec3& t = instance.matrix.t;
    Placement out{t, 0, 0, false};
    if (!(instance.flags & InstanceFlag::ViewRelative)) {
        const i32 way[3] = {t.x - view.position.x, t.y - view.position.y, t.z - view.position.z};
        i32* const place[3] = {&out.place.x, &out.place.y, &out.place.z};
        for (int row = 0; row < 3; ++row) {
            const auto& m = view.matrix.m[row];
            *place[row] = i32((i64(m[0]) * way[0] + i64(m[1]) * way[1] + i64(m[2]) * way[2]) >> 12);
        }
    } else if (view.projectionDistanceCopy > 0) {
        out.place.z = t.z * view.projectionDistance / view.projectionDistanceCopy;  // keeps its place and size in the picture while the view narrows
    }
    // Taken before the scaling below, because level of detail and haze work with world distances.
    out.depth = out.place.z;
    out.isNear = out.depth < NearDepth && !isMover(instance);
    if (out.isNear) out.shift = NearShift;
    // A near instance with this flag ends at shift 0, a distant one at -2, which divides its place
    // by 4.
    if (instance.flags & InstanceFlag::UndoNearScale) out.shift -= NearShift;
    const auto scale = [&](i32 value) { return out.shift >= 0 ? value << out.shift : value / (1 << -out.shift); };
    out.place = {scale(out.place.x), scale(out.place.y), scale(out.place.z)};
    return out;
}

// Null if the instance is too far away for its last level; `index` has no meaning then.
const ModelLod* chooseLod(const CameraView& view, const Instance& instance, i32 depth, i32& index) {
    const ModelRecord& model = *instance.model;
    const ModelLod* const lods = model.lods;
    // Corrects the depth for the view's angle: at a width of 512, a projection distance of 256
    // leaves it unchanged and one of 512 halves it, so a narrower view keeps fine models for
    // longer.
    i32 distance = i32(i64(view.width / 2) * depth / std::max(view.projectionDistance, 1));
    if (g_levelOptions.increaseDrawDistance && !(instance.flags & InstanceFlag::ViewRelative)) distance /= 4;
    if (fps60Mode && model.id == -1 && model.lodCount == 4) {  // at 60 fps, two levels of detail instead of four
        index = distance < NearDepth ? 0 : 3;
        return index == 0 || distance < lods[3].maxDistance ? &lods[index] : nullptr;
    }
    // The first level whose limit lies beyond the distance wins, so the levels have to be stored
    // from near to far.
    for (index = 0; index < model.lodCount; ++index)
        if (distance < lods[index].maxDistance) return &lods[index];
    return nullptr;
}

struct FramePair {
    ModelFrame *now, *next;  // next: the frame after `now`, if the mean of both is drawn; otherwise null
    ModelAnimation* animation;
    i32 last;  // largest value of Instance::animFrame
};

// The frames follow the animation's header directly, each frameSize bytes long. `number` isn't
// checked here.
ModelFrame* frameAt(ModelAnimation* animation, i32 number) {
    return reinterpret_cast<ModelFrame*>(reinterpret_cast<u8*>(animation + 1) + number * animation->frameSize);
}

// An empty result means that there is nothing to draw. A model without animations gives its single
// frame and a null animation, so that prepare doesn't step it.
FramePair chooseFrame(const Instance& instance, const ModelLod& lod) {
    if (!lod.animationCount) return {lod.frame, nullptr, nullptr, 0};
    if (instance.animIndex >= lod.animationCount || !lod.animations) return {};
    ModelAnimation* const animation = lod.animations[instance.animIndex];
    const i32 count = animation ? animation->frameCount & 0x7FFF : 0;
    if (!count) return {};
    // The top bit of frameCount says that the count includes the steps in between. Either way,
    // when `between` is set, an even animFrame is a stored frame and an odd one the mean of two: 7
    // gives the frames 3 and 4.
    const bool half = animation->frameCount & 0x8000, between = half || Anim_IsInterpolatedAt(&instance, instance.animIndex);
    // Eleven stored frames without the top bit make 2 * 10 = 20 the last step. The largest odd
    // step, 19, then uses frames 9 and 10, so number + 1 stays within the stored ones.
    const i32 last = half || !between ? count - 1 : 2 * (count - 1), frame = std::clamp<i32>(instance.animFrame, 0, last);
    const i32 number = between ? frame >> 1 : frame;
    return {frameAt(animation, number), between && (frame & 1) ? frameAt(animation, number + 1) : nullptr, animation, last};
}

// Both flags together mean forwards and AnimateBack alone backwards, so AnimateLoop doubles as the
// direction. With `last` 4 the frames then run 1, 2, 3, 3, 2, 1, 1, 2.
void stepAnimation(Instance& instance, i32 last) {
    constexpr u32 Both = InstanceFlag::AnimateLoop | InstanceFlag::AnimateBack;
    switch (instance.flags & Both) {
    case InstanceFlag::AnimateLoop: instance.animFrame = i16(instance.animFrame >= last ? 0 : instance.animFrame + 1); break;
    case Both:  // the animation runs back and forth, at present forwards
        if (++instance.animFrame < last) break;
        instance.flags &= ~InstanceFlag::AnimateLoop;
        instance.animFrame = i16(std::max(last - 1, 0));
        break;
    case InstanceFlag::AnimateBack:
        if (--instance.animFrame > 0) break;
        instance.flags |= InstanceFlag::AnimateLoop;
        instance.animFrame = 1;
        break;
    default: break;
    }
}

GteMatrix scaledRotation(const Instance& instance, const ModelLod& lod, const Placement& at) {
    GteMatrix out{};
    // Makes the instance grow with distance, so that it shrinks less in the picture: at a depth of
    // 8192 the factor is 4096 + 4096, twice the size.
    const i32 grow = instance.flags & InstanceFlag::DepthScale ? (at.depth >> 1) + One : One;
    for (int axis = 0; axis < 3; ++axis) {
        // lod.scale is stored at four times the usual scale. A near model uses it whole and so
        // keeps two more bits, in line with NearShift in placeIn.
        const i32 lodScale = at.isNear ? u16(lod.scale[axis]) : u16(lod.scale[axis]) >> NearShift;
        const i64 scale = i64(lodScale) * instance.scale[axis] / One * grow / One;
        // The elements have 16 bits; a large scale is held at the limit instead of wrapping to the
        // other sign.
        for (int row = 0; row < 3; ++row) out.m[row][axis] = i16(std::clamp<i64>(instance.matrix.m[row][axis] * scale / One, -32768, 32767));
    }
    return out;
}

GteMatrix toView(const CameraView& view, const Instance& instance, const ModelLod& lod, const Placement& at, const GteMatrix& rotation) {
    const bool faces = (instance.flags & InstanceFlag::FaceCamera) || (lod.flags & 1);
    const CameraView& seenFrom = instance.flags & InstanceFlag::ViewRelative ? Game().hudView : view;  // a ViewRelative instance doesn't turn with the camera
    const GteMatrix matrix =
        faces ? Camera_ViewFromDirection(at.place, instance.flags & InstanceFlag::Mirrored, rotation) : Camera_ComposeView(seenFrom, rotation);
    const GteTransform key{matrix, {at.place.x, at.place.y, at.place.z}};
    const i32 position[3] = {instance.matrix.t.x, instance.matrix.t.y, instance.matrix.t.z};
    if (instance.flags & (InstanceFlag::ViewRelative | InstanceFlag::NeverPrecise)) return matrix;
    if (faces)
        PreciseObject_RegisterFacingMatrix(view.number, key, position, &instance, at.shift, instance.flags & InstanceFlag::Mirrored);
    else
        PreciseObject_RegisterMatrix(view.number, key, rotation, position, &instance, at.shift);
    return matrix;
}

struct Extent {
    i32 minX = INT32_MAX, maxX = INT32_MIN, minY = INT32_MAX, maxY = INT32_MIN, minDepth = INT32_MAX, maxDepth = INT32_MIN;
};

// Projects the eight corners of the frame's box to find the area that it covers in the picture and
// its range of depth. The depths have the scale of `place`, so for a near instance they can be
// four times the world's.
Extent extentOf(const CameraView& view, const GteMatrix& matrix, const LVec3& place, const ModelFrame& frame) {
    Extent out;
    // Corners nearer than this, or behind the view, are projected as if they lay at this distance;
    // otherwise a depth of 0 would be a divisor, and one below 0 would mirror the point.
    const i32 nearest = std::max(view.projectionDistance / 2, 1);
    const auto widen = [](i32& low, i32& high, i32 value) {
        low = std::min(low, value);
        high = std::max(high, value);
    };
    for (int corner = 0; corner < 8; ++corner) {
        i32 point[3], seen[3];
        // Bit `axis` of `corner` picks the low or the high side: corner 5, binary 101, is high in
        // x and z.
        for (int axis = 0; axis < 3; ++axis) point[axis] = (frame.origin[axis] + (corner >> axis & 1 ? LastStep : 0)) * StepsPerUnit;
        for (int row = 0; row < 3; ++row)
            seen[row] = i32((i64(matrix.m[row][0]) * point[0] + i64(matrix.m[row][1]) * point[1] + i64(matrix.m[row][2]) * point[2]) >> 12);
        const i64 depth = seen[2] + place.z, divisor = std::max<i64>(depth, nearest);
        widen(out.minDepth, out.maxDepth, i32(depth));
        widen(out.minX, out.maxX, i32(view.width / 2 + (i64(seen[0]) + place.x) * view.projectionDistance / divisor));
        widen(out.minY, out.maxY, i32(view.height / 2 + (i64(seen[1]) + place.y) * view.projectionDistance / divisor));
    }
    return out;
}

bool isInSight(const CameraView& view, const Instance& instance, const Extent& e) {
    const i32 nearest = view.projectionDistance / 2;
    if (isMover(instance) && e.minDepth <= nearest && e.maxDepth >= nearest) return true;  // moving scenery that the near plane cuts always counts as visible
    return e.maxX >= 0 && e.maxY >= 0 && e.maxDepth >= nearest && e.minX <= view.width && e.minY <= view.height;
}

// Takes entries for the slots `first` to `last` and hooks them into one entry of the view's table:
// polygons are sorted within the instance, and the instance as a whole against others. Returns the
// address that slot 0 would have, or 0 if the range is empty, the view has no table or the memory
// is used up.
u32 allocRun(Pass& pass, const CameraView& view, i32 first, i32 last, i32 nearest, i32 slotWanted) {
    const i32 count = last - first + 1;
    if (count <= 0 || !view.ot) return 0;
    if (count > pass.end - pass.cursor) {
        ++pass.game.otRunOverflows;
        return 0;
    }
    u32* const run = pass.cursor;
    pass.cursor += count;
    u32& slot = view.ot[std::clamp(slotWanted, nearest, FarthestWorldEntry)];
    const u32 token = PsxBridge_TokenForHostPointer(run);
    // The chain leads from the view's slot to run[count - 1], down to run[0] and on to what the
    // slot pointed to before. So far entries are drawn before near ones, and what was in the slot
    // stays linked.
    run[0] = slot & OtEnd;
    for (i32 i = 1; i < count; ++i) run[i] = token + u32(i - 1) * 4;
    slot = (slot & ~OtEnd) | (token + u32(count - 1) * 4);
    // Moved back by `first`, so that a slot number can be used as it is: with first 10 the base
    // lies 40 bytes before the run.
    return PsxSpace_ToConsole(run) - u32(first) * 4;
}

// Ordering-table entries by which the instance moves back in this view, because of its `facing`.
i32 facingBias(const CameraView& view, const Instance& instance) {
    // The top byte holds the number of a view, counted from 1, that is exempt from the bias.
    if (!instance.facing || i32(instance.facing >> 24) == view.number + 1) return 0;
    const LVec3& t = instance.matrix.t;
    // The lower three bytes are a signed direction. Just the sign of its product with the way to
    // the camera counts: below 0, the camera is behind the instance.
    const i32 towards = i8(instance.facing) * (view.position.x - t.x) + i8(instance.facing >> 8) * (view.position.y - t.y) +
                        i8(instance.facing >> 16) * (view.position.z - t.z);
    return towards < 0 ? 10 : 0;
}

bool takeRuns(Pass& pass, const CameraView& view, const Instance& instance, InstanceView& block, const Extent& extent, i32 depth) {
    // An instance with this flag gets its ordering-table entries later, for example copied from another instance in effect_passes.cpp.
    if (instance.flags & InstanceFlag::NoOrderingRun) return true;
    // One entry covers 32 units of depth, with two spare entries in front and one behind: depths
    // from 6400 to 7040 give the slots 198 to 221.
    block.slotNear = i16(std::clamp((extent.minDepth >> 5) - 2, -32768, 32767));
    block.slotFar = i16(std::clamp((extent.maxDepth >> 5) + 1, -32768, 32767));
    const i32 slot = (depth >> 6) + facingBias(view, instance);
    const i32 nearest = instance.flags & InstanceFlag::ViewRelative ? 0 : NearestWorldEntry;
    // Without a water line or a reflection both bases name the same run. Otherwise a second run of
    // the same size is hooked in by its own bias.
    block.otBase = block.otBaseReflected = allocRun(pass, view, block.slotNear, block.slotFar, nearest, slot + instance.otBiasNear);
    if (instance.flags & (InstanceFlag::WaterSplit | InstanceFlag::Reflection))
        block.otBaseReflected = allocRun(pass, view, block.slotNear, block.slotFar, nearest, slot + instance.otBiasFar);
    return block.otBase && block.otBaseReflected;
}

void chooseRoutines(Instance& instance, InstanceView& block) {
    static constexpr u32 Strips[8] = {0x8006C948, 0x8006C974, 0x8006C928, 0x8006C928, 0x8006C948, 0x8006C948, 0x8006C984, 0x8006AD88};
    static constexpr u32 Renders[8] = {ModelMode::Standard, ModelMode::DepthFaded,        ModelMode::Shiny,   ModelMode::ShinyGlass,
                                       ModelMode::Clamped,  ModelMode::StandardByCommand, ModelMode::Ghostly, ModelMode::DarkBelow};
    static constexpr u32 CutLooks[4] = {ModelMode::DarkBelow, ModelMode::OnlyBelow, ModelMode::Shimmer, ModelMode::OneSide};
    static constexpr u32 CutColours[4] = {ModelMode::Blended, ModelMode::Blended, ModelMode::WhiteLine, ModelMode::Blended};
    const u32 blend = instance.flags >> InstanceFlag::BlendShift & 7, cut = instance.flags >> InstanceFlag::TextureModeShift & 3;
    // These four are stored in the instance and so shared by its views, while the modes below
    // belong to a single view. Those depend on nextFrame, so prepare has to come first.
    instance.stripMode = Strips[blend];
    instance.renderMode = Renders[blend];
    instance.textureMode = CutLooks[cut];
    instance.splitColourMode = CutColours[cut];

    const bool upright = instance.flags & (InstanceFlag::WaterSplit | InstanceFlag::Reflection);
    if (upright)
        block.vertexMode = block.nextFrame ? ModelMode::UprightBetween : ModelMode::UprightFrame;
    else
        block.vertexMode = block.nextFrame ? ModelMode::Between : ModelMode::Frame;
    // An instance with both flags is cut at the water, not reflected.
    if (instance.flags & InstanceFlag::WaterSplit)
        block.renderFunction = ModelMode::CutAtWater;
    else if (instance.flags & InstanceFlag::Reflection)
        block.renderFunction = ModelMode::Reflected;
    else
        block.renderFunction = instance.flags & InstanceFlag::SceneObject ? ModelMode::Scene : ModelMode::Strips;
}

// False if the haze hides the instance. DepthBiasLimit adds twice the depth: a fade of 500 at
// depth 1000 gives 2500. Above 4096 the instance is gone, and so it is beyond depth 2048 whatever
// its fade.
bool setHaze(const Instance& instance, InstanceView& block, i32 depth) {
    i32 haze = instance.fade;
    bool visible = true;
    if (instance.flags & InstanceFlag::DepthBiasLimit) {
        visible = 2 * depth <= One;
        haze += 2 * depth;
        visible &= haze <= One;
    }
    block.haze = i16(std::clamp(haze, -32768, 32767));
    return visible;
}

// In races, what moves about fades out before it reaches the camera: a rival who passes through it would fill the picture with the inside of his head.
// Returns 4096 if the instance can't be seen any more.
i32 nearFadeOf(const GameState& game, const CameraView& view, const Instance& instance, i32 depth) {
    struct Reach {
        i32 gone, whole;  // distances in world units; the view's own kart is about 200 away
    };
    constexpr Reach Usual = {70, 120}, Splinters = {130, 240};                      // a crate's splinters fly towards the camera
    constexpr u32 Blasts = InstanceFlag::NoOrderingRun | InstanceFlag::DepthScale;  // a TNT crate on a head also has DepthScale
    const u32 spared = InstanceFlag::ViewRelative | (instance.model->id == Model::TntCrate ? 0 : Blasts);
    const auto [gone, whole] = instance.model->id == Model::CrateExplosion ? Splinters : Usual;
    if (depth >= whole || game.overlayIndex != Overlay::Race || instance.definition || (instance.flags & spared)) return 0;
    const Driver* const own = game.drivers[view.number];
    if (own && own->kartInstance.get() == &instance) return 0;
    // At depth 95 the usual reach gives 25 * 4096 / 50 = 2048, half faded. At 70 or nearer the
    // result is held at 4096, for which prepare rejects the instance.
    return std::min((whole - depth) * One / (whole - gone), One);
}

// Fills the instance's record for the view. False: the view doesn't show the instance.
bool prepare(Pass& pass, const CameraView& view, Instance& instance, InstanceView& block) {
    const Placement at = placeIn(view, instance);
    block.translation = at.place;
    block.nearShift = i16(at.shift);
    if (!setHaze(instance, block, at.depth)) return false;
    block.nearFade = i16(nearFadeOf(pass.game, view, instance, at.depth));
    if (block.nearFade == One) return false;
    const ModelLod* const lod = chooseLod(view, instance, at.depth, block.lodIndex);
    block.lodHeader = const_cast<ModelLod*>(lod);
    if (!lod) return false;

    const FramePair frames = chooseFrame(instance, *lod);
    if (!frames.now) return false;
    // Steps in view 0 alone, so that several players don't speed up the animation. `frames` was
    // chosen before and still holds the present frame. An instance rejected above doesn't step.
    if (view.number == 0 && !pass.paused && frames.animation) stepAnimation(instance, frames.last);
    block.frame = frames.now;
    block.nextFrame = frames.next;
    block.packing = frames.animation ? frames.animation->packing : lod->packing;
    block.commandList = lod->commands;
    block.textureLayouts = lod->textures;
    block.colours = lod->colours;

    const GteMatrix rotation = scaledRotation(instance, *lod, at), matrix = toView(view, instance, *lod, at, rotation);
    const Extent extent = extentOf(view, matrix, at.place, *frames.now);
    // takeRuns comes after the test of sight because it uses up memory that isn't given back.
    if (!isInSight(view, instance, extent) || !takeRuns(pass, view, instance, block, extent, at.depth)) return false;

    const bool upright = instance.flags & (InstanceFlag::WaterSplit | InstanceFlag::Reflection);
    std::memcpy(block.rotation, &rotation, sizeof block.rotation);
    // An upright instance gets its own turn and the view's as two separate matrices; for others
    // viewRotation holds both combined.
    if (upright)
        Gte_SetMatrix(*reinterpret_cast<GteMatrix*>(block.viewRotation), view.matrix);
    else
        std::memcpy(block.viewRotation, &matrix, sizeof block.viewRotation);
    // Height of the split above the instance's origin, enlarged like a near instance's place: 40
    // units at shift 2 become 160.
    block.spriteHeight = i16((instance.splitHeight - instance.matrix.t.y) * (1 << std::max(at.shift, 0)));
    return true;
}

void addToList(Pass& pass, int number, Instance& instance) {
    InstanceView& block = instance.views()[number];
    // Copied without Drawn before any check, so that a mark from an earlier frame doesn't survive
    // an early return.
    block.flags = instance.flags & ~InstanceFlag::Drawn;
    const CameraView* const view = block.view;
    if (!view || !(instance.flags & pass.detailMask) || (instance.flags & InstanceFlag::Hidden) || pass.next == pass.last) return;
    if (!instance.model || !instance.model->lods || !prepare(pass, *view, instance, block)) return;
    chooseRoutines(instance, block);
    block.flags |= InstanceFlag::Drawn;
    *pass.next++ = {&instance, &block};
}

void addLevelInstances(Pass& pass, int number) {
    const LevelHeader* const level = pass.game.level;
    const ObjectPool& pool = pass.game.pools[int(PoolId::Instance)];
    // The list ends at an entry of 0. An address is followed after the check against the pool's
    // block, since what lies elsewhere can't be read as an Instance.
    for (const ConsolePtr<Instance>* entry = pass.game.cameras[number].instances; level && entry && entry->raw; ++entry)
        if (entry->raw - pool.block.raw < pool.blockSize)
            addToList(pass, number, *entry->get());  // entries outside the pool belong to objects without an instance
}

void addPoolInstances(Pass& pass, int number) {
    // The cast relies on an instance starting with its list node.
    for (ListNode* node = pass.game.pools[int(PoolId::Instance)].takenList.first; node; node = node->next)
        addToList(pass, number, *reinterpret_cast<Instance*>(node));
}
}  // namespace

void Instances_DrawPass(GameState& game) {
    if (!game.instanceListArea || !game.playerCount) return;
    OrderingBuffer& ordering = game.drawBuffer->ordering;
    const u32 relic = game.gameMode & GameMode::Relic ? 4 : 0;
    // `last` allows for each view showing every instance of the pool. If the list fills up, the
    // empty entry that ends it goes to `last` itself, so the area needs room for one more.
    Pass pass{game,
              Globals().viewDetailMasks[game.playerCount - 1] | relic,
              (game.gameMode & GameMode::AnyPause) != 0,
              game.instanceListArea,
              game.instanceListArea + game.playerCount * game.pools[int(PoolId::Instance)].itemCount,
              ordering.cursor.as<u32>(),
              ordering.end.as<u32>()};
    game.instanceDrawList = pass.next;
    // View 0 comes last because the animations step in it; the other views have by then chosen the
    // same frame.
    for (int number = game.playerCount - 1; number >= 0; --number) addLevelInstances(pass, number);
    for (int number = game.playerCount - 1; number >= 0; --number) addPoolInstances(pass, number);
    *pass.next = {};
    // Handed back so that the next user of this buffer starts behind the runs taken here.
    ordering.cursor = pass.cursor;
}
