// Makes the checks for the races on a pad's own track.
#include "ap/contract/pad_reading.h"
#include "ap/contract/podium_rungs.h"

namespace {

constexpr RaceAward TrophyRace{"win", "Trophy Race"}, TokenChallenge{"win_letters", "VEK Token Challenge"}, Perfect{"perfect", "Relic Race Perfect"};
constexpr std::array<RaceAward, 3> TimeTrials{{{"sapphire", "Sapphire Time Trial"}, {"gold", "Gold Time Trial"}, {"platinum", "Platinum Time Trial"}}};
constexpr std::array LetterAwards{"letter_v", "letter_e", "letter_k"};

// Values of `PlanTrackChecks::lettersanity`: letters are checks, checks and items, or items alone.
constexpr i32 LetterChecks = 1, LetterChecksAndItems = 2, LetterItems = 3;

// Adds the checks of one pad's races to the shared table and notes some of their locations on the
// pad. It holds references to the reading and the track, so both must outlive it.
class TrackChecks {
public:
    TrackChecks(PadReading& at, RacedTrack& track) : m_at(at), m_track(track), m_settings(at.tables.plan.trackChecks) {}

    void trophyRace() {
        add(m_track.at.trophy, "trophy", "trophy", TrophyRace);
        // Podium checks hang on one race of the pad: the Trophy Race here, or the Token Challenge
        // if vekFirst is set. That way a pad with both races adds them once.
        if (!m_at.pad.vekFirst) addPodium("trophy");
    }
    void tokenChallenge() {
        add(m_track.at.token, "vek", "vek", TokenChallenge);
        if (m_at.pad.vekFirst) {
            addPodium("vek");
            // The trophy location gets a route through the "vek" race here, though its award stays
            // "win".
            add(m_track.at.trophy, "trophy", "vek", TrophyRace);
        }
        addLetters();
    }
    void relicRace() {
        // A tier whose relicTiers entry is 0 gets no check. The index joins both arrays, so entry
        // 1 of relicTiers must belong to gold.
        for (std::size_t tier = 0; tier < TimeTrials.size(); ++tier)
            if (m_at.pad.relicTiers[tier]) add(m_at.pad.relicTiers[tier], "relic", "relic", TimeTrials[tier]);
        if (!m_settings.relicPerfect) return;
        m_at.pad.perfectLocation = m_track.at.perfect;
        add(m_track.at.perfect, "perfect", "relic", Perfect);
    }

private:
    // `kind` sorts the check, while `mode` names the race that earns it. They can differ: the
    // Perfect check has kind "perfect" but mode "relic".
    void add(i64 location, const char* kind, const char* mode, const RaceAward& award) {
        ContentPlan_AddCheckIdentity(m_at.tables.races.checks, {.location = location,
                                                                .owner = m_at.pad.ownerId,
                                                                .kind = kind,
                                                                .displayName = m_track.title + ": " + award.text,
                                                                .routes = {ContentPlan_MakeRoute(m_at.pad.entryId, mode, m_at.id, award.award)}});
    }

    void addPodium(const char* mode) {
        for (std::size_t rung = 0; rung < PodiumRungs.size(); ++rung) {
            // Bit n of the mask stands for rung n, so a mask of 1 takes rung 0 alone. PodiumRungs
            // and both location arrays share this index.
            if (!(m_settings.podiumRungs & (1u << rung))) continue;
            m_at.pad.podiumLocations[rung] = m_track.at.podium[rung];
            add(m_track.at.podium[rung], "podium", mode, PodiumRungs[rung]);
        }
    }

    void addLetters() {
        PlanPad& pad = m_at.pad;
        const std::string names = pad.originLetters.empty() ? "VEK" : pad.originLetters;
        i32 listed = 0;
        const bool areChecks = m_settings.lettersanity == LetterChecks || m_settings.lettersanity == LetterChecksAndItems;
        for (std::size_t letter = 0; areChecks && letter < LetterAwards.size(); ++letter) {
            const i64 location = m_track.at.letters[letter];
            // A letter that the seed doesn't list leaves its letterLocations entry unset, which
            // the second loop reads as "no check here".
            if (!m_at.tables.isListed(location)) continue;
            pad.letterLocations[letter] = location;
            // The temporary string lives until add() returns. That suffices because add() joins
            // the text into a new display name; a stored RaceAward would dangle. With "VEK",
            // letter 1 becomes "Letter E" with award "letter_e".
            add(location, "letter", "vek", {LetterAwards[letter], ("Letter " + names.substr(letter, 1)).c_str()});
            ++listed;
        }
        ContentPlan_Require(!areChecks || listed == m_settings.lettersPerTrack, "letter checks do not match letters_per_track");

        for (std::size_t letter = 0; letter < LetterAwards.size(); ++letter) {
            // LetterItems makes all three letters items. LetterChecksAndItems takes just those
            // that the first loop has given a location, so the loops can't be swapped.
            const bool isItem = m_settings.lettersanity == LetterItems || (m_settings.lettersanity == LetterChecksAndItems && pad.letterLocations[letter]);
            if (!isItem) continue;
            pad.letterItems[letter] = m_track.at.letterItems[letter];
            // The set is shared by all pads, so a letter item that another pad has already claimed
            // is refused.
            ContentPlan_Require(m_at.tables.races.letterItems.insert(m_track.at.letterItems[letter]).second, "duplicate letter item");
        }
    }

    PadReading& m_at;
    RacedTrack& m_track;
    const PlanTrackChecks& m_settings;
};

struct RaceMode {
    const char* name;
    void (TrackChecks::*addChecks)();
};
// Values in pad.modes index this table, so they must be 0 to 2 and the order must stay: 0 trophy,
// 1 vek, 2 relic. FruitModes relies on the same numbers.
constexpr std::array<RaceMode, 3> RaceModes{{{"trophy", &TrackChecks::trophyRace}, {"vek", &TrackChecks::tokenChallenge}, {"relic", &TrackChecks::relicRace}}};
constexpr u32 FruitModes = 3;  // bits of the pad's races that can earn a check for ten Quenna: Trophy Race, VEK Challenge

}  // namespace

void ReadTrackChecks(PadReading& at, RacedTrack& track) {
    PlanPad& pad = at.pad;
    TrackChecks checks(at, track);
    u32 modes = 0;
    for (std::size_t i = 0; i < static_cast<std::size_t>(pad.modeCount); ++i) {
        const RaceMode& mode = RaceModes[static_cast<std::size_t>(pad.modes[i])];
        (checks.*mode.addChecks)();
        modes |= 1u << pad.modes[i];
        at.tables.races.races.push_back({.kind = PlanRace::OnPad, .trackId = pad.ownerId, .route = ContentPlan_MakeRoute(pad.entryId, mode.name, at.id, {})});
    }
    // A pad with modes 0 and 2 has the bits 1 | 4 = 5, and 5 & 3 leaves 1: the Trophy Race counts,
    // the Relic Race doesn't.
    if (at.tables.plan.trackChecks.quennaMode && track.countsFruit) pad.quennaModes = static_cast<i32>(modes & FruitModes);
    if (at.tables.plan.trackChecks.quennaMode == 2 && pad.quennaModes) pad.quennaLocation = track.at.quenna;
    if (at.tables.hasLapChecks) pad.lapLocation = track.at.lap;
}
