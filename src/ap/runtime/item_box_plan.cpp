/*
 * Decides which boxes belong on the raced track and at what position and angle, without putting
 * anything into the world. BoxPlan_OfRace finds the pad of the race and takes the first source
 * that fits: fixed spots stored in the pad, the weapon crates of a custom track, or the table of
 * box places for a level. For crates, seats are collected from the level, the track's main file or
 * the filled crates, and Seats checks them against the pad before it spreads the boxes over them.
 * If crates and pad disagree, the list is empty rather than partial.
 */
#include "ap/runtime/item_box_plan.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/location_catalogue.h"
#include "ap/contract/seed.h"
#include "ap/runtime/box_placements.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/seed_track.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_state.h"
#include "game/world/hazards/added_objects.h"
#include "tracks/runtime/active_track.h"

#include <algorithm>
#include <span>
#include <string>
#include <utility>

using namespace ids;

namespace {
struct Seat {
    SVec3 position;
    i16 angle;
    Instance* crate = nullptr;
};

std::vector<Seat> seatsAmong(std::span<const InstanceDef> objects) {
    std::vector<Seat> seats;
    for (const InstanceDef& object : objects)
        if (object.model && object.model->id == Model::WeaponCrate) seats.push_back({object.position, object.angles.y, object.live});
    return seats;
}

std::vector<Seat> seatsOfLevel(const GameState& game) {
    const InstanceDef* const all = game.level ? Level_Part(game.level.get(), game.level->instances, game.level->instanceCount) : nullptr;
    return seatsAmong({all, all ? game.level->instanceCount : 0});
}

// Weapon crates in the track's main level file. Keeps the last result, because reading takes a while.
const std::vector<WeaponCratePlace>& cratesOfMainPair(const PlanPackage& track) {
    static std::string s_track;
    static std::vector<WeaponCratePlace> s_crates;
    // The hash is stored before the read, so a repeat call returns at once, even when the track
    // turned out to have no crates. A failed read clears it below, which makes the next call try
    // again.
    if (std::exchange(s_track, track.files.levSha256) == track.files.levSha256) return s_crates;
    auto crates = SeedTrack_ListWeaponCrates(track);
    if (!crates) {
        ApLog_WriteLine("[AP BOX] WARNING: the main pair's weapon crates cannot be read for this Relic Race -- no Item Box seats\n");
        s_track.clear();
    }
    return s_crates = std::move(crates).value_or(std::vector<WeaponCratePlace>());
}

// A Relic Race has boxes at the same places as the track's other races, although its level may lack the crates.
const PlanPackage* trackOfRelicRace(const GameState& game, const PlanPad* pad) {
    return pad && (game.gameMode & GameMode::Relic) ? ContentPlan_GetEntryRecord(pad->packageIndex) : nullptr;
}

std::vector<Seat> seatsOfTrack(const GameState& game, const PlanPackage* ofRelicRace) {
    if (!ofRelicRace || !ofRelicRace->hasRelicFiles) return seatsOfLevel(game);
    std::vector<Seat> seats;
    for (const WeaponCratePlace& crate : cratesOfMainPair(*ofRelicRace)) seats.push_back({{crate.x, crate.y, crate.z}, i16(crate.angle)});
    if (!seats.empty()) ApLog_Print("[AP BOX] Relic Race on a merged package: seating on the main pair's %ld weapon crate(s)\n", long(seats.size()));
    return seats;
}

std::vector<Seat> seatsOfFill(const PlanPackage* ofRelicRace) {
    if (!ofRelicRace) return seatsAmong(AddedObjects_All());
    std::vector<Seat> seats;
    for (const FillPlace& crate : ofRelicRace->fill.weaponCrates) seats.push_back({{crate.x, crate.y, crate.z}, crate.rotY});
    return seats;
}

// The track's own crates win, and filled ones are used only when there are none. The two are not
// mixed, since the ordinals and crateTotal in the pad refer to a single list.
std::vector<Seat> seatsOfRace(const GameState& game, const PlanPad& pad) {
    const PlanPackage* const ofRelicRace = trackOfRelicRace(game, &pad);
    if (std::vector<Seat> own = seatsOfTrack(game, ofRelicRace); !own.empty()) return own;
    std::vector<Seat> filled = seatsOfFill(ofRelicRace);
    if (!filled.empty()) ApLog_Print("[AP BOX] seating on the %d filled weapon crate(s) of this track\n", int(filled.size()));
    return filled;
}

class Seats {
public:
    Seats(const PlanPad& pad, std::vector<Seat> crates) : m_pad(pad), m_crates(std::move(crates)) {
        // A crateLimit of 0 means no limit, so all crateTotal crates count. Excluded ordinals past
        // the limit are dropped, because they take nothing from the usable crates: limit 11 with
        // exclusions 3 and 14 leaves 10 usable.
        const i32 limit = pad.crateLimit ? pad.crateLimit : pad.crateTotal;
        for (i32 i = 0; i < pad.excludedCount; ++i)
            if (pad.excludedOrdinals[std::size_t(i)] <= limit) m_excluded.push_back(pad.excludedOrdinals[std::size_t(i)]);
        m_usable = limit - i32(m_excluded.size());
    }

    // Must return true before seatOf is called: it makes sure that boxCount, which seatOf divides
    // by, is not 0, and that there are no more boxes than usable crates, which keeps two boxes off
    // the same crate.
    bool agree() const {
        constexpr i32 MostSeats = 15;
        if (!hasExcluded()) {
            ApLog_WriteLine("[AP BOX] WARNING: excluded crate position disagrees with seed; no Item Box stands\n");
            return false;
        }
        if (i32(m_crates.size()) == m_pad.crateTotal && m_pad.boxCount > 0 && m_pad.boxCount <= std::min(m_usable, MostSeats)) return true;
        ApLog_Print("[AP BOX] WARNING: custom track on pad %d has %ld weapon crate(s), the seed was built for %d with %d box(es) -- no Item Box stands\n",
                    m_pad.physical, long(m_crates.size()), m_pad.crateTotal, m_pad.boxCount);
        return false;
    }
    const Seat& seatOf(i32 box) const {
        // Spreads the boxes evenly over the usable crates. With 10 usable and 4 boxes, the
        // ordinals are 1, 3, 6 and 8.
        i32 ordinal = box * m_usable / m_pad.boxCount + 1;
        // Steps over excluded crates, which works only if m_excluded is in ascending order. With
        // crate 3 excluded, 1, 3, 6 and 8 become 1, 4, 7 and 9.
        for (const i32 excluded : m_excluded) ordinal += ordinal >= excluded;
        return m_crates[std::size_t(ordinal - 1)];
    }

private:
    bool hasExcluded() const {
        for (i32 i = 0; i < m_pad.excludedCount; ++i) {
            // An ordinal of 0 wraps to a huge index here and fails the range check below.
            const std::size_t crate = std::size_t(m_pad.excludedOrdinals[std::size_t(i)] - 1);
            if (crate >= m_crates.size()) return false;
            const SVec3& at = m_crates[crate].position;
            // Positions are compared unless excludedCarried is set; then the ordinal only has to
            // exist.
            if (!m_pad.excludedCarried && m_pad.excludedPositions[std::size_t(i)] != std::array{at.x, at.y, at.z}) return false;
        }
        return true;
    }

    const PlanPad& m_pad;
    std::vector<Seat> m_crates;
    std::vector<i32> m_excluded;  // ordinals, from 1, of crates that no box may replace
    i32 m_usable = 0;
};

SVec3 placeOf(const PlanBoxPlace& place) { return {place.pos[0], place.pos[1], place.pos[2]}; }

// Null if no added crate stands at exactly these coordinates; the box then replaces nothing.
Instance* crateAt(const SVec3& place) {
    for (InstanceDef& object : AddedObjects_All()) {
        const SVec3& at = object.position;
        if (object.model && object.model->id == Model::WeaponCrate && at.x == place.x && at.y == place.y && at.z == place.z) return object.live;
    }
    return nullptr;
}

std::vector<PlannedBox> onSpots(const PlanPad& pad) {
    std::vector<PlannedBox> boxes;
    for (std::size_t i = 0; i < std::size_t(pad.boxCount); ++i) {
        const SVec3 place = placeOf(pad.boxPlaces[i]);
        boxes.push_back({pad.boxSpotNumbers[i] - 1, pad.boxLocations[i], place, pad.boxPlaces[i].rotY, crateAt(place)});
    }
    return boxes;
}

std::vector<PlannedBox> onPlacements(i32 level, const PlanPad& pad) {
    std::vector<PlannedBox> boxes;
    const std::vector<BoxPlacement> places = BoxPlacements_Of(level);
    // A place's index selects its location, so the order of the places decides which check a box
    // holds, and the list is cut at FrozenBoxes.
    for (i32 i = 0; i < std::min(i32(places.size()), FrozenBoxes); ++i)
        boxes.push_back({i, pad.boxLocations[std::size_t(i)], places[std::size_t(i)].position, places[std::size_t(i)].angle});
    if (const int past = int(places.size()) - FrozenBoxes; past > 0)
        ApLog_Print("[AP BOX] level %d: %d placement(s) past the %d-slot ceiling, no name, not spawned\n", level, past, FrozenBoxes);
    return boxes;
}
}  // namespace

std::vector<PlannedBox> BoxPlan_OnCrates(const GameState& game, const PlanPad& pad) {
    const Seats seats(pad, seatsOfRace(game, pad));
    std::vector<PlannedBox> boxes;
    if (!seats.agree()) return boxes;
    for (i32 i = 0; i < pad.boxCount; ++i) {
        const i64 location = pad.boxLocations[std::size_t(i)];
        const PlanBoxPlace& reviewed = pad.boxPlaces[std::size_t(i)];
        const Seat& seat = seats.seatOf(i);
        // Bit i set: the box stands at its stored place and leaves the crates alone. With a mask
        // of 5, that is boxes 0 and 2.
        if (pad.seatMask & 1 << i)
            boxes.push_back({i, location, placeOf(reviewed), reviewed.rotY});
        else
            boxes.push_back({i, location, seat.position, seat.angle, seat.crate});
    }
    return boxes;
}

void BoxPlan_OnLevelLoaded(const GameState& game) {
    const PlanPackage* const track = trackOfRelicRace(game, BoxPlan_PadOfTrack(game));
    if (track && track->hasRelicFiles) cratesOfMainPair(*track);
}

static const PlanPad* padOnLevel(i32 level) {
    const auto& pads = ContentPlan_Get().pads;
    const auto pad = std::ranges::find_if(pads, [&](const PlanPad& p) { return p.hasEntry && !p.isCup && !p.vortex && p.retailId == level; });
    return pad == pads.end() ? nullptr : &*pad;
}

const PlanPad* BoxPlan_PadOfTrack(const GameState& game) {
    if (const PlanCupLeg* const leg = RaceEntry_Leg()) return ContentPlan_GetTrackRecord(leg->standalonePad);
    if (const PlanPad* const pad = RaceEntry_Pad()) return pad;
    return ContentPlan_IsBound() ? padOnLevel(game.levelId) : nullptr;
}

// Empty unless the player's own file of box places has too few places for this level.
std::optional<BoxMismatch> BoxPlan_MismatchOn(i32 level, const PlanPad& pad) {
    // Pads with their own spots or a package do not use the table of places, so its length does
    // not matter to them.
    if (!BoxPlacements_Get().isExternal || pad.hasBoxSpotSet || pad.packageIndex >= 0) return {};
    const auto last = std::ranges::find_if(pad.boxLocations.rbegin(), pad.boxLocations.rend(), ApSession_IsSlotLocation);
    // Searching from the back gives the number of the last location in the seed, counted from 1,
    // or 0 if there is none. If that is 8 and the file has 6 places, the result is {8, 6}; gaps
    // before the last one do not lower it.
    const BoxMismatch counts = {i32(pad.boxLocations.rend() - last), std::min(i32(BoxPlacements_Of(level).size()), FrozenBoxes)};
    return counts.ofSeed > counts.here ? std::optional(counts) : std::nullopt;
}

bool BoxPlan_DiffersFromSeed() {
    if (!ContentPlan_IsBound()) return false;
    for (i32 level = 0; level < BoxLevels; ++level)
        if (const PlanPad* const pad = padOnLevel(level); pad && BoxPlan_MismatchOn(level, *pad)) return true;
    return false;
}

bool BoxPlan_IsBossOnCustomTrack(const GameState& game) { return (game.gameMode & GameMode::BossRace) && !RaceEntry_Leg() && ActiveTrack_IsSet(); }

std::vector<PlannedBox> BoxPlan_OfRace(const GameState& game) {
    const PlanPad* const pad = BoxPlan_PadOfTrack(game);
    if ((pad && pad->vortex) || BoxPlan_IsBossOnCustomTrack(game)) return {};
    if (pad && pad->hasBoxSpotSet) return onSpots(*pad);
    if (pad && pad->packageIndex >= 0) return pad->boxCount ? BoxPlan_OnCrates(game, *pad) : std::vector<PlannedBox>();
    // The cast turns a negative level id into a large number, so one comparison covers both ends
    // of the range.
    const bool hasPlaces = pad && u32(game.levelId) < u32(BoxLevels) && !BoxPlan_MismatchOn(game.levelId, *pad);
    return hasPlaces ? onPlacements(game.levelId, *pad) : std::vector<PlannedBox>();
}
