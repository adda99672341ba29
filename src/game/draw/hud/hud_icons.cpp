#include "game/draw/hud/hud_icons.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/asks/seed_display.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/hub/reward_models.h"
#include "game/world/race/race_result.h"

#include <algorithm>
#include <cstring>
#include <utility>

using namespace ids;

namespace {
constexpr i16 One = 4096;

struct IconRow {
    i16 x, y, depth, scale;
};
struct LayoutRow {
    i32 number;
    IconRow byPlayers[3];  // one, two, more
};
constexpr LayoutRow Layout[] = {
    {2, {{50, 191, 256, 5120}, {40, 83, 256, 4096}, {10, 80, 256, 3584}}},     // place
    {3, {{316, 24, 512, 4096}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},   // fruit
    {14, {{50, 24, 256, 1536}, {430, 18, 256, 2048}, {225, 14, 256, 1536}}},   // relic
    {15, {{256, 24, 512, 3072}, {40, 83, 256, 4096}, {10, 80, 256, 3584}}},    // key
    {16, {{406, 24, 512, 6144}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},  // trophy
    {17, {{389, 30, 512, 2048}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},  // crystals
    {18, {{145, 30, 512, 2048}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},  // token, letters
    {19, {{200, 30, 256, 768}, {430, 18, 512, 4096}, {225, 14, 512, 3072}}},   // time crate
};

constexpr u32 RelicColours[] = {0x060A5FF0, 0x0FFC6290, 0x0EBEBF50};  // sapphire, gold, platinum

IconRow rowOf(i32 number, i32 players) {
    const auto* const row = std::find_if(std::begin(Layout), std::end(Layout), [number](const LayoutRow& r) { return r.number == number; });
    return row == std::end(Layout) ? Layout[0].byPlayers[0] : row->byPlayers[std::clamp(players, 1, 3) - 1];
}

// The row tells a place on the screen of the player's view.
void place(Instance& instance, const CameraView& view, const IconRow& row) {
    instance.matrix.t = {row.depth * (row.x - view.width / 2) / view.projectionDistance, row.depth * (row.y - view.height / 2) / view.projectionDistance,
                         row.depth};
    std::fill(std::begin(instance.scale), std::end(instance.scale), row.scale);
}

void showOnlyIn(Instance& instance, i32 player) {
    for (i32 i = 0; i < Game().playerCount; ++i)
        if (i != player) instance.views()[i].view = nullptr;
}

Instance* birth(const HudIconPlan& plan, Thread* kart, i32 player) {
    constexpr u32 Flags = 0x380310;
    constexpr i8 InFront = -100;  // of the scenery, however near it is
    GameState& game = Game();
    Thread* const thread = Thread_Birth(Flags, plan.update, plan.name, nullptr);
    Instance* const instance = thread ? Birth3D(game.modelTable[plan.model], plan.name, thread) : nullptr;
    if (!instance) {
        if (thread) thread->update = nullptr, thread->flags |= ThreadFlag::Dead;
        return nullptr;
    }
    thread->instance = instance;
    thread->destroy = Instance_ReleaseWithThread;  // hubs change while the race goes on
    thread->modelIndex = i16(plan.model);
    thread->own[0] = u32(player);
    instance->flags |= InstanceFlag::ViewRelative | InstanceFlag::Hidden;
    instance->otBiasNear = InFront;
    Reward_SetLook(*instance, plan.model);
    place(*instance, game.viewRecords[player], rowOf(plan.row, game.playerCount));
    showOnlyIn(*instance, player);

    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    icon = {};
    icon.sizeFactor = One;
    icon.light = Reward_Light(plan.model);
    const LVec3& t = instance->matrix.t;
    Matrix_FromAngles(icon.tilt, {i16(plan.tilted && (t.y || t.z) ? -Math_Atan2(t.y, t.z) : 0), 0, 0});
    Driver* const racer = Thread_Object<Driver>(kart);
    if (plan.model == Model::HudFruit) racer->fruitIcon = instance;
    if (plan.model == Model::HudSize) racer->sizeIcon = instance;
    return instance;
}

// The place is an animation of one frame for each digit. Some discs have another model there.
bool hasDigits(const ModelRecord* model) {
    if (!model || !model->lodCount || !model->lods || !model->lods->animationCount || !model->lods->animations) return false;
    const ModelAnimation* const first = model->lods->animations[0];
    return first && std::memcmp(first->name, "big1", 4) == 0;
}
}  // namespace

Instance* HudIcon_BirthForPlayers(const HudIconPlan& plan) {
    const GameState& game = Game();
    if (!game.modelTable[plan.model]) return nullptr;
    Instance* last = nullptr;
    i32 player = 0;
    for (Thread* kart = game.threadBuckets[Bucket::Player].first; kart && player < game.playerCount; kart = kart->sibling, ++player)
        if (Instance* const born = birth(plan, kart, player)) last = born;
    return last;
}

// They stay away until somebody finds them: their scale is 0 until then.
static void birthLetters() {
    constexpr HudIconPlan Plans[] = {{Model::LetterV, HudIcon_UpdateLetter, 18, false, "letterv"},
                                     {Model::LetterE, HudIcon_UpdateLetter, 18, false, "lettere"},
                                     {Model::LetterK, HudIcon_UpdateLetter, 18, false, "letterk"},
                                     {Model::Token, HudIcon_UpdateLetter, 18, false, "token"}};
    for (i32 i = 0; i < i32(std::size(Plans)); ++i) {
        Instance* const born = HudIcon_BirthForPlayers(Plans[i]);
        Globals().rewardModels[i] = born;
        if (born) std::fill(std::begin(born->scale), std::end(born->scale), i16(0));
    }
}

void HudIcon_BirthForRace() {
    const GameState& game = Game();
    std::ranges::fill(Globals().rewardModels, nullptr);  // the last race's are gone
    const auto birthAll = [](std::initializer_list<HudIconPlan> plans) {
        for (const HudIconPlan& plan : plans) HudIcon_BirthForPlayers(plan);
    };
    const u32 mode = game.gameMode;
    if (mode & (GameMode::MenuScene | GameMode::Cutscene)) return;
    if (mode & GameMode::Crystal) return birthAll({{Model::Crystal, HudIcon_UpdateReward, 17, false, "crystal1"}});
    if (mode & GameMode::Hub)
        return birthAll({{Model::Relic, HudIcon_UpdateReward, 14, true, "relic"},
                         {Model::Key, HudIcon_UpdateReward, 15, true, "key"},
                         {Model::Trophy, HudIcon_UpdateReward, 16, false, "trophy"}});
    if (mode & GameMode::TimeTrial) return;
    if (mode & GameMode::Relic) return birthAll({{Model::TimeCrate1, HudIcon_UpdateCounter, 19, true, "timebox1"}});
    if (mode & GameMode::Adventure) birthLetters();
    birthAll({{Model::HudFruit, HudIcon_UpdateCounter, 3, true, "fruitdisp"}});
    if (game.playerCount <= 2 && !(mode & GameMode::Battle) && hasDigits(game.modelTable[Model::HudSize]))
        birthAll({{Model::HudSize, HudIcon_UpdateSize, 2, false, "big1"}});
}

// ---- updates

namespace {
constexpr i32 CounterSpin = 128, RewardSpin = 64;

void spin(Thread* thread, i32 angle) {
    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    icon.angles.y = i16((icon.angles.y + (fps60Mode ? angle / 2 : angle)) & 0xFFF);
    Matrix rotation;
    Matrix_FromAngles(rotation, icon.angles);
    Matrix_Compose(thread->instance->matrix, icon.tilt, rotation);
}

void show(Instance& instance, bool shown) { instance.flags = shown ? instance.flags & ~InstanceFlag::Hidden : instance.flags | InstanceFlag::Hidden; }

bool isShown() {
    const GameState& game = Game();
    const bool waits = (game.gameMode & GameMode::StartIntro) && !(game.gameMode & GameMode::Hub);
    return (game.stateFlags & StateFlag::HudShown) && !game.demoMode && !waits && !(game.gameMode & GameMode::RaceOver);
}
}  // namespace

void HudIcon_UpdateSize(Thread* thread) {
    const Driver* const racer = Game().drivers[thread->own[0] & 7];
    if (racer) thread->instance->animFrame = racer->rank;
    show(*thread->instance, racer && isShown());
}

// Fruit that comes makes its counter flash. Ten of them pulse as long as the kart holds them.
static i16 fadeOfFruit(HudIcon& icon, i32 fruit) {
    constexpr i32 FlashFrames = 10;
    constexpr i16 Bright = -2048;
    auto& [left, shown] = icon.counter;
    if (left) --left;
    if (u32(fruit) > std::exchange(shown, u32(fruit))) left = u32(Hud_Frames(FlashFrames));
    if (left) return Hud_Blinks(2) ? Bright : i16(0);
    return fruit >= JuicedFruit ? i16((i32(Globals().highlightA >> 8 & 255) - 128) * 16) : i16(0);
}

void HudIcon_UpdateCounter(Thread* thread) {
    const Driver* const racer = Game().drivers[thread->own[0] & 7];
    const bool isFruit = thread->modelIndex == Model::HudFruit;
    spin(thread, isFruit ? CounterSpin : RewardSpin);
    thread->instance->fade = isFruit && racer ? fadeOfFruit(*Thread_Object<HudIcon>(thread), racer->fruitCount) : i16(0);
    show(*thread->instance, isShown() && racer && !(racer->kartFlags & KartFlag::Finished));
}

bool HudIcon_FruitFlashes(const Driver& racer) {
    const Instance* const icon = racer.fruitIcon;
    return icon && icon->thread && Thread_Object<HudIcon>(icon->thread)->counter[0];
}

void HudIcon_UpdateReward(Thread* thread) {
    constexpr i32 ColourFrames = 60;
    const GameState& game = Game();
    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    spin(thread, RewardSpin);
    if (thread->modelIndex == Model::Relic && ApHud_Facts().seedLoaded)
        thread->instance->colour = RelicColours[game.frameCount / (fps60Mode ? 2 * ColourFrames : ColourFrames) % 3];
    Instance_SetFixedLight(thread->instance, icon.angles, icon.light);
    show(*thread->instance, isShown() && game.viewRecords[0].fade >= One);
}

// A letter that was found flies from the track to its place.
static void followLetter(Thread* thread, const Driver& racer) {
    constexpr i32 FlightFrames = 20, Gap = 30, Row = 18;
    const i32 number = thread->modelIndex - Model::LetterV;  // the token has no letter
    if (number < 0 || !(racer.crystals >> number & 1)) return;
    auto& [flown, start] = Thread_Object<HudIcon>(thread)->counter;
    if (!flown) start = u16(racer.cratePopupX) | u32(racer.cratePopupY) << 16;
    if (flown < u32(Hud_Frames(FlightFrames))) ++flown;
    IconRow at = rowOf(Row, Game().playerCount);
    at.x = i16(Hud_Slide(i32(flown), Hud_Frames(FlightFrames), i16(start), at.x + Gap * number));
    at.y = i16(Hud_Slide(i32(flown), Hud_Frames(FlightFrames), i16(start >> 16), at.y));
    place(*thread->instance, Game().viewRecords[racer.driverId & 3], at);
}

void HudIcon_UpdateLetter(Thread* thread) {
    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    if (const Driver* const racer = Game().drivers[thread->own[0] & 7]) followLetter(thread, *racer);
    const i32 scale = thread->instance->scale[0];
    icon.angles.x = i16(scale == 2048 ? 0 : scale < 2048 ? (((scale - 1025) >> 10) + 1) * 512 : ((scale >> 10) - 1) * 512);
    spin(thread, RewardSpin);
    show(*thread->instance, isShown() && scale > 0);
}

// ---- the end of a race: the token's model becomes what was won

static void growPrize(Thread* thread) {
    constexpr i32 Step = 512;
    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    Instance& prize = *thread->instance;
    spin(thread, RewardSpin);
    Instance_SetFixedLight(&prize, icon.angles, icon.light);
    std::fill(std::begin(prize.scale), std::end(prize.scale), i16(std::min(prize.scale[0] + Step, i32(icon.sizeFactor))));
    show(prize, !RaceResult_IsLeft());
}

void HudIcon_ShowPrize(const PrizeLook& prize) {
    constexpr IconRow Place = {256, 70, 512, 0};
    Instance* const instance = Globals().rewardModels[3];
    if (!instance || !instance->thread || !prize.model) return;
    instance->model = prize.model;
    Reward_SetLook(*instance, prize.model->id);
    if (prize.colour) instance->colour = prize.colour;
    place(*instance, Game().viewRecords[0], Place);
    Thread_Object<HudIcon>(instance->thread)->sizeFactor = prize.scale;
    instance->thread->update = growPrize;
}

void HudIcon_HidePrize() {
    Instance* const instance = Globals().rewardModels[3];
    if (!instance || !instance->thread) return;
    instance->model = Game().modelTable[Model::Token];
    std::fill(std::begin(instance->scale), std::end(instance->scale), i16(0));
    instance->thread->update = HudIcon_UpdateLetter;
}
