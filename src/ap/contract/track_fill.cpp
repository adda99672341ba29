// Reads the fill of a custom track: crates and letters that are added to the track.
#include "ap/contract/track_fill.h"

#include "ap/contract/plan_records.h"
#include "ap/contract/plan_texts.h"
#include "core/digest.h"

#include <algorithm>

namespace {

constexpr i32 WholeRoad = 100'000, SimilarRoad = 95'000;  // shares of the road that two levels have in common, in 1/100000
// These are the bounds of i16, so a number read within them keeps its value in the cast.
constexpr i32 LowestAxis = -32768, HighestAxis = 32767;

// Reads one fill and is used once: `read` moves the result out. Fill and target are held by
// reference and must outlive the reader. A broken rule throws, so the caller gets a whole fill or
// none.
class FillReader {
public:
    FillReader(const Json& fill, const TrackFillTarget& target) : m_fill(fill), m_target(target) {}

    // The order matters: `readHead` sets the flags that later steps ask for, `readFamilies` needs
    // `m_weakDonor`, and `readRelicTargets` looks at the time crates that `readFamilies` has
    // stored.
    TrackFill read() {
        readHead();
        m_weakDonor = m_authored ? false : readDonors();
        readFamilies();
        readRelicTargets();
        checkDigest();
        return std::move(m_result);
    }

private:
    void readHead() {
        const Json* donors = ContentPlan_Member(m_fill, "donors");
        // An empty donor list marks an authored fill, which names its source instead of donors.
        m_authored = donors && *donors == Json::array();
        // Members that not every fill has are taken out of a copy, so that one list of fields fits
        // both kinds of fill while `m_fill` stays whole for `checkDigest`.
        Json core = m_fill;
        if (core.is_object()) core.erase("vrm_sha256");
        // `erase` returns the number of members removed, so this also demands that "source" is
        // there. In a fill with donors it stays in `core` for the field check to meet.
        if (m_authored) ContentPlan_Require(core.erase("source") == 1, "unsupported or incomplete record fields");
        ContentPlan_CheckRecordFields(core, {"schema", "lev_sha256", "generator", "donors", "families", "counts", "relic_targets", "fill_sha256"});
        // From here on members are read with `[]`, which has undefined behaviour for a key missing
        // from a constant Json, so the field check has to come first.
        ContentPlan_ReadExactInteger(m_fill["schema"], 1, 1);
        ContentPlan_Require(m_fill["lev_sha256"] == m_target.levSha256, "track fill LEV hash differs from the package pin");
        // The VRM hash may be absent, but one that is present must match. `readLetters` later asks
        // whether it was there.
        const Json* vrm = ContentPlan_Member(m_fill, "vrm_sha256");
        ContentPlan_Require(!vrm || (ContentPlan_IsDigest(*vrm) && *vrm == m_target.vrmSha256), "track fill VRM hash differs from the package pin");
        m_hasVrm = vrm != nullptr;

        const Json& generator = m_fill["generator"];
        ContentPlan_CheckRecordFields(generator, {"name", "version"});
        ContentPlan_Require(generator["name"] == "vek-track-fill", "unsupported track fill generator");
        ContentPlan_ReadExactInteger(generator["version"], 1, 1);
        if (m_authored) {
            const Json& source = m_fill["source"];
            ContentPlan_CheckRecordFields(source, {"kind", "provenance"});
            const Json& from = source["provenance"];
            ContentPlan_Require(source["kind"] == "authored" && from.is_string() && ContentPlan_IsTrackKey(from.get_ref<const std::string&>()),
                                "invalid authored track fill source");
        }
    }

    // Reads from which levels the fill was taken. Returns true when one of them has less than 95 % of its road in common with the track: a fill from such a
    // level may only have weapon crates.
    bool readDonors() {
        const Json& donors = m_fill["donors"];
        ContentPlan_Require(donors.is_array() && donors.size() <= 2, "track fill donor count");
        bool isWeak = false;
        // The set starts with the track's own level, so a donor is refused if it is the track
        // itself as well as if it is listed twice.
        std::set<std::string> levels{std::string(m_target.levSha256)};
        for (const Json& donor : donors) {
            ContentPlan_CheckRecordFields(donor, {"lev_sha256", "road_sha256", "kind", "overlap"});
            ContentPlan_Require(ContentPlan_IsDigest(donor["lev_sha256"]) && ContentPlan_IsDigest(donor["road_sha256"]) &&
                                    levels.insert(donor["lev_sha256"].get<std::string>()).second,
                                "invalid track fill donor identity");
            const i32 overlap = ContentPlan_ReadExactInteger(donor["overlap"], 1, WholeRoad);
            const Json& kind = donor["kind"];
            // "ruled" is only for donors below the limit: 94999 makes the fill weak, while 95000
            // with that kind falls to the check below and is refused. "identical" needs the full
            // 100000.
            if (kind == "ruled" && overlap < SimilarRoad)
                isWeak = true;
            else
                ContentPlan_Require((kind == "similar>=0.95" && overlap >= SimilarRoad) || (kind == "identical" && overlap == WholeRoad),
                                    "invalid track fill donor kind or overlap");
        }
        return isWeak;
    }

    void readFamilies() {
        static constexpr std::array names{"time_crates", "letters", "fruit_crates", "loose_fruit", "weapon_crates", "grid"};
        m_families = &m_fill["families"];
        ContentPlan_CheckRecordFields(*m_families, names);
        ContentPlan_CheckRecordFields(m_fill["counts"], names);
        readLetters();
        ContentPlan_Require((*m_families)["loose_fruit"] == Json::array(), "unsupported track fill loose fruit");
        checkCount("loose_fruit", 0);
        readFruitCrates();
        const std::size_t startPlaces = readGrid();
        readWeaponCrates();

        const Json& timeCrates = (*m_families)["time_crates"];
        const bool hasOthers = !m_result.weaponCrates.empty() || !m_result.letters.empty() || !m_result.fruitCrates.empty();
        // Start places alone don't make a fill: without time crates there must be a weapon crate,
        // a letter or a fruit crate.
        ContentPlan_Require(timeCrates.is_array() && timeCrates.size() <= TrackFill::MostTimeCrates && (!timeCrates.empty() || hasOthers),
                            "track fill time crate count");
        // Fruit crates are left out of `hasPlaces` because an authored fill may have them; the
        // rule for weak donors therefore tests them separately.
        const bool hasPlaces = !timeCrates.empty() || !m_result.letters.empty() || startPlaces > 0;
        if (m_weakDonor)
            ContentPlan_Require(m_fill["donors"].size() == 1 && !hasPlaces && m_result.fruitCrates.empty(), "a ruled weak donor requires a weapon-only fill");
        ContentPlan_Require(!m_authored || !hasPlaces, "an authored track fill requires weapon crates ranked on the target alone or Quenna crate placements");
        readTimeCrates(timeCrates);
    }

    void readLetters() {
        const Json& letters = (*m_families)["letters"];
        ContentPlan_Require(letters.is_object(), "track fill letter set");
        // The letters come as a full set or not at all: an empty object goes with a count of 0,
        // any other with 3.
        checkCount("letters", letters.empty() ? 0 : 3);
        if (letters.empty()) return;
        ContentPlan_Require(m_hasVrm, "filled letters require a pinned LEV and VRM pair");
        ContentPlan_CheckRecordFields(letters, {"V", "E", "K"});
        // The names are listed because `TrackFill::letters` promises this order; a loop over the
        // object would give E, K, V, as the library sorts keys.
        for (const char* name : {"V", "E", "K"}) m_result.letters.push_back(readTurned(letters[name]));
        requireApart(m_result.letters, "track fill letters repeat a position");
    }

    void readFruitCrates() {
        for (const Json& crate : family("fruit_crates", TrackFill::MostFruitCrates, "track fill Quenna crate count")) {
            ContentPlan_CheckRecordFields(crate, {"pos", "rot"});
            m_result.fruitCrates.push_back(readPlace(crate));
        }
        requireApart(m_result.fruitCrates, "track fill Quenna crates repeat a position");
    }

    std::size_t readGrid() {  // checks the start places and returns their number; no race uses them yet
        const Json& grid = (*m_families)["grid"];
        // A fill without start places has null here, for which `size()` is 0 and the loop below
        // does nothing. An empty array is refused, so the result is 0 or 8.
        ContentPlan_Require(grid.is_null() || (grid.is_array() && grid.size() == 8), "track fill grid shape");
        checkCount("grid", grid.size());
        for (const Json& slot : grid) readTurned(slot);
        return grid.size();
    }

    void readWeaponCrates() {
        for (const Json& crate : family("weapon_crates", TrackFill::MostWeaponCrates, "track fill weapon crate count")) {
            ContentPlan_CheckRecordFields(crate, {"pos", "rot", "rank", "rank_source"});
            const i32 rank = ContentPlan_ReadExactInteger(crate["rank"], 0, 2);
            const Json& source = crate["rank_source"];
            // Rank 1 can come only from "donor_ruling". As an authored fill may not use that
            // source, its crates have rank 0 from "start_ground" or 2 from "default_usf". The rank
            // is checked but not kept in the result.
            ContentPlan_Require(source == "donor_ruling" || (source == "start_ground" && rank == 0) || (source == "default_usf" && rank == 2),
                                "invalid track fill weapon crate rank");
            ContentPlan_Require(!m_authored || source != "donor_ruling", "an authored track fill requires weapon crates ranked on the target alone");
            m_result.weaponCrates.push_back(readPlace(crate));
        }
        requireApart(m_result.weaponCrates, "track fill weapon crates repeat a position");
    }

    void readTimeCrates(const Json& crates) {
        checkCount("time_crates", crates.size());
        for (const Json& crate : crates) {
            if (crate.contains("rot"))
                ContentPlan_CheckRecordFields(crate, {"pos", "type", "rot"});
            else
                ContentPlan_CheckRecordFields(crate, {"pos", "type"});
            const i32 seconds = ContentPlan_ReadExactInteger(crate["type"], 1, 3);
            m_result.timeCrates.push_back({readPlace(crate), static_cast<u8>(seconds)});
        }
    }

    void readRelicTargets() {
        const Json& targets = m_fill["relic_targets"];
        if (m_result.timeCrates.empty()) {
            ContentPlan_Require(targets.is_null(), "track fill relic targets need time crates");
            return;
        }
        ContentPlan_CheckRecordFields(targets, {"sapphire", "gold", "platinum", "source", "laps"});
        ContentPlan_Require(targets["source"] == "dedav" || targets["source"] == "author", "invalid track fill relic target source");
        ContentPlan_Require(ContentPlan_ReadExactInteger(targets["laps"], 1, 7) == m_target.laps, "track fill relic target laps differ from the package");
        const RelicTargets& wanted = m_target.relicTargets;
        // The lowest and highest allowed values are the same, so each time must equal the
        // package's: if 57600 ticks (60 s) are wanted for gold, 57599 is refused.
        for (const auto& [name, ticks] : {std::pair("sapphire", wanted.sapphire), {"gold", wanted.gold}, {"platinum", wanted.platinum}})
            ContentPlan_ReadExactInteger(targets[name], ticks, ticks);
    }

    void checkDigest() {
        ContentPlan_Require(ContentPlan_IsDigest(m_fill["fill_sha256"]), "invalid track fill SHA-256");
        // The digest can't cover itself, so it is removed from a copy. `dump` writes no spaces and
        // sorts the keys, so the layout of the file doesn't matter, but whoever computes the
        // digest must use the same form.
        Json content = m_fill;
        content.erase("fill_sha256");
        ContentPlan_Require(m_fill["fill_sha256"] == Sha256_Hex(Bytes_Of(content.dump())), "track fill SHA-256 mismatch");
    }

    // The limit is tested before `checkCount` narrows the size to i32. The returned reference
    // points into `m_fill`.
    const Json& family(const char* name, std::size_t most, const char* sentence) {
        const Json& members = (*m_families)[name];
        ContentPlan_Require(members.is_array() && members.size() <= most, sentence);
        checkCount(name, members.size());
        return members;
    }
    // Both bounds are the real number, so 12 crates with a stated count of 11 are refused.
    void checkCount(const char* name, std::size_t count) {
        ContentPlan_ReadExactInteger(m_fill["counts"][name], static_cast<i32>(count), static_cast<i32>(count));
    }

    static FillPlace readPlace(const Json& object) {
        const auto [x, y, z] = ContentPlan_ReadFillPosition(object["pos"]);
        const Json* rotation = ContentPlan_Member(object, "rot");
        const auto [rotX, rotY, rotZ] = rotation ? ContentPlan_ReadFillPosition(*rotation) : std::array<i16, 3>{};
        return {x, y, z, rotX, rotY, rotZ};
    }
    static FillPlace readTurned(const Json& object) {  // a place with a rotation about the vertical axis only
        ContentPlan_CheckRecordFields(object, {"pos", "rot_y"});
        // `readPlace` finds no "rot" in such a record, so all angles are 0 until the next line
        // sets the vertical one.
        FillPlace place = readPlace(object);
        place.rotY = static_cast<i16>(ContentPlan_ReadExactInteger(object["rot_y"], LowestAxis, HighestAxis));
        return place;
    }
    // Compares positions only: two places that differ just in their angles count as a repeat. Each
    // call covers one family, so a weapon crate may share its position with a fruit crate.
    static void requireApart(const std::vector<FillPlace>& places, const char* sentence) {
        std::set<std::array<i16, 3>> taken;
        for (const FillPlace& place : places) ContentPlan_Require(taken.insert({place.x, place.y, place.z}).second, sentence);
    }

    const Json& m_fill;
    const Json* m_families = nullptr;
    const TrackFillTarget& m_target;
    bool m_authored = false, m_hasVrm = false, m_weakDonor = false;
    TrackFill m_result;
};

}  // namespace

std::array<i16, 3> ContentPlan_ReadFillPosition(const Json& axes) {
    ContentPlan_Require(axes.is_array() && axes.size() == 3, "track fill requires three position axes");
    std::array<i16, 3> place;
    for (std::size_t i = 0; i < 3; ++i) place[i] = static_cast<i16>(ContentPlan_ReadExactInteger(axes[i], LowestAxis, HighestAxis));
    return place;
}

TrackFill ValidateTrackFill(const Json& fill, const TrackFillTarget& target) { return FillReader(fill, target).read(); }
