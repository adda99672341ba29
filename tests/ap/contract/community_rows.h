// While a `CommunityRows` exists, the program's own lists of known tracks have rows that fit tracks of the seed maker.
#pragma once
#include "ap/contract/reviewed_tracks.h"
#include "tests/ap/contract/seed_maker.h"

class CommunityRows {
public:
    CommunityRows() {
        g_communityTables.namedBlocks = Blocks;
        g_communityTables.seatSpots = m_seats;
        g_communityTables.kestraPairs = m_kestra;
        g_communityTables.sanityCounts = m_counts;
        g_communityTables.exclusions = m_exclusions;
        g_reviewedTracks.placedLetters = m_placed;
        g_reviewedTracks.finishFloor = g_reviewedTracks.finishFree = m_plainLev;
        g_reviewedTracks.velmira = {m_catalogues, {m_ledgeLevels}};
    }
    ~CommunityRows() { g_communityTables = m_tables, g_reviewedTracks = m_reviewed; }

    // A seed with three custom tracks from the program's lists. The program takes the first one for Kestra Madness, and knows reviewed places for some of its
    // boxes.
    static seed::Switches named() {
        seed::Switches s{.tracks = 2, .customTracks = 4, .modes = seed::EveryMode, .itemsanity = true, .boxes = 8, .kestraMask = true};
        for (const int block : {0, 1, 2}) s.namedBlocks.push_back(of(Blocks[std::size_t(block)]));
        for (const int crate : {1, 4}) s.seats.push_back({crate, {i16(100 * crate), 5, -7}, 512});
        return s;
    }
    static seed::Switches ledges() {  // some box spots are on ledges, which need the strongest boost or the Mask
        return {.tracks = 1, .customTracks = 1, .namedBlocks = {of(Blocks[3])}, .boxes = 50, .boxSpots = true, .boost = 1, .blueFire = true};
    }
    static seed::Switches crates() {  // a seed whose custom track has two crates that no box may replace and that are no checks
        return {.tracks = 1, .customTracks = 1, .boxes = 10, .crateExclusions = true, .crateSanity = 5, .reviewedCrates = true};
    }

private:
    static constexpr std::array Blocks{NamedBlockRow{"pebble-run", 3, "Pebble Run"}, NamedBlockRow{"old-harbour", 0, "Old Harbour"},
                                       NamedBlockRow{"moss-gate", 9999, "Moss Gate"}, NamedBlockRow{"velmira-heights", 7, "Velmira Heights"}};
    static seed::NamedBlock of(const NamedBlockRow& row) { return {std::string(row.key), std::string(row.name), row.block}; }

    const CommunityTables m_tables = g_communityTables;
    const ReviewedTracks m_reviewed = g_reviewedTracks;
    const std::string m_lev = seed::Digest("pebble-run1.0.0.lev"), m_vrm = seed::Digest("pebble-run1.0.0.vrm"),
                      m_plainLev = seed::Digest("made-track-01.0.0.lev"), m_ledgeLev = seed::Digest("velmira-heights1.0.0.lev"),
                      m_catalogue = seed::Digest("spots of Velmira Heights");
    const std::array<SeatSpotRow, 2> m_seats{SeatSpotRow{m_lev, 1, {100, 5, -7}, 512}, SeatSpotRow{m_lev, 4, {400, 5, -7}, 512}};
    const std::array<KnownPair, 1> m_kestra{KnownPair{m_lev, m_vrm}};
    const std::array<PickupCountRow, 1> m_counts{PickupCountRow{"retail:3", {6, 3, 2}}};
    const std::array<TrackRevisionRow, 1> m_placed{TrackRevisionRow{"moss-gate", m_lev, "1.0.2"}};
    const std::array<PickupExclusionRow, 2> m_exclusions{PickupExclusionRow{m_plainLev, PickupFamily::WeaponCrate, 2, 2, {100, 0, -100}},
                                                         PickupExclusionRow{m_plainLev, PickupFamily::WeaponCrate, 2, 5, {-32768, 32767, 7}}};
    const std::array<std::string_view, 1> m_catalogues{m_catalogue}, m_ledgeLevels{m_ledgeLev};
};
