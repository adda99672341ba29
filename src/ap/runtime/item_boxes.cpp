// The item boxes on the raced track: each holds one check, which is sent when the player breaks the box.
#include "ap/content/box_model.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/author_mode.h"
#include "ap/runtime/box_placements.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/item_box_plan.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/reward_looks.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/crates.h"
#include "game/draw/hud/sanity_numbers.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/hazards/added_objects.h"
#include "game/world/hazards/level_crates.h"
#include "game/world/weapons/weapon_birth.h"

#include <algorithm>
#include <span>

using namespace ids;

namespace {
constexpr const char* BoxName = "apbox";
constexpr i32 Reach = 110;  // distance at which a kart, missile, bomb or thrown shield touches a box

// In boss races and cups, a track has boxes only if it also has a pad of its own. Closed: that pad is locked.
enum class BoxAccess { NoBoxes, Open, Closed };

// One standing box. During a race, its record and its instance go together: whoever erases the
// record must call takeAway first, or the object stays in the world and the replaced crate stays
// hidden.
struct Box {
    PlannedBox plan;
    Instance* instance = nullptr;
    u32 crateFlags = 0;  // visibility flags that the replaced crate gets back when the box is gone
    i32 labelHeight = 0;
    bool wasMet = false;  // true: the player has touched the box while it could not be taken, and this was logged
};

// What a plan was made from. If one part changes, keepStanding takes down the boxes and plans
// anew; levelData tells apart two loads of the same level if the data moved.
struct PlanKey {
    i32 level = -1;
    const void* levelData = nullptr;
    u32 placements = 0;
    u64 room = 0;
    bool operator==(const PlanKey&) const = default;
};

struct {
    std::vector<Box> boxes;
    BoxAccess access = BoxAccess::NoBoxes;
    // Also stays true when the plan gave no boxes, so an empty track is planned and logged once
    // and not on each frame.
    bool isPlanned = false;
    PlanKey key;
    // Last value of progressNow; a change here needs only refresh, not a new plan.
    u64 progress = 0;
} s_boxes;

// Only boss races and cups need a look at the pad: it is the track's own, and it may still be
// locked while the race runs.
BoxAccess padAccess() {
    const GameState& game = Game();
    if (!(game.gameMode & (GameMode::BossRace | GameMode::Cup))) return BoxAccess::Open;
    const PlanPad* const pad = BoxPlan_PadOfTrack(game);
    if (!pad) return BoxAccess::NoBoxes;
    return ApEntry_AccessState(pad->physical) == EntryState::Locked ? BoxAccess::Closed : BoxAccess::Open;
}

void showAccess(Instance& instance) {
    constexpr i16 Faint = 2560;
    const bool isOpen = s_boxes.access == BoxAccess::Open;
    instance.flags = (instance.flags & ~InstanceFlag::BlendMask) | (isOpen ? 0 : SeeThrough);
    instance.fade = isOpen ? i16(0) : Faint;
}

bool putUp(const GameState& game, Box& box) {
    constexpr i32 LabelAbove = 28;
    ModelRecord* const model = ApBox_PrepareModel(game, ApItem_DisplayClass(box.plan.location));
    box.instance = Birth3D(model, BoxName, nullptr);
    if (!box.instance) return false;
    const i32 lift = ApBox_CrateBaseLift(*model);
    const SVec3& at = box.plan.position;
    Matrix_FromAngles(box.instance->matrix, {0, box.plan.angle, 0});
    // The model's origin is `lift` above its lower side, so the box is raised by that much to
    // stand on its place. With y = 100 and lift = 40, the origin is at 140 and the label at 208.
    box.instance->matrix.t = {at.x, at.y + lift, at.z};
    box.labelHeight = at.y + 2 * lift + LabelAbove;
    if (Instance* const crate = box.plan.crate) {
        // Only bits that were set are kept, so takeAway does not show a crate that was hidden
        // before.
        box.crateFlags = crate->flags & InstanceFlag::VisibleMask;
        crate->flags &= ~InstanceFlag::VisibleMask;
    }
    showAccess(*box.instance);
    return true;
}

void takeAway(Box& box) {
    Instance_Release(box.instance);
    if (box.plan.crate) box.plan.crate->flags |= box.crateFlags;
}

void clearBoxes() {
    for (Box& box : s_boxes.boxes) takeAway(box);
    s_boxes.boxes.clear();
    s_boxes.isPlanned = false;
}

const char* raceName(const GameState& game) { return game.gameMode & GameMode::BossRace ? "boss race" : "Gem Cup leg"; }

bool hasBoxes(const GameState& game) {
    return !ApAuthor_IsOn() && Globals().loadStep == LoadStep::None && ContentPlan_IsBound() && Race_AllowsChecks() && !Race_IsOutsideSeed(game) &&
           !(game.gameMode & (GameMode::Hub | GameMode::MenuScene | GameMode::Cutscene)) && u32(game.levelId) <= u32(Level::AfterburnOval);
}

void plan(const GameState& game) {
    // Must come before putUp, which gives each box its look from this value.
    s_boxes.access = padAccess();
    const PlanPad* const pad = BoxPlan_PadOfTrack(game);
    const int track = LevelTable[std::size_t(game.levelId)].apTrack, number = pad ? pad->physical : -1;
    if (s_boxes.access == BoxAccess::NoBoxes)
        return ApLog_Print("[AP BOX] level %d (ap track %d): %s, but this race owns no AP boxes at all -- nothing spawned (pad %d)\n", game.levelId, track,
                           raceName(game), number);
    const std::vector<PlannedBox> planned = BoxPlan_OfRace(game);
    BoxCensus census = {.planned = int(planned.size())};
    for (const PlannedBox& one : planned) {
        census.ofSeed += ApSession_IsSlotLocation(one.location);
        // A location that is not open gets no box, but it is still counted in the census as
        // planned.
        if (!ApSession_IsLocationOpen(one.location)) continue;
        Box& box = s_boxes.boxes.emplace_back(Box{one});
        if (putUp(game, box)) {
            census.onCrates += one.crate != nullptr;
            continue;
        }
        s_boxes.boxes.pop_back();  // the game has no space for more objects
        break;
    }
    census.standing = int(s_boxes.boxes.size());
    BoxPlan_Tell(game, census);
    if (s_boxes.access == BoxAccess::Closed && census.standing)
        ApLog_Print("[AP BOX] level %d (ap track %d): %s, its own race pad %d is not accessible now -- %d box(es) stand TRANSLUCENT, not collectable\n",
                    game.levelId, track, raceName(game), number, census.standing);
}

// Packs two things into one number: doubling leaves the lowest bit for the colour setting.
// Generation 5 gives 10 with colours off and 11 with them on.
u64 progressNow() { return ApEntry_TextGeneration() * 2 + g_settings.itemBoxColours; }

void refresh(const GameState& game) {
    s_boxes.access = padAccess();
    std::erase_if(s_boxes.boxes, [](Box& box) {
        const bool isGone = !ApSession_IsLocationOpen(box.plan.location);
        if (isGone) takeAway(box);
        return isGone;
    });
    for (Box& box : s_boxes.boxes) {
        box.instance->model = ApBox_PrepareModel(game, ApItem_DisplayClass(box.plan.location));
        showAccess(*box.instance);
    }
}

void keepStanding(GameState& game) {
    if (ApAuthor_IsOn() && !s_boxes.boxes.empty()) ApLog_WriteLine("[AP BOX] author mode on: runtime boxes stand down, markers are the set\n");
    if (!hasBoxes(game)) return clearBoxes();
    const PlanKey key = {game.levelId, game.level.get(), BoxPlacements_Get().generation, ContentPlan_GetApplyGeneration()};
    if (!s_boxes.isPlanned || s_boxes.key != key) {
        clearBoxes();
        s_boxes.isPlanned = true;
        s_boxes.key = key;
        s_boxes.progress = progressNow();
        plan(game);
    } else if (const u64 now = progressNow(); s_boxes.progress != now) {
        s_boxes.progress = now;
        refresh(game);
    }
}

// The products are 64 bits wide: a difference of 50000 already squares to 2500000000, which is
// more than an i32 holds.
i64 squared(const LVec3& v) { return i64(v.x) * v.x + i64(v.y) * v.y + i64(v.z) * v.z; }
i64 dot(const LVec3& a, const LVec3& b) { return i64(a.x) * b.x + i64(a.y) * b.y + i64(a.z) * b.z; }
LVec3 way(const LVec3& from, const LVec3& to) { return {to.x - from.x, to.y - from.y, to.z - from.z}; }

// Only the first driver can take boxes, and only while the computer is not driving that kart;
// weapons owned by other karts take nothing.
bool canTake(const GameState& game, const Driver* who) {
    return who && who == game.drivers[0].get() && !(who->kartFlags & KartFlag::ComputerDriven) && Globals().loadStep == LoadStep::None &&
           s_boxes.access == BoxAccess::Open && !s_boxes.boxes.empty();
}

// The burst needs the instance, so it comes before takeAway releases it. The caller erases the
// record.
void collect(Box& box) {
    Crate_Burst(*box.instance, WeaponCrateSplinters);
    const PlannedBox& plan = box.plan;
    ApCheck_ReportLocation(plan.location, "[AP CHECK] item box: level=%d slot=%d (Item Box %d) location %ld\n", Game().levelId, plan.number, plan.number + 1,
                           long(plan.location));
    takeAway(box);
}

// Takes at most `most` boxes, in list order and not by distance, and returns how many. Once the
// number is reached, the others are kept without asking the rule.
template <class Rule> int collectWhere(int most, Rule isReached) {
    int taken = 0;
    std::erase_if(s_boxes.boxes, [&](Box& box) {
        if (taken >= most || !isReached(box.instance->matrix.t)) return false;
        collect(box);
        ++taken;
        return true;
    });
    return taken;
}

void tellClosed(const Driver& kart) {
    // Kart positions have 8 fraction bits, box matrices have none: 25600 becomes 100.
    const LVec3 at = {kart.position.x >> 8, kart.position.y >> 8, kart.position.z >> 8};
    for (Box& box : s_boxes.boxes) {
        // wasMet keeps the log to one line per box, though the kart may stay in reach for several
        // frames. The flag lasts until the boxes are planned anew.
        if (box.wasMet || squared(way(at, box.instance->matrix.t)) > i64(Reach) * Reach) continue;
        box.wasMet = true;
        ApLog_Print("[AP BOX] level %d: drove through translucent Item Box %d -- its track's own race pad is not accessible now, so no check was sent\n",
                    Game().levelId, box.plan.number + 1);
    }
}

// Tests whether a box is within Reach of the straight path between two points. `along` is the
// projection of the box onto the path, times the path's length; the two early returns handle a box
// before the start, a box past the end, and a path of no length.
bool isOnWay(const LVec3& box, const LVec3& from, const LVec3& to) {
    constexpr i64 ReachSquared = i64(Reach) * Reach;
    const LVec3 whole = way(from, to), toBox = way(from, box);
    // From (0, 0, 0) to (400, 0, 0) with a box at (200, 100, 0), length is 160000, along is 80000
    // and toBox squared is 50000. The last line then compares 1600000000 with 1936000000, so the
    // box is hit at a distance of 100.
    const i64 length = squared(whole), along = dot(toBox, whole);
    if (length == 0 || along <= 0) return squared(toBox) <= ReachSquared;
    if (along >= length) return squared(way(to, box)) <= ReachSquared;
    // both sides are multiplied by `length`, which avoids a division
    return squared(toBox) * length - along * along <= ReachSquared * length;
}

void driveThrough(const GameState& game) {
    const Driver* const kart = game.drivers[0];
    if (!kart || (game.gameMode & (GameMode::AnyPause | GameMode::RaceOver))) return;
    // Must precede canTake, which refuses every kart while access is not Open.
    if (s_boxes.access == BoxAccess::Closed) return tellClosed(*kart);
    if (!canTake(game, kart)) return;
    const LVec3 at = {kart->position.x >> 8, kart->position.y >> 8, kart->position.z >> 8};
    collectWhere(1, [&](const LVec3& box) { return squared(way(at, box)) <= i64(Reach) * Reach; });
}

void upkeep(GameState& game) {
    keepStanding(game);
    driveThrough(game);
}

// Drops the records without touching instances or crates, unlike clearBoxes.
void forget(GameState&) {
    s_boxes.boxes.clear();
    s_boxes.isPlanned = false;
}

void prepare(GameState& game) {
    BoxPlan_OnLevelLoaded(game);
    // The first call reads from the disc, which would delay a frame of the race.
    if (ContentPlan_Get().boxes.enabled && !(game.gameMode & GameMode::MenuScene)) ApBox_PrepareModel(game, BoxColour::Plain);
}

// Takes the visibility from the definition of each crate, so a crate that is defined as hidden
// stays hidden.
void showCrates(std::span<const InstanceDef> objects) {
    for (const InstanceDef& object : objects)
        if (object.model && object.model->id == Model::WeaponCrate && object.live) object.live->flags |= object.flags & InstanceFlag::VisibleMask;
}

// In the restored state, crates are hidden where item boxes replaced them.
void showCratesAgain(const GameState& game) {
    if (!game.level || (game.gameMode & (GameMode::Relic | GameMode::TimeTrial))) return;  // these races hide all weapon crates
    const InstanceDef* const own = Level_Part(game.level.get(), game.level->instances, game.level->instanceCount);
    showCrates({own, own ? game.level->instanceCount : 0});
    showCrates(AddedObjects_All());
}

void forgetRestored(GameState& game) {  // the boxes' checks may have been sent after the state was saved
    showCratesAgain(game);
    // Found by name, because the restored state can hold boxes whose records were erased since it
    // was saved.
    Instances_ReleaseNamed(game, BoxName);
    forget(game);
}

void drawNumbers(GameState& game) {
    if (!g_settings.itemBoxNumbers || game.playerCount != 1 || (game.gameMode & GameMode::AnyPause) || Globals().loadStep != LoadStep::None) return;
    for (const Box& box : s_boxes.boxes)
        World_DrawLabel(game.viewRecords[0], {box.plan.position.x, box.labelHeight, box.plan.position.z}, u32(box.plan.number + 1));
}
}  // namespace

extern const ApFeature ApItemBoxes{.frame = upkeep, .levelLoaded = prepare, .raceLeft = forget, .stateRestored = forgetRestored, .draw = drawNumbers};

void ApBox_CollectInRadius(GameState& game, const Instance& centre, const Driver* owner, i32 radius) {
    if (!canTake(game, owner)) return;
    // There is no limit on the number, so one call can take several boxes.
    collectWhere(INT32_MAX, [&](const LVec3& box) { return squared(way(centre.matrix.t, box)) <= i64(radius) * radius; });
}

// Tests the whole path since the previous position, so a fast weapon cannot jump over a box
// between two frames. True means that a box was taken.
bool ApBox_CollectOnSegment(GameState& game, const Instance& moving, const Driver* owner, const LVec3& previous) {
    return canTake(game, owner) && collectWhere(1, [&](const LVec3& box) { return isOnWay(box, previous, moving.matrix.t); }) > 0;
}
