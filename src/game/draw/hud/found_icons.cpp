/*
 * Creates the icons of things won or collected in a race and moves them on the screen. Each is a
 * model on a thread, and the thread's update function does the work: letters fly to a row and
 * leave it in the results, a crystal flies to its counter, and the prize grows on the spot.
 * FoundIcons_Birth has to run first, as it fills Globals().rewardModels. The prize waits there
 * without an update function until RewardIcon_Show gives it one, and RewardIcon_Hide takes it away
 * again.
 */
#include "game/draw/hud/found_icons.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/progress.h"
#include "game/asks/seed_display.h"
#include "game/asks/seed_races.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_icons.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/world/hub/reward_models.h"
#include "game/world/race/race_result.h"
#include "game/world/race/race_rewards.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 Reward = 3;  // index of the prize in GameGlobals::rewardModels

// Places a model on the way from the spot where the crystal was taken to the counter. frame: how many of the flight's `frames` are over.
void fly(Thread* thread, const Driver& racer, i32 frame, i32 frames, IconRow to) {
    to.x = i16(Hud_Slide(frame, frames, racer.cratePopupX, to.x));
    to.y = i16(Hud_Slide(frame, frames, racer.cratePopupY, to.y));
    HudIcon_Place(*thread->instance, racer.driverId, to);
}

// How far a letter has left its place in the results: after a won race all letters rise together, otherwise they fall one after the other.
HudSpot wayOut(i32 number) {
    constexpr i32 Step = 16, StepFrames = 8, LeavesFrom = 230, LeavingFrames = 10, Above = -400, FallsFrom[] = {0, 7, 12}, Fastest = 21, Out = 300;
    const i32 frame = Hud_Block().panelFrames;
    if (RaceResult_IsWon(Game())) {
        const i32 step = Hud_Slide(frame, frames(StepFrames), 0, Step);
        // The letters shift 16 to the right and down in the first 8, hold there, and from 230
        // leave over the top within 10.
        return {i16(step), i16(step + Hud_Slide(frame - frames(LeavesFrom), frames(LeavingFrames), 0, Above))};
    }
    // Each step of 1/30 s falls 2 further than the last until ten steps have covered 10 * 11 =
    // 110; after that each adds 21. Twelve steps give 110 + 42 = 152, and the fall ends at 300.
    const i32 falling = std::max(frame - frames(FallsFrom[number]), 0) / frames(1), faster = std::min(falling, Fastest / 2);
    return {0, i16(std::min(faster * (faster + 1) + (falling - faster) * Fastest, Out))};
}

void followLetter(Thread* thread, const Driver& racer, i32 number) {
    constexpr i32 FlightFrames = 20, Gap = 30, Row = 18;
    auto& [flown, start] = Thread_Object<HudIcon>(thread)->counter;
    // Keeps the start of the flight, x in the low half and y in the high half, so that a later
    // popup doesn't bend it. Without the cast to u16, the sign of a negative x would spill into y.
    if (!flown) start = u16(racer.cratePopupX) | u32(racer.cratePopupY) << 16;
    // Is past 0 after the first frame, so the start is stored once. It stops at the end of the
    // flight, which holds the letter in its place.
    if (flown < u32(frames(FlightFrames))) ++flown;
    IconRow at = HudIcon_Row(Row);
    at.x = i16(Hud_Slide(i32(flown), frames(FlightFrames), i16(start), at.x + Gap * number));
    at.y = i16(Hud_Slide(i32(flown), frames(FlightFrames), i16(start >> 16), at.y));
    if (Game().gameMode & GameMode::RaceOver) {
        const HudSpot way = wayOut(number);
        at.x = i16(at.x + way.x), at.y = i16(at.y + way.y);
    }
    HudIcon_Place(*thread->instance, racer.driverId, at);
}

void updateLetter(Thread* thread) {
    const GameState& game = Game();
    const Driver* const racer = game.drivers[thread->own[0] & 7];
    // Gives 0, 1 or 2, which needs the three letter models numbered in a row. The number picks the
    // bit in crystals, the place in the row and the delay of the fall.
    const i32 number = thread->modelIndex - Model::LetterV;
    const bool isFound = racer && (racer->crystals >> number & 1), isResult = (game.gameMode & GameMode::RaceOver) && !RaceResult_IsLeft();
    HudIcon_Show(*thread->instance, isFound && (isResult || HudIcon_AreShown()));
    // The flight doesn't begin before the letter is found, so its counter is still 0 in the first
    // frame that needs it.
    if (!isFound) return;
    followLetter(thread, *racer, number);
    const i32 scale = thread->instance->scale[0];
    // Derives the tilt from the size in steps of 512: 2048 and 1024 give 0, 1500 and 3000 give
    // 512, and 4096 gives 1536.
    Thread_Object<HudIcon>(thread)->angles.x = i16(scale == 2048 ? 0 : scale < 2048 ? (((scale - 1025) >> 10) + 1) * 512 : ((scale >> 10) - 1) * 512);
    HudIcon_Spin(thread, RewardSpin);
}

void updateCrystal(Thread* thread) {
    constexpr i32 Row = 17;
    const Driver* const racer = Game().drivers[0];
    // The frames left are turned into frames flown below. At 0 the crystal is hidden and already
    // at its goal.
    const i32 left = Hud_Block().crystalFrames, whole = frames(CrystalFlight);
    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    HudIcon_Spin(thread, RewardSpin);
    Instance_SetFixedLight(thread->instance, icon.angles, icon.light);
    HudIcon_Show(*thread->instance, racer && left > 0 && HudIcon_AreShown());
    if (racer) fly(thread, *racer, whole - left, whole, HudIcon_Row(Row));
}

void updateReward(Thread* thread) {
    constexpr i32 Step = 512;
    HudIcon& icon = *Thread_Object<HudIcon>(thread);
    Instance& reward = *thread->instance;
    HudIcon_Spin(thread, RewardSpin);
    Instance_SetFixedLight(&reward, icon.angles, icon.light);
    // All axes take the value of the first, so the prize grows evenly until it reaches sizeFactor.
    std::fill(std::begin(reward.scale), std::end(reward.scale), i16(std::min(reward.scale[0] + perFrame(Step), i32(icon.sizeFactor))));
    HudIcon_Show(reward, !RaceResult_IsLeft());
}

// 0 means no special colour, and RewardIcon_Show then leaves the instance's colour alone. Relics
// are tested from the highest grade down, because a platinum code would also pass the test for
// gold.
u32 colourOf(const GameState& game, i32 model, i32 code) {
    if (model == Model::Token) return Token_ColourOf(game.levelId);
    if (model == Model::Gem) return RewardColours[game.cupId % std::size(RewardColours)];
    return model == Model::Relic ? RelicColours[code >= RewardBit::Platinum0 ? 2 : code >= RewardBit::Gold0 ? 1 : 0] : 0;
}

PrizeLook lookOf(const GameState& game) {
    constexpr i16 Size = 5120;
    const i32 code = RaceReward_Bit(game), model = RaceReward_Model(game);
    if (ApHud_Facts().seedLoaded) return SeedReward_Look(code);
    return {game.modelTable[model], Size, colourOf(game, model, code)};
}
}  // namespace

void FoundIcons_Birth(const GameState& game) {
    const HudIconPlan Letters[] = {{Model::LetterV, callback<updateLetter>, 18, false, "letterv"},
                                   {Model::LetterE, callback<updateLetter>, 18, false, "lettere"},
                                   {Model::LetterK, callback<updateLetter>, 18, false, "letterk"}};
    const HudIconPlan Crystal = {Model::Crystal, callback<updateCrystal>, 17, false, "crystal1"}, Prize = {Model::Token, nullptr, 18, false, "token"},
                      RelicPrize = {Model::Relic, nullptr, 18, false, "relic"};
    constexpr u32 Nowhere = GameMode::Hub | GameMode::MenuScene | GameMode::Cutscene | GameMode::TimeTrial;
    // Slots 0 to 2 hold the letters, or slot 0 the crystal; slot 3 is for the prize.
    Ptr<Instance>(&models)[4] = Globals().rewardModels;
    std::ranges::fill(models, nullptr);  // the models of the last race no longer exist
    if (!(game.gameMode & (GameMode::Adventure | GameMode::Crystal | GameMode::Relic)) || (game.gameMode & Nowhere)) return;
    if (game.gameMode & GameMode::Crystal)
        models[0] = HudIcon_BirthForPlayers(Crystal);
    else if (!(game.gameMode & GameMode::Relic))
        for (i32 i = 0; i < i32(std::size(Letters)); ++i) models[i] = HudIcon_BirthForPlayers(Letters[i]);
    models[Reward] = HudIcon_BirthForPlayers(game.gameMode & GameMode::Relic ? RelicPrize : Prize);
}

void RewardIcon_Show(const GameState& game, i32 x, i32 y) {
    constexpr i16 Depth = 512;
    Instance* const instance = Globals().rewardModels[Reward];
    // Callers repeat this in every frame, so a prize that is already running must be left alone
    // instead of being set up again.
    if (!instance || !instance->thread || instance->thread->update == callback<updateReward>) return;
    const PrizeLook look = lookOf(game);
    // Nothing has been changed yet, so a later call can try again once there is a model.
    if (!look.model) return;
    instance->model = look.model;
    Reward_SetLook(*instance, look.model->id);
    if (look.colour) instance->colour = look.colour;
    HudIcon_Place(*instance, 0, {i16(x), i16(y), Depth, 0});
    Thread_Object<HudIcon>(instance->thread)->sizeFactor = look.scale;
    instance->thread->update = callback<updateReward>;
}

void RewardIcon_Hide() {
    Instance* const instance = Globals().rewardModels[Reward];
    if (!instance || !instance->thread) return;
    // This also lets the next RewardIcon_Show set the prize up afresh, since it tests for the
    // update function.
    instance->thread->update = nullptr;
    HudIcon_Show(*instance, false);
}
