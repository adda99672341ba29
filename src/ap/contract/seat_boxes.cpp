// Finds out how many item boxes a custom track has, and which crates the boxes must not replace.
#include "ap/contract/pad_reading.h"
#include "ap/contract/sanity.h"

namespace {

constexpr i32 MostSeats = 15;
constexpr int ReviewedSince = 2;  // version of the program's list of excluded crates with which a seed's list is compared

bool isWeaponCrate(const PickupExclusionRow& row, std::string_view level) { return row.track == level && row.family == PickupFamily::WeaponCrate; }

class Seating {
public:
    Seating(PadReading& at, const PlanPackage& package)
        : m_at(at), m_pad(at.pad), m_plan(at.tables.plan), m_package(package), m_sanity(ContentPlan_Member(at.tables.root, "sanity")),
          m_ownCrates(std::max(package.weaponCrates, 0)) {}

    void run() {
        const bool isCarried = LevPins_FindUnmatched(m_plan.rulings, m_package) != nullptr;
        takeExclusions(m_sanity && isCarried);
        if (m_ownCrates && m_sanity && m_sanity->contains("exclusion_version") && !isCarried) checkReviewedExclusions();
        countBoxes();
        for (i32 box = 0; box < m_pad.boxCount; ++box) m_pad.boxLocations[static_cast<std::size_t>(box)] = locationOf(box);
        if (const Json* boxes = ContentPlan_Member(m_at.tables.root, "item_boxes"); boxes && boxes->contains("seat_spots")) takeReviewedSeats();
    }

private:
    std::vector<i32> carriedOrdinals() const {
        const std::string level = ContentPlan_ReviewedExclusionKey(m_plan.rulings, m_package);
        std::vector<i32> ordinals;
        for (const PickupExclusionRow& row : g_communityTables.exclusions)
            if (!level.empty() && isWeaponCrate(row, level) && row.ordinal <= m_ownCrates) ordinals.push_back(row.ordinal);
        return ordinals;
    }

    void takeExclusions(bool mayBeCarried) {
        const std::vector<i32> carried = mayBeCarried ? carriedOrdinals() : std::vector<i32>();
        const auto found = m_plan.boxes.exclusions.find(m_pad.ownerId);
        if (found == m_plan.boxes.exclusions.end()) return ContentPlan_Require(carried.empty(), "fallback seating is missing carried crate exclusions");
        PlanCrateExclusion& given = found->second;
        ContentPlan_Require(given.levPin == m_package.files.levSha256 && m_ownCrates >= given.ordinals.back(), "crate exclusions disagree with package");
        const bool isBelieved = mayBeCarried && g_communityTables.exclusions.empty();
        ContentPlan_Require(isBelieved || (given.carried == !carried.empty() && (!given.carried || given.ordinals == carried)),
                            "carried crate exclusions disagree with reviewed ordinals");
        m_pad.excludedCount = static_cast<i32>(given.ordinals.size());
        m_pad.excludedCarried = given.carried;
        std::copy(given.ordinals.begin(), given.ordinals.end(), m_pad.excludedOrdinals.begin());
        std::copy(given.positions.begin(), given.positions.end(), m_pad.excludedPositions.begin());
        given.claimed = true;
    }

    // Refuses a seed whose excluded crates differ from the program's list. This counts only for tracks for which version 2 of the list has added rows.
    void checkReviewedExclusions() const {
        std::vector<const PickupExclusionRow*> rows;
        for (const PickupExclusionRow& row : g_communityTables.exclusions)
            if (isWeaponCrate(row, m_package.files.levSha256) && row.since <= ReviewedSince) rows.push_back(&row);
        if (std::none_of(rows.begin(), rows.end(), [](const auto* row) { return row->since == ReviewedSince; })) return;
        ContentPlan_Require(rows.size() == static_cast<std::size_t>(m_pad.excludedCount), "missing reviewed fallback exclusions");
        for (std::size_t i = 0; i < rows.size(); ++i) {
            ContentPlan_Require(rows[i]->ordinal == m_pad.excludedOrdinals[i], "mismatched reviewed fallback exclusion ordinal");
            ContentPlan_Require(rows[i]->pos == m_pad.excludedPositions[i], "mismatched reviewed fallback exclusion position");
        }
    }

    void countBoxes() {
        const i32 crates = m_ownCrates ? m_ownCrates : static_cast<i32>(m_package.fill.weaponCrates.size());
        const std::array<int, 3>* ruled = ContentPlan_GetSanityCounts(m_plan.rulings, m_package);
        limitTo(ruled && m_ownCrates ? std::min((*ruled)[0], crates) : crates);
        // The program may not know the seed's limit for the track's crates. Then the seed's checks show the limit.
        if (!ruled && m_ownCrates && m_plan.rulings.pickupLimits)
            while (m_pad.boxCount && !m_at.tables.isListed(locationOf(m_pad.boxCount - 1))) limitTo(m_limit - 1);
        if (!m_pad.boxCount) return;
        m_pad.crateTotal = crates;
        m_pad.crateLimit = m_limit < crates ? m_limit : 0;
    }

    void limitTo(i32 crates) {
        const auto end = m_pad.excludedOrdinals.begin() + m_pad.excludedCount;
        m_limit = crates;
        m_usable = crates - static_cast<i32>(std::count_if(m_pad.excludedOrdinals.begin(), end, [crates](i32 ordinal) { return ordinal <= crates; }));
        m_pad.boxCount = std::min(m_plan.boxes.count, std::clamp(m_usable, 0, MostSeats));
    }

    i64 locationOf(i32 box) const {
        if (m_pad.namedBlock < 0) return ids::Loc::customBox(m_pad.customSlot, box);
        return ids::Loc::Named::base(m_pad.namedBlock) + ids::Loc::Named::Box0 + box;
    }

    // ordinal (from 1) of the crate that this box replaces, unless the box stands at a reviewed place; the boxes are spread evenly over the usable crates
    i32 crateOf(i32 box) const {
        i32 crate = box * m_usable / m_pad.boxCount + 1;
        for (std::size_t i = 0; i < static_cast<std::size_t>(m_pad.excludedCount); ++i)
            if (m_pad.excludedOrdinals[i] <= m_limit && crate >= m_pad.excludedOrdinals[i]) ++crate;
        return crate;
    }

    const SeatSpotRow* reviewedSeatOf(i32 box) const {
        const auto& seats = g_communityTables.seatSpots;
        const i32 crate = crateOf(box);
        const auto seat =
            std::ranges::find_if(seats, [this, crate](const SeatSpotRow& row) { return row.track == m_package.files.levSha256 && row.crate == crate; });
        return seat == seats.end() ? nullptr : &*seat;
    }

    // Finds the boxes that stand at a reviewed place, not at that of a crate. If this program has no list of reviewed places, the seed's "seat_spots" name
    // them.
    void takeReviewedSeats() {
        auto& given = m_plan.boxes.seatSpots;
        const auto own = given.find(m_pad.ownerId);
        const auto isGiven = [&](i32 number) { return own != given.end() && std::ranges::binary_search(own->second.picked, number); };
        std::vector<i32> picked;
        for (i32 box = 0; box < m_pad.boxCount; ++box) {
            const SeatSpotRow* const reviewed = reviewedSeatOf(box);
            if (g_communityTables.seatSpots.empty() ? !isGiven(box + 1) : !reviewed) continue;
            picked.push_back(box + 1);
            m_pad.seatMask |= 1 << box;
            m_at.tables.races.boxSpots[m_pad.boxLocations[static_cast<std::size_t>(box)]] = {.number = box + 1, .seat = reviewed};
        }
        if (own == given.end()) return ContentPlan_Require(picked.empty(), "missing reviewed seat spots");
        ContentPlan_Require(own->second.picked == picked, "seat spots disagree with reviewed fallback seats");
        given.erase(own);
    }

    PadReading& m_at;
    PlanPad& m_pad;
    ContentPlan& m_plan;
    const PlanPackage& m_package;
    const Json* m_sanity;
    i32 m_ownCrates;                // weapon crates of the track's own level, without those that the program adds
    i32 m_limit = 0, m_usable = 0;  // m_limit: boxes replace only crates up to this ordinal; m_usable: how many of these crates are not excluded
};

}  // namespace

void SeatBoxesOnCrates(PadReading& at, const PlanPackage& package) { Seating(at, package).run(); }
