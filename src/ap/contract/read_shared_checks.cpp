// Makes the checks that several races share, for example for a lap, and refuses a plan with an unused entry, track or package.
#include "ap/contract/plan_sections.h"
#include "ap/contract/podium_rungs.h"
#include "ap/contract/raced_tracks.h"

namespace {

constexpr std::array FruitModes{"trophy", "vek"};

// Works on the races and tracks that the other sections have already collected. m_byTrack points
// into m_races.races, so that container must not change while this object is in use.
class SharedChecks {
public:
    explicit SharedChecks(ReaderTables& tables) : m_tables(tables), m_plan(tables.plan), m_races(tables.races) {}

    // The grouping by track comes first because the later steps look races up in m_byTrack. The
    // podium and box checks of a pad must exist before this runs, since shareWithLegs only adds
    // routes to them.
    void run() {
        for (const PlanRace& race : m_races.races) m_byTrack[race.trackId].push_back(&race);
        for (const auto& [id, track] : m_races.tracks) {
            // m_byTrack[id] gives an empty list for a track without races. The lap check would
            // then be added without routes, whereas addFruitCheck adds nothing.
            if (m_tables.hasLapChecks) addCheck(id, track.at.lap, "lap", track.title + ": Complete One Lap", "lap", m_byTrack[id]);
            addFruitCheck(id, track);
            if (track.pad) shareWithLegs(id, track);
        }
        addRungsOfLegs();
        linkLegs();
        if (m_plan.trackChecks.quennaMode == 1) addGlobalFruitCheck();
    }

    // For entries, comparing sizes is enough because bindEntry records only ids that it found in
    // the table. A package counts as used if a record of a track names it; since each of those
    // tracks must itself be raced, no package can be left idle behind an unused track.
    void requireAllUsed() const {
        std::set<std::string, std::less<>> packages;
        for (const auto& [id, track] : m_tables.tracks)
            if (const Json* package = ContentPlan_Member(*track, "package_id"); package && package->is_string())
                packages.insert(package->get_ref<const std::string&>());
        const bool hasIdlePackage =
            std::any_of(m_tables.packages.begin(), m_tables.packages.end(), [&packages](const auto& package) { return !packages.contains(package.first); });
        ContentPlan_Require(m_races.entries.size() == m_tables.entries.size() && m_races.tracks.size() == m_tables.tracks.size() && !hasIdlePackage,
                            "unused entry, track or package");
    }

private:
    using Races = std::vector<const PlanRace*>;

    void addCheck(const std::string& owner, i64 location, const char* kind, std::string name, const char* award, const Races& races) {
        PlanCheck check = {.location = location, .owner = owner, .kind = kind, .displayName = std::move(name), .routes = {}};
        // A race that is a repetition goes to mayAlso and not to routes, so a check can tell such
        // races from the ones that regularly earn it.
        for (const PlanRace* race : races) (race->isRepetition ? check.mayAlso : check.routes).push_back(race->earning(award));
        ContentPlan_AddCheckIdentity(m_races.checks, std::move(check));
    }

    void addFruitCheck(const std::string& id, const RacedTrack& track) {
        if (!HasFruitCheck(m_tables, track)) return;
        Races races;
        for (const PlanRace* race : m_byTrack[id])
            if (!race->isRelicRace() && (race->kind != PlanRace::OnPad || track.countsFruit)) races.push_back(race);
        if (!races.empty()) addCheck(id, track.at.quenna, "quenna", track.title + ": Reach 10 Quenna", "quenna", races);
    }

    // Podium checks of a pad's own track can also be earned in cups, but not in the cups of bosses. The seed decides whether the track's item boxes also count
    // in cups and boss races.
    void shareWithLegs(const std::string& id, const RacedTrack& track) {
        // Races on the pad itself are skipped here, as this step only adds the races held
        // elsewhere. Podium routes come from legs of ordinary cups alone, while boxes accept every
        // other kind of race, but only as mayAlso. A location of 0 means that the pad has no such
        // check, and at() throws for a location that was never registered.
        for (const PlanRace* race : m_byTrack[id]) {
            if (race->kind == PlanRace::OnPad) continue;
            for (std::size_t rung = 0; rung < PodiumRungs.size() && race->kind == PlanRace::CupLeg; ++rung)
                if (const i64 location = track.pad->podiumLocations[rung]) m_races.checks.at(location).routes.push_back(race->earning(PodiumRungs[rung].award));
            for (const i64 location : track.pad->boxLocations)
                if (location) m_races.checks.at(location).mayAlso.push_back(race->earning("box"));
        }
    }

    static std::string nameOfRung(const RacedTrack& track, std::size_t rung) { return track.title + ": " + PodiumRungs[rung].text; }

    // Adds the podium checks of tracks that are raced in cups but have no pad of their own. If the seed lists such a check for one of these tracks, all of them
    // have podium checks.
    void addRungsOfLegs() {
        // The tracks are collected first because one listed check decides for all of them: no
        // check may be added until every track has been looked at.
        std::vector<std::pair<std::string, Races>> padless;
        bool isListed = false;
        for (const auto& [id, track] : m_races.tracks) {
            Races legs = m_byTrack[id];
            // Works on a copy, so m_byTrack keeps the races of other kinds.
            std::erase_if(legs, [](const PlanRace* race) { return race->kind != PlanRace::CupLeg; });
            if (track.pad || legs.empty()) continue;
            // Name and owner are compared along with the location, using the same nameOfRung that
            // later names the check.
            for (std::size_t rung = 0; rung < PodiumRungs.size(); ++rung)
                isListed = isListed || IsPlannedAs(m_tables, track.at.podium[rung], id, nameOfRung(track, rung));
            padless.emplace_back(id, std::move(legs));
        }
        for (std::size_t rung = 0; isListed && rung < PodiumRungs.size(); ++rung) {
            // Bit n stands for rung n: a value of 5 adds rungs 0 and 2 and leaves out rung 1.
            if (!(m_plan.trackChecks.podiumRungs & (1u << rung))) continue;
            for (const auto& [id, legs] : padless) {
                const RacedTrack& track = m_races.tracks.at(id);
                addCheck(id, track.at.podium[rung], "podium", nameOfRung(track, rung), PodiumRungs[rung].award, legs);
                // The same track can be a leg in several cups, so all pads are searched and each
                // matching leg gets the location. The cups of bosses are left alone, as their
                // races earn no podium checks.
                for (PlanPad& pad : m_plan.pads)
                    for (PlanCupLeg& leg : pad.legs)
                        if (leg.trackId == id) leg.podiumLocations[rung] = track.at.podium[rung];
            }
        }
    }

    // Tells each leg which pad leads to the same track on its own. A leg whose track has no such
    // pad keeps the value it had.
    void linkLegs() {
        const auto link = [this](PlanPad& cup) {
            for (PlanCupLeg& leg : cup.legs)
                if (const auto track = m_races.tracks.find(leg.trackId); track != m_races.tracks.end() && track->second.pad)
                    leg.standalonePad = track->second.pad->physical;
        };
        for (PlanPad& pad : m_plan.pads) link(pad);
        for (PlanPad& cup : m_plan.bossCups) link(cup);
    }

    // One check for the whole seed, earned on any track. Unlike addFruitCheck, it asks for
    // countsFruit in every kind of race, cups included. Relic races drop out because their mode is
    // not in FruitModes.
    void addGlobalFruitCheck() {
        Races races;
        for (const PlanRace& race : m_races.races) {
            const bool isFruitMode = std::find(FruitModes.begin(), FruitModes.end(), race.route.mode) != FruitModes.end();
            if (isFruitMode && m_races.tracks.at(race.trackId).countsFruit) races.push_back(&race);
        }
        if (!races.empty()) addCheck("global", ids::Loc::QuennaGlobal, "quenna", "Quenna: Reach 10 Quenna", "quenna", races);
    }

    ReaderTables& m_tables;
    ContentPlan& m_plan;
    RaceTables& m_races;
    std::map<std::string, Races, std::less<>> m_byTrack;
};

}  // namespace

// run() must come before requireAllUsed(), so that the shared checks are complete when the plan is
// finally accepted or refused.
void PlanSection_SharedChecks(ReaderTables& tables) {
    SharedChecks checks(tables);
    checks.run();
    checks.requireAllUsed();
}
