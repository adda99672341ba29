/*
 * Runs the warp pads: it turns them, shows what they ask for or give, and sends the player's kart
 * into a race. WarpPad_Birth reads the destination from the instance's name and creates the
 * rewards. The update then watches the kart; `enter` either opens the menu or starts the warp, and
 * when the warp's ticks have run out HubRace_Start requests the race. The menu's answer comes back
 * through WarpPad_OnRaceChosen, which finds its pad by the stage Asking. Light and text are drawn
 * separately by WarpPads_Draw, and rewards change only when WarpPads_RenewRewards is called.
 */
#include "game/world/hub/warp_pads.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "game/asks/checks.h"
#include "game/asks/hub_doors.h"
#include "game/asks/menus.h"
#include "game/asks/seed_races.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/transform.h"
#include "game/engine/view/view_point.h"
#include "game/engine/view/world_entries.h"
#include "game/world/effect_objects.h"
#include "game/world/hub/hub_races.h"
#include "game/world/hub/reward_models.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/kart/kart_spawn.h"
#include "game/world/kart/kart_states.h"
#include "game/world/light_band.h"
#include "game/world/race/race_rewards.h"
#include "game/world/race/track_names.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

using namespace ids;

namespace {
constexpr char NameStart[] = "warppad#";
// sizeof also counts the final zero, so this is 8, the place of the first digit.
constexpr std::size_t NameLength = sizeof NameStart - 1;
constexpr i32 WarpTicks = 1300;  // time in which the kart vanishes

enum class Stage : u8 {
    Away,     // the pad waits for the player's kart
    Asking,   // the menu of the races is open
    Warping,  // the kart is vanishing
    Leaving   // no race has begun, and the kart hasn't left yet
};

struct WarpPad {
    WarpPadNumber number;  // stays 0, since `writeSign` shows the number as text
    i16 destination;
    HubRace race;  // the race that begins when the kart has vanished
    Stage stage;
    // `angle` stays within 0 to 4095; `ticksLeft` counts down only during Warping.
    i16 angle, ticksLeft;
    Ptr<Instance> wanted;     // what the player lacks, or the prize of a crystal challenge or gem cup
    Ptr<Instance> prizes[3];  // prizes of the races in `PrizeRaces`, on a ring above the pad; null: not shown
};
static_assert(sizeof(WarpPad) == 28);

// These two lists and Scales in birthRewards share one index, which is also the place on the ring,
// so their orders must match.
constexpr i32 PrizeModels[] = {Model::Trophy, Model::Relic, Model::Token};
constexpr HubRace PrizeRaces[] = {HubRace::Trophy, HubRace::Relic, HubRace::Token};

i32 destinationOf(const char (&name)[16]) {
    // A name may fill all 16 bytes without a final zero; the extra byte ends the text for atoi.
    // "warppad#12" gives 12, and a name without digits gives 0.
    char text[sizeof name + 1] = {};
    std::memcpy(text, name, sizeof name);
    return std::atoi(text + NameLength);
}

Instance* birthReward(ModelRecord* model, const char* name, i32 scale) {
    // Born without a thread, so the pad has to release the reward itself, in releaseRewards.
    Instance* const reward = model ? Birth3D(model, name, nullptr) : nullptr;
    if (!reward) return nullptr;
    Reward_SetLook(*reward, model->id);
    std::fill(std::begin(reward->scale), std::end(reward->scale), i16(scale));
    return reward;
}

ModelRecord* modelOf(i32 model) { return model == Model::None ? nullptr : Game().modelTable[model].get(); }

Instance* birthPrize(const WarpPad& pad, HubRace race, i32 model, const char* name, i32 scale) {
    const PrizeLook look = SeedPad_Prize(pad.destination, race);
    if (!look.model) {
        Instance* const prize = birthReward(modelOf(model), name, scale);
        // The colours of a track's own token and relic are only for pads without a seed; other
        // prizes keep the colour from birthReward.
        if (!prize || SeedPad_Find(pad.destination)) return prize;
        if (model == Model::Token) prize->colour = Token_ColourOf(pad.destination);
        if (model == Model::Relic) prize->colour = RelicColours[RaceReward_NextRelic([&pad](i32 tier) { return RewardBit::relic(tier, pad.destination); })];
        return prize;
    }
    Instance* const prize = birthReward(look.model, name, 2 * look.scale);
    // A colour of 0 keeps the look that birthReward has set.
    if (prize && look.colour) prize->colour = look.colour;
    return prize;
}

void birthRewards(WarpPad& pad) {
    constexpr i32 Large = 10240, Scales[] = {Large, 6144, 8192};
    const HubNeed need = HubRace_Need(pad.destination);
    // A closed pad shows only the kind of reward that is missing, and none of its prizes.
    if (need.missing()) {
        pad.wanted = birthReward(modelOf(need.model), "reqObj", Large);
        const i32 cup = pad.destination - PadNumber::GemCup0;
        // The cast also rules out negative differences, so only the gem cups get a colour here.
        // GemCup0 + 2 gives the third colour, blue.
        if (pad.wanted && need.model == Model::Token && u32(cup) < std::size(RewardColours) && !SeedPad_Find(pad.destination))
            pad.wanted->colour = RewardColours[cup];
        return;
    }
    const HubChoices choices = HubRace_Choices(pad.destination);
    const HubRace first = choices.races[0];
    if (first == HubRace::None) return;
    if (first == HubRace::Crystal || first == HubRace::GemCup) {
        const i32 model = first == HubRace::Crystal ? Model::Crystal : Model::Gem;
        if (!HubRace_IsWon(pad.destination, first)) pad.wanted = birthPrize(pad, first, model, "prize2", Large);
        return;
    }
    // Goes by what is still to win, not by the races on offer: without a seed, a track with no
    // trophy yet already shows its token and relic. For a relic-only level HubRace_IsWon leaves
    // just the relic, at place 1 of the ring.
    for (std::size_t i = 0; i < std::size(PrizeModels); ++i)
        if (!HubRace_IsWon(pad.destination, PrizeRaces[i])) pad.prizes[i] = birthPrize(pad, PrizeRaces[i], PrizeModels[i], "prize1", Scales[i]);
}

void releaseRewards(Thread* thread) {
    WarpPad& pad = *Thread_Object<WarpPad>(thread);
    Instance_Release(pad.wanted);
    for (const Ptr<Instance> prize : pad.prizes) Instance_Release(prize);
    // birthRewards fills only some of these, so an old pointer left here would be used by `turn`
    // and released a second time.
    pad.wanted = nullptr;
    std::fill(std::begin(pad.prizes), std::end(pad.prizes), nullptr);
}

void colourByState(Instance& instance, const WarpPad& pad) {
    constexpr u32 Closed = 0x0C038380, Open = 0x020FF200, Done = 0x0A0A0A00;
    constexpr i16 Strength = 2048;
    // Worked out again in each update, so the colour follows a new trophy at once, while the
    // rewards wait for WarpPads_RenewRewards.
    instance.colour = HubRace_Need(pad.destination).missing() ? Closed : HubRace_IsAllWon(pad.destination) ? Done : Open;
    instance.fade = Strength;
}

void shine(const Instance& instance, const WarpPad& pad) {
    constexpr u32 Closed = 0x3838C0, Open = 0x20C020, Done = 0x606060, Dark = 0;
    constexpr i32 FullTurn = 4096, Sides = 12, Arcs = 3, Farthest = 8000;
    const LVec3& at = instance.matrix.t;
    const SVec3& eye = Game().viewRecords[0].position;
    // Takes the larger of the two distances, so the limit is a square around the camera, and
    // height doesn't count.
    if (std::max(std::abs(at.x - eye.x), std::abs(at.z - eye.z)) > Farthest) return;
    const u32 colour = HubRace_Need(pad.destination).missing() ? Closed : HubRace_IsAllWon(pad.destination) ? Done : Open;
    // Halves the three colour bytes in one step; the mask removes the bit that a byte would pass
    // to the one below it. 0x20C020 becomes 0x106010.
    LightBand_DrawInAllViews({at, 170, 900, 0, FullTurn / Sides, Sides, colour / 2 & 0x7F7F7F, Dark});
    for (i32 arc = 0; arc < Arcs; ++arc) {
        const i32 from = arc * FullTurn / Arcs;
        // The two rings turn against each other. The factor 4 is whole, so when pad.angle wraps
        // from 4096 to 0 the rings have made full turns and don't jump.
        LightBand_DrawInAllViews({{at.x, at.y + 20, at.z}, 230, 36, from + 4 * pad.angle, FullTurn / 24, 5, colour, Dark});
        LightBand_DrawInAllViews({{at.x, at.y + 70, at.z}, 200, 24, from - 4 * pad.angle, FullTurn / 24, 5, colour, Dark});
    }
}

void turn(Thread& thread, WarpPad& pad) {
    constexpr i32 Speed = 32, FullTurn = 4096, WantedHeight = 320;
    Instance& instance = *thread.instance;
    // Read before the matrix is rebuilt and put back afterwards; the rewards use it as their
    // centre as well.
    const LVec3 place = instance.matrix.t;
    pad.angle = i16((pad.angle + perFrame(Speed)) % FullTurn);
    const SVec3 angles = {0, pad.angle, 0};
    Matrix_FromAngles(instance.matrix, angles);
    instance.matrix.t = place;
    // A prize bobs twice per turn of the pad; the whole factor again prevents a jump when the
    // angle wraps.
    for (i32 i = 0; i < i32(std::size(pad.prizes)); ++i)
        if (pad.prizes[i]) Reward_PlaceOnOrbit(pad.prizes[i], angles, pad.angle, 2 * pad.angle, i, place);
    if (!pad.wanted) return;
    // Called for the rotation and the light; the next line replaces the place on the ring with one
    // above the middle of the pad.
    Reward_PlaceOnOrbit(pad.wanted, angles, 0, pad.angle, 0, place);
    pad.wanted->matrix.t = {place.x, place.y + WantedHeight, place.z};
}

// The text is part of the world, so objects in front of the text hide it.
void writeSign(const Instance& instance, const WarpPad& pad) {
    constexpr i32 Farthest = 5000, NameFarthest = 2500, Height = 520, BeforeBeam = 256, SlotDepth = 64, LineHeight = 10, BelowCounters = 54;
    if (Globals().activeMenu) return;
    const LVec3& at = instance.matrix.t;
    const CameraView& view = Game().viewRecords[0];
    const ViewPoint seen = View_LoadAndProject(view, {at.x, at.y + Height, at.z});
    if (!seen.valid || seen.depth > Farthest) return;
    const i32 x = seen.x(), y = std::max<i32>(seen.y(), BelowCounters);
    // The text is sorted 256 units nearer than its own point, in front of the beam. A depth of
    // 2304 gives (2304 - 256) / 64 = entry 32.
    u32* const entry = View_WorldEntry(view, (seen.depth - BeforeBeam) / SlotDepth);
    const auto write = [&](const char* text, i32 line, u32 colour) {
        Font_DrawString(text, x, line, Font::Small, TextColour::AlignCentre | colour, entry);
        // a shadow, so that the text can be read in front of the beam
        Font_DrawString(text, x + 1, line + 1, Font::Small, TextColour::AlignCentre | TextColour::Black, entry);
    };
    const SeedPad* const sign = SeedPad_Find(pad.destination);  // null: no seed has changed this pad
    const bool wants = sign && !sign->wants.empty();
    // The name alone shows only from nearby; together with the seed's `wants` it shows up to
    // Farthest.
    if (wants || seen.depth <= NameFarthest) write(sign ? sign->name.c_str() : TrackNames_Title(pad.destination), y - LineHeight, TextColour::Orange);
    if (wants) return write(sign->wants.c_str(), y, TextColour::Red);
    const i32 missing = HubRace_Need(pad.destination).missing();
    if (sign || !missing) return;
    char text[12];
    std::snprintf(text, sizeof text, "%d", missing);
    Font_DrawString(text, x, y, Font::Big, TextColour::AlignCentre | TextColour::Red, entry);
}

bool isWithin(i64 reach, const Instance& instance, const Driver& driver) {
    const LVec3& at = instance.matrix.t;
    const i64 x = (driver.position.x >> 8) - at.x, y = (driver.position.y >> 8) - at.y, z = (driver.position.z >> 8) - at.z;
    return x * x + y * y + z * z <= reach * reach;
}

i32 depthOf(const LVec3& place) {
    const CameraView& view = Game().viewRecords[0];
    const auto& m = view.matrix.m[2];
    // The third row of the view matrix points along the view, with 4096 as 1, so this is the depth
    // and not the full distance.
    return (m[0] * (place.x - view.position.x) + m[1] * (place.y - view.position.y) + m[2] * (place.z - view.position.z)) / 4096;
}

// A pad is sorted by its middle, and would cover a kart that stands on its far half or right in front of the camera.
void goBehindKart(Instance& pad) {
    constexpr i64 Reach = 500;
    const auto entryOf = [](const Instance& instance) { return (depthOf(instance.matrix.t) >> 6) + instance.otBiasNear; };
    const Driver* const driver = Game().drivers[0];
    // Starts from the definition each time; otherwise the correction below would add up from
    // update to update.
    pad.otBiasNear = i8(pad.definition->depth - 2);
    if (!driver || !driver->kartInstance || !isWithin(Reach, pad, *driver)) return;
    // The pad must lie at least one entry behind both the kart and the nearest world entry. With
    // the kart at 20 and the pad at 17, `missing` is 20 + 1 - 17 = 4, and the pad moves to 21.
    const i32 missing = std::max(entryOf(*driver->kartInstance), NearestWorldEntry) + 1 - entryOf(pad);
    if (missing > 0) pad.otBiasNear = i8(pad.otBiasNear + missing);
}

bool isAwake(const GameState& game) {
    const GameGlobals& g = Globals();
    return !g.activeMenu && g.loadStep == LoadStep::None && !(game.gameMode & (GameMode::AnyPause | GameMode::Freeze)) &&
           !(game.gameMode2 & GameMode2::FreezePodium);
}

bool mayEnter(const GameState& game, const Driver& driver) {
    return isAwake(game) && (driver.kartState == KartState::Driving || driver.kartState == KartState::Drifting);
}

WarpPad* askingPad() {
    for (Thread* thread = Game().threadBuckets[Bucket::WarpPad].first; thread; thread = thread->sibling)
        if (WarpPad* const pad = Thread_Object<WarpPad>(thread); pad->stage == Stage::Asking) return pad;
    return nullptr;
}

void warp(WarpPad& pad, HubRace race) {
    pad.race = race;
    pad.stage = Stage::Warping;
    pad.ticksLeft = WarpTicks;
    Game().drivers[0]->steps[DriverSlot::EnterState] = callback<Kart_EnterWarpPadState>;
}

void letGo(WarpPad& pad) {
    // Not Away: the kart still stands on the pad, which would take it in again as soon as it
    // drives.
    pad.stage = Stage::Leaving;
    Game().drivers[0]->steps[DriverSlot::EnterState] = callback<Driver_EnterDrivingState>;
}

void askForRace(WarpPad& pad) {
    pad.stage = Stage::Asking;
    Game().drivers[0]->steps[DriverSlot::EnterState] = callback<Driver_EnterHeldState>;
    HubRaceMenu_Open(pad.destination);
}

// The race that begins without a menu; None: a menu asks.
HubRace plainRace(i32 destination, const HubChoices& choices) {
    if (!choices.isChoice()) return choices.races[0];
    const SeedPad* const pad = SeedPad_Find(destination);
    // Without a seed, a race gives something until it is won. If the token is won but the relic
    // isn't, exactly one race is left and it begins at once; with two left, or with none, the menu
    // asks.
    const auto gives = [&](HubRace race) { return pad ? pad->gives[std::size_t(race)] : !HubRace_IsWon(destination, race); };
    const bool isPlain = !SeedPad_AsksAlways() && std::count_if(choices.races.begin(), choices.races.end(), gives) == 1;
    return isPlain ? *std::find_if(choices.races.begin(), choices.races.end(), gives) : HubRace::None;
}

void enter(WarpPad& pad, const HubChoices& choices) {
    if (choices.races[0] == HubRace::None) return;
    const HubRace race = plainRace(pad.destination, choices);
    SeedPad_OnEntered(pad.destination, race);
    race == HubRace::None ? askForRace(pad) : warp(pad, race);
}

// The player has chosen this pad in the tracker. wanted: the chosen race; None: the same happens as when a kart drives onto the pad.
void fetchKart(WarpPad& pad, HubRace wanted) {
    Driver& driver = *Game().drivers[0];
    // Leaves without an answer, so a later update can take up the call while it is still ready.
    if (!isAwake(Game()) || !Kart_IsFree(driver)) return;
    const HubChoices choices = HubRace_Choices(pad.destination);
    const bool isShut = HubRace_Need(pad.destination).missing() || choices.races[0] == HubRace::None;
    const bool isOffered = wanted == HubRace::None || std::find(choices.races.begin(), choices.races.end(), wanted) != choices.races.end();
    // The kart is moved only if a race can follow, so a refused call leaves it where it is.
    if (!isShut && isOffered) Kart_PlaceAtSpawn(driver, SpawnFlag::LevelStart, 0);
    if (!ApTracker_AnswerCall(isShut ? CallAnswer::PadShut : isOffered ? CallAnswer::Taken : CallAnswer::RaceNotOffered)) return;
    wanted == HubRace::None ? enter(pad, choices) : warp(pad, wanted);
}

void watchKart(const Instance& instance, WarpPad& pad) {
    const GameState& game = Game();
    const Driver* const driver = game.drivers[0];
    if (!driver) return;
    // Comes before the distance checks, since a called pad may be far from the kart, and returns
    // so that the pad isn't entered twice in one update.
    if (const HubCall call = ApTracker_Call(); call.isReady && call.pad == pad.destination) return fetchKart(pad, call.race);
    constexpr i64 Reach = 300, Approach = 1200;
    const bool near = isWithin(Reach, instance, *driver);
    if (isWithin(Approach, instance, *driver)) SeedPad_OnApproach(pad.destination);
    // The kart has to go beyond Reach first; in this same update the pad can't take it in again,
    // because `near` is false.
    if (pad.stage == Stage::Leaving && !near) pad.stage = Stage::Away;
    if (pad.stage != Stage::Away || !near || !mayEnter(game, *driver) || HubRace_Need(pad.destination).missing()) return;
    enter(pad, HubRace_Choices(pad.destination));
}

void update(Thread* thread) {
    WarpPad& pad = *Thread_Object<WarpPad>(thread);
    turn(*thread, pad);
    colourByState(*thread->instance, pad);
    goBehindKart(*thread->instance);
    if (pad.stage != Stage::Warping) return watchKart(*thread->instance, pad);
    // After HubRace_Start has succeeded, the stage stays Warping with no ticks left, so the level
    // isn't requested again while it loads.
    if (pad.ticksLeft <= 0) return;
    pad.ticksLeft = i16(pad.ticksLeft - Game().frameTicks);
    // With 32 frameTicks per update, for example, the 1300 ticks last 41 updates. If the race
    // can't begin, the player gets the kart back.
    if (pad.ticksLeft <= 0 && !HubRace_Start(pad.destination, pad.race)) letGo(pad);
}
}  // namespace

i32 WarpPad_AskingDestination() {
    const WarpPad* const pad = askingPad();
    return pad ? pad->destination : -1;
}

void WarpPad_OnRaceChosen(HubRace race) {
    // None means that no race was chosen. If no pad is asking, nothing happens.
    if (WarpPad* const pad = askingPad()) race == HubRace::None ? letGo(*pad) : warp(*pad, race);
}

bool WarpPad_IsName(const char (&name)[16]) { return std::memcmp(name, NameStart, NameLength) == 0; }

i32 WarpPad_Destination(const char (&name)[16]) { return destinationOf(name); }

void WarpPad_Birth(Instance* instance) {
    constexpr u32 Flags = u32(sizeof(WarpPad)) << ThreadFlag::ObjectSizeShift | ThreadFlag::SmallStack | Bucket::WarpPad;
    // An instance that already has a thread is left alone, so a pad isn't set up twice.
    if (instance->thread) return;
    Thread* const thread = Thread_Birth(Flags, callback<update>, "warppad", nullptr);
    if (!thread) return;
    WarpPad& pad = *Thread_Object<WarpPad>(thread);
    // Zeros make the stage Away and the reward pointers null, on which birthRewards relies, since
    // it sets only those that it shows.
    std::memset(static_cast<void*>(&pad), 0, sizeof pad);
    pad.destination = i16(destinationOf(instance->name));
    thread->instance = instance;
    thread->destroy = callback<releaseRewards>;
    instance->thread = thread;
    birthRewards(pad);
    // Puts the new rewards in their places right away, without waiting for the first update.
    turn(*thread, pad);
}

void WarpPads_Draw() {
    for (Thread* thread = Game().threadBuckets[Bucket::WarpPad].first; thread; thread = thread->sibling) {
        shine(*thread->instance, *Thread_Object<WarpPad>(thread));
        writeSign(*thread->instance, *Thread_Object<WarpPad>(thread));
    }
}

void WarpPads_RenewRewards() {
    for (Thread* thread = Game().threadBuckets[Bucket::WarpPad].first; thread; thread = thread->sibling) {
        // The order counts: the old rewards must go before birthRewards overwrites their pointers,
        // and `turn` can only place rewards that exist.
        releaseRewards(thread);
        birthRewards(*Thread_Object<WarpPad>(thread));
        turn(*thread, *Thread_Object<WarpPad>(thread));
    }
}

bool WarpPad_SpawnPoint(const LevelHeader& level, i32 destination, PadPlace& out) {
    constexpr i32 Before = 1024, One = 4096;
    const InstanceDef* const all = Level_Part(&level, level.instances, level.instanceCount);
    // A null `all` ends the loop at once. If two pads have the same number, the first one is
    // taken.
    for (u32 i = 0; all && i < level.instanceCount; ++i) {
        if (!WarpPad_IsName(all[i].name) || destinationOf(all[i].name) != destination) continue;
        const auto [sine, cosine] = Math_SinCos(all[i].angles.y);
        const SVec3& at = all[i].position;
        // The place lies 1024 units from the pad: with sine 0 and cosine 4096, x grows by 1024 and
        // z stays. `out` is written only when a pad is found.
        out = {{i16(at.x + cosine * Before / One), at.y, i16(at.z - sine * Before / One)}, all[i].angles.y};
        return true;
    }
    return false;
}
