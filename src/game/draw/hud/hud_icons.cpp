/*
 * Creates the 3D icons that a game mode needs, one for each player, and animates them.
 * `HudIcon_BirthForRace` picks the plans, and each icon gets its own thread, a place from the
 * layout table and a `HudIcon` with its angles, tilt and counters. Icons are born hidden;
 * afterwards the thread's update function turns them and decides in each call whether they can be
 * seen. The player's number in the thread links an icon to its driver.
 */
#include "game/draw/hud/hud_icons.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/asks/seed_display.h"
#include "game/draw/hud/found_icons.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/hub/reward_models.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <cstring>
#include <utility>

using namespace ids;

namespace {
constexpr i16 One = 4096;

struct LayoutRow {
    i32 number;
    IconRow byPlayers[3];  // places with one player, with two, and with more
};
// Rows are found by `number`, so their order is free except for the first, which `HudIcon_Row`
// uses for unknown numbers. Each place holds x, y, depth and scale.
constexpr LayoutRow Layout[] = {
    {2, {{50, 191, 256, 5120}, {40, 83, 256, 4096}, {10, 80, 256, 3584}}},     // the racer's rank, as a digit
    {3, {{316, 24, 512, 4096}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},   // fruit
    {14, {{50, 24, 256, 1536}, {430, 18, 256, 2048}, {225, 14, 256, 1536}}},   // relic
    {15, {{256, 24, 512, 3072}, {40, 83, 256, 4096}, {10, 80, 256, 3584}}},    // key
    {16, {{406, 24, 512, 6144}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},  // trophy
    {17, {{389, 30, 512, 2048}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},  // crystals
    {18, {{145, 30, 512, 2048}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},  // letters
    {19, {{200, 30, 256, 768}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},   // time crate
};

// An instance has an entry for each player's view; clearing the others keeps one player's icon out
// of the other pictures.
void showOnlyIn(Instance& instance, i32 player) {
    for (i32 i = 0; i < Game().playerCount; ++i)
        if (i != player) instance.views()[i].view = nullptr;
}

Instance* birth(const HudIconPlan& plan, Thread* kart, i32 player) {
    constexpr u32 Flags = 0x380310;
    constexpr i8 InFront = -100;
    GameState& game = Game();
    Thread* const thread = Thread_Birth(Flags, plan.update, plan.name, nullptr);
    Instance* const instance = thread ? Birth3D(game.modelTable[plan.model], plan.name, thread) : nullptr;
    if (!instance) {
        // Without an instance the thread has nothing to show. It loses its update function, which
        // would use the missing instance, and is marked as dead.
        if (thread) thread->update = nullptr, thread->flags |= ThreadFlag::Dead;
        return nullptr;
    }
    thread->instance = instance;
    thread->destroy = callback<Instance_ReleaseWithThread>;
    thread->modelIndex = i16(plan.model);
    thread->own[0] = u32(player);
    instance->flags |= InstanceFlag::ViewRelative | InstanceFlag::Hidden;
    instance->otBiasNear = InFront;
    Reward_SetLook(*instance, plan.model);
    // This must come before the tilt is worked out below, which reads the position set here.
    HudIcon_Place(*instance, player, HudIcon_Row(plan.row));
    showOnlyIn(*instance, player);

    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    icon = {};
    icon.sizeFactor = One;
    icon.light = Reward_Light(plan.model);
    const LVec3& t = instance->matrix.t;
    // Leans a tilted icon by its angle above or below the camera's axis, so that it faces the
    // viewer. The test avoids an arc tangent of two zeros.
    Matrix_FromAngles(icon.tilt, {i16(plan.tilted && (t.y || t.z) ? -Math_Atan2(t.y, t.z) : 0), 0, 0});
    Driver* const racer = Thread_Object<Driver>(kart);
    // The driver keeps these two so that other code can reach them; `HudIcon_FruitFlashes` depends
    // on `fruitIcon`.
    if (plan.model == Model::HudFruit) racer->fruitIcon = instance;
    if (plan.model == Model::HudSize) racer->sizeIcon = instance;
    return instance;
}

// On some discs, a different model has the number Model::HudSize.
bool hasDigits(const ModelRecord* model) {
    if (!model || !model->lodCount || !model->lods || !model->lods->animationCount || !model->lods->animations) return false;
    const ModelAnimation* const first = model->lods->animations[0];
    // Compares only the first four characters, so a longer name that starts with "big1" passes
    // too.
    return first && std::memcmp(first->name, "big1", 4) == 0;
}
}  // namespace

Instance* HudIcon_BirthForPlayers(const HudIconPlan& plan) {
    const GameState& game = Game();
    if (!game.modelTable[plan.model]) return nullptr;
    Instance* last = nullptr;
    i32 player = 0;
    // `player` counts along the list of karts and later serves as index into both the views and
    // `drivers`, so the list must have the same order as these.
    for (Thread* kart = game.threadBuckets[Bucket::Player].first; kart && player < game.playerCount; kart = kart->sibling, ++player)
        if (Instance* const born = birth(plan, kart, player)) last = born;
    return last;
}

void HudIcon_BirthForRace() {
    const GameState& game = Game();
    const auto birthAll = [](std::initializer_list<HudIconPlan> plans) {
        for (const HudIconPlan& plan : plans) HudIcon_BirthForPlayers(plan);
    };
    const u32 mode = game.gameMode;
    FoundIcons_Birth(game);
    // The order of these tests decides when several mode bits are set: crystal races win over the
    // hub, and time trials over relic races. Menus, cutscenes and time trials get no icons from
    // here, only the models created above.
    if (mode & (GameMode::MenuScene | GameMode::Cutscene)) return;
    if (mode & GameMode::Crystal) return birthAll({{Model::Crystal, callback<HudIcon_UpdateReward>, 17, false, "crystal1"}});
    if (mode & GameMode::Hub)
        return birthAll({{Model::Relic, callback<HudIcon_UpdateReward>, 14, true, "relic"},
                         {Model::Key, callback<HudIcon_UpdateReward>, 15, true, "key"},
                         {Model::Trophy, callback<HudIcon_UpdateReward>, 16, false, "trophy"}});
    if (mode & GameMode::TimeTrial) return;
    if (mode & GameMode::Relic) return birthAll({{Model::TimeCrate1, callback<HudIcon_UpdateCounter>, 19, true, "timebox1"}});
    birthAll({{Model::HudFruit, callback<HudIcon_UpdateCounter>, 3, true, "fruitdisp"}});
    if (game.playerCount <= 2 && !(mode & GameMode::Battle) && hasDigits(game.modelTable[Model::HudSize]))
        birthAll({{Model::HudSize, callback<HudIcon_UpdateSize>, 2, false, "big1"}});
}

IconRow HudIcon_Row(i32 number) {
    const auto* const row = std::find_if(std::begin(Layout), std::end(Layout), [number](const LayoutRow& r) { return r.number == number; });
    // Three and four players share the third column, and a count below 1 is treated as one player.
    return row == std::end(Layout) ? Layout[0].byPlayers[0] : row->byPlayers[std::clamp<i32>(Game().playerCount, 1, 3) - 1];
}

void HudIcon_Place(Instance& instance, i32 player, const IconRow& row) {
    const CameraView& view = Game().viewRecords[player & 3];
    // Reverses the perspective, so that the icon appears at the row's point. With a view 512 wide,
    // a projection distance of 256, x = 406 and depth 512, t.x is 512 * 150 / 256 = 300, which
    // projects back to 256 + 150 = 406.
    instance.matrix.t = {row.depth * (row.x - view.width / 2) / view.projectionDistance, row.depth * (row.y - view.height / 2) / view.projectionDistance,
                         row.depth};
    std::fill(std::begin(instance.scale), std::end(instance.scale), row.scale);
}

void HudIcon_Show(Instance& instance, bool shown) { instance.flags = shown ? instance.flags & ~InstanceFlag::Hidden : instance.flags | InstanceFlag::Hidden; }

bool HudIcon_AreShown() {
    const GameState& game = Game();
    // The intro before the start hides the icons in races, but not in hubs.
    const bool waits = (game.gameMode & GameMode::StartIntro) && !(game.gameMode & GameMode::Hub);
    return (game.stateFlags & StateFlag::HudShown) && !game.demoMode && !waits && !(game.gameMode & GameMode::RaceOver);
}

// Far from the middle of the screen, an icon would otherwise be seen from the side.
static void showFromAhead(Matrix& matrix) {
    const i32 depth = matrix.t.z * Widescreen_Factor2048() / 2048;
    // Shears the model sideways by its own depth, which cancels the slant that perspective gives
    // it away from the middle. At t.x = 300 and depth 600, half of the depth row is taken off the
    // x row. A depth of 0 or less is skipped, since it is the divisor.
    for (int axis = 0; depth > 0 && axis < 3; ++axis) matrix.m[0][axis] = i16(matrix.m[0][axis] - matrix.m[2][axis] * matrix.t.x / depth);
}

void HudIcon_Spin(Thread* thread, i32 angle) {
    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    // The mask wraps the angle at a full circle: 4064 + 64 becomes 32.
    icon.angles.y = i16((icon.angles.y + perFrame(angle)) & 0xFFF);
    Matrix rotation;
    Matrix_FromAngles(rotation, icon.angles);
    // The matrix is composed anew from tilt and rotation before each shear; shearing the previous
    // result again would add up from call to call.
    Matrix_Compose(thread->instance->matrix, icon.tilt, rotation);
    showFromAhead(thread->instance->matrix);
}

void HudIcon_UpdateSize(Thread* thread) {
    const Driver* const racer = Game().drivers[thread->own[0] & 7];
    HudIcon_Spin(thread, 0);  // keeps the digit still, but updates its matrix
    // The rank is used directly as the frame number, since the model's animation holds the digits.
    // Without a racer the frame stays as it is and the icon is hidden.
    if (racer) thread->instance->animFrame = racer->rank;
    HudIcon_Show(*thread->instance, racer && HudIcon_AreShown());
}

// The fruit flashes when the kart gets more, and pulses while the kart is juiced.
static i16 fadeOfFruit(HudIcon& icon, i32 fruit) {
    constexpr i32 FlashFrames = 10;
    constexpr i16 Bright = -2048;
    auto& [left, shown] = icon.counter;
    if (left) --left;
    // The count is stored in each call, also when it falls. After a drop from 10 to 7, a rise to 8
    // therefore flashes again, and a new gain during a flash restarts it.
    if (u32(fruit) > std::exchange(shown, u32(fruit))) left = u32(frames(FlashFrames));
    if (left) return Hud_Blinks(2) ? Bright : i16(0);
    // The flash above takes precedence over this pulse, whose byte of 0 to 255 becomes a fade of
    // -2048 to 2032.
    return fruit >= JuicedFruit ? i16((i32(Globals().highlightA >> 8 & 255) - 128) * 16) : i16(0);
}

void HudIcon_UpdateCounter(Thread* thread) {
    constexpr i32 CounterSpin = 128;
    const Driver* const racer = Game().drivers[thread->own[0] & 7];
    const bool isFruit = thread->modelIndex == Model::HudFruit;
    HudIcon_Spin(thread, isFruit ? CounterSpin : RewardSpin);
    // Only the fruit uses the fade; a time crate has it set to 0.
    thread->instance->fade = isFruit && racer ? fadeOfFruit(*Thread_Object<HudIcon>(thread), racer->fruitCount) : i16(0);
    HudIcon_Show(*thread->instance, HudIcon_AreShown() && racer && !(racer->kartFlags & KartFlag::Finished));
}

bool HudIcon_FruitFlashes(const Driver& racer) {
    const Instance* const icon = racer.fruitIcon;
    // `counter[0]` holds the frames left of the flash. Modes without a fruit counter create no
    // such icon, hence the tests for null.
    return icon && icon->thread && Thread_Object<HudIcon>(icon->thread)->counter[0];
}

void HudIcon_UpdateReward(Thread* thread) {
    constexpr i32 ColourFrames = 60;
    const GameState& game = Game();
    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    HudIcon_Spin(thread, RewardSpin);
    // With a seed, the relic changes its colour every 2 seconds and goes through all three in 6.
    if (thread->modelIndex == Model::Relic && ApHud_Facts().seedLoaded) thread->instance->colour = RelicColours[game.frameCount / frames(ColourFrames) % 3];
    // This follows the spin because the light is set from the angles that the spin has just
    // changed.
    Instance_SetFixedLight(thread->instance, icon.angles, icon.light);
    // The first view's fade decides for all players: below 4096, the icons stay hidden.
    HudIcon_Show(*thread->instance, HudIcon_AreShown() && game.viewRecords[0].fade >= One);
}
