// Crates and fruit that are checks.
#include "ap/contract/content_plan.h"
#include "ap/contract/plan_lookups.h"
#include "ap/contract/seed.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_entry.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/asks/crates.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/world/hazards/added_objects.h"

#include <algorithm>
#include <span>

using namespace ids;

namespace {
constexpr std::size_t MostEntries = 512;
constexpr i32 InLogic = 5120, OutOfLogic = -57344;  // tints for open checks, as in ModelDrawContext::tintMode

constexpr i32 Families[] = {Model::WeaponCrate, Model::FruitCrate, Model::QuennaFruit};  // in the order of PickupFamily

// `entries` and `marks` run in parallel, so both must be filled and sorted together. `room` and
// `progress` are the generations for which they were made.
struct {
    std::vector<SanityEntry> entries;  // sorted by the address in `object`
    std::vector<i32> marks;            // tint of the object, by index in `entries`; 0: already checked
    bool isBuilt = false;
    u64 room = 0, progress = 0;
} s_sanity;

const PlanPickups* pickupsOfRace(const GameState& game) {
    // GameMode bits with which crates and fruit are no checks
    constexpr u32 Others = 0x0C522020;
    if (!(game.gameMode & GameMode::Adventure) || (game.gameMode & Others) || game.playerCount != 1 || !ContentPlan_IsBound()) return nullptr;
    // The leg is asked for first, because in a cup the track comes from the current leg and not
    // from the pad.
    if (const PlanCupLeg* const leg = RaceEntry_Leg()) return ContentPlan_FindTrackByKey(leg->trackId);
    if (game.gameMode & GameMode::BossRace) return ContentPlan_FindTrackByIndex(game.bossId);
    const PlanPad* const pad = RaceEntry_Pad();
    return pad ? ContentPlan_FindTrackByKey(pad->ownerId) : nullptr;
}

// Numbers the pickups of a race by family, from 1 in the order of counting, and pairs those
// numbers with the plan's locations. `agrees` must be asked before `take`, because a wrong count
// means that the numbers may belong to other objects.
class Census {
public:
    explicit Census(const PlanPickups& pickups) : m_pickups(pickups) {}

    void count(std::span<const InstanceDef> objects) {
        for (const InstanceDef& object : objects) {
            const auto* const family = object.model ? std::ranges::find(Families, object.model->id) : std::end(Families);
            if (family != std::end(Families)) add(std::size_t(family - Families), object.live);
        }
    }
    bool agrees() const {
        const auto& [counts, filled, locations] = m_pickups;
        // Each family may have the plan's count, or that count plus `filled`: with 38 and 2, both
        // 38 and 40 pass, but 39 doesn't.
        for (std::size_t family = 0; family < m_counts.size(); ++family)
            if (m_counts[family] != counts[family] && m_counts[family] != counts[family] + filled[family]) return false;
        return true;
    }
    std::vector<SanityEntry> take() { return std::move(m_entries); }

private:
    void add(std::size_t family, const ConsolePtr<Instance>& live) {
        // Counted before the early return, so an object without a location or a live instance
        // still uses up its number and the later ones keep theirs.
        const i32 number = ++m_counts[family];
        const auto& locations = m_pickups.locations[family];
        const auto location = locations.find(number);
        if (location == locations.end() || !live || m_entries.size() == MostEntries) return;
        m_entries.push_back({live.get(), i32(location->second), u8(family), u8(number), 0});
    }
    const PlanPickups& m_pickups;
    std::array<i32, 3> m_counts{};
    std::vector<SanityEntry> m_entries;
};

void build(const GameState& game) {
    s_sanity = {};
    // Set before the early returns, so that a race without entries isn't built again in each
    // frame. A new plan generation starts another attempt.
    s_sanity.isBuilt = true;
    s_sanity.room = ContentPlan_GetApplyGeneration();
    const PlanPickups* const pickups = pickupsOfRace(game);
    const LevelHeader* const level = game.level;
    const InstanceDef* const own = level ? Level_Part(level, level->instances, level->instanceCount) : nullptr;
    if (!pickups || !own) return;
    Census census(*pickups);
    // The level's own objects come before the added ones; the other order would change the numbers
    // and so the locations.
    census.count({own, level->instanceCount});
    census.count(AddedObjects_All());
    if (!census.agrees()) return ApLog_WriteLine("[AP SANITY] pickup counts differ from the room; sanity disabled on this track\n");
    s_sanity.entries = census.take();
    // `find` uses a binary search by address and relies on this order.
    std::ranges::sort(s_sanity.entries, {}, [](const SanityEntry& entry) { return entry.object.get(); });
    s_sanity.marks.assign(s_sanity.entries.size(), 0);
}

void refreshMarks() {
    for (std::size_t i = 0; i < s_sanity.entries.size(); ++i) {
        SanityEntry& entry = s_sanity.entries[i];
        entry.unchecked = !ApSession_IsLocationChecked(entry.location);
        // The tint depends on logic as well as on the check itself, so a received item can change
        // it while the object stays unchecked.
        const bool isOut = ApLogic_LocationStatus(entry.location) == LogicStatus::OutOfLogic;
        s_sanity.marks[i] = !entry.unchecked ? 0 : isOut ? OutOfLogic : InLogic;
    }
}

void upkeep(GameState& game) {
    // During a load the level's objects may be incomplete, so building waits until it is over.
    if (Globals().loadStep != LoadStep::None) return;
    const bool isNew = !s_sanity.isBuilt || s_sanity.room != ContentPlan_GetApplyGeneration();
    if (isNew) build(game);
    if (s_sanity.entries.empty()) return;
    // Marks are computed again just after a build or when progress has changed, which spares the
    // logic queries in other frames.
    if (const u64 now = ApEntry_ProgressGeneration(); isNew || s_sanity.progress != now) {
        s_sanity.progress = now;
        refreshMarks();
    }
}

// The entries hold addresses of live objects, which must not outlast the race or a restored state;
// the next frame outside a load builds them again.
void forget(GameState&) { s_sanity = {}; }

const SanityEntry* find(const Instance* object) {
    const auto entry = std::ranges::lower_bound(s_sanity.entries, object, {}, [](const SanityEntry& e) -> const Instance* { return e.object; });
    // lower_bound gives the first address that isn't below the wanted one, so equality must still
    // be tested.
    return entry != s_sanity.entries.end() && entry->object.get() == object ? &*entry : nullptr;
}
}  // namespace

extern const ApFeature ApCrateSanity{.frame = upkeep, .raceLeft = forget, .stateRestored = forget};

std::span<const SanityEntry> ApSanity_CurrentEntries() { return s_sanity.entries; }

i32 ApSanity_MarkFor(const Instance* crate) {
    if (s_sanity.entries.empty()) return 0;
    const SanityEntry* const entry = find(crate);
    // The entry's distance from the start of the array is also the index of its mark. An object
    // that is no check gets 0, like one already checked.
    return entry ? s_sanity.marks[std::size_t(entry - s_sanity.entries.data())] : 0;
}

void ApSanity_OnCrateBroken(const Instance* crate, const Driver* driver) {
    // Driver 0 is the player. Crates broken by others, or by no driver, earn nothing.
    const bool isPlayers = driver && !driver->driverId && !(driver->kartFlags & KartFlag::ComputerDriven);  // after the finish the computer drives
    const SanityEntry* const entry = isPlayers ? find(crate) : nullptr;
    // `unchecked` is as old as the last refresh of the marks; a repeated report before the next
    // one is turned down by the sender.
    if (entry && entry->unchecked) ApCheck_ReportLocation(entry->location, "[AP CHECK] sanity location=%ld\n", long(entry->location));
}
