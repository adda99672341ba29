// Rows about tracks of the community, as long as this lives. They speak of the first packages that the seed maker makes.
#pragma once
#include "ap/contract/reviewed_tracks.h"
#include "tests/ap/contract/seed_maker.h"

class CommunityRows {
public:
    CommunityRows() : m_before(g_communityTables), m_reviewed(g_reviewedTracks) {
        g_communityTables.namedBlocks = m_blocks;
        g_communityTables.seatSpots = m_seats;
        g_communityTables.kestraPairs = m_kestra;
        g_communityTables.sanityCounts = m_counts;
        g_communityTables.exclusions = m_exclusions;
        g_reviewedTracks.placedLetters = m_placed;
    }
    ~CommunityRows() { g_communityTables = m_before, g_reviewedTracks = m_reviewed; }

    // Three named tracks; the first has seats for boxes and is the Kestra Mask's.
    static seed::Switches switches() {
        seed::Switches s;
        s.tracks = 2, s.customTracks = 4, s.modes = seed::EveryMode, s.boxes = 8, s.itemsanity = s.kestraMask = true;
        for (const NamedBlockRow& row : Blocks) s.namedBlocks.push_back({std::string(row.key), std::string(row.name), row.block});
        for (const int crate : {1, 4}) s.seats.push_back({crate, {i16(100 * crate), 5, -7}, 512});
        return s;
    }

private:
    static constexpr std::array Blocks{NamedBlockRow{"pebble-run", 3, "Pebble Run"}, NamedBlockRow{"old-harbour", 0, "Old Harbour"},
                                       NamedBlockRow{"moss-gate", 9999, "Moss Gate"}};
    const CommunityTables m_before;
    const ReviewedTracks m_reviewed;
    const std::string m_lev = seed::Digest("pebble-run1.0.0.lev"), m_vrm = seed::Digest("pebble-run1.0.0.vrm");
    const std::array<NamedBlockRow, 3> m_blocks = Blocks;
    const std::array<SeatSpotRow, 2> m_seats{SeatSpotRow{m_lev, 1, {100, 5, -7}, 512}, SeatSpotRow{m_lev, 4, {400, 5, -7}, 512}};
    const std::array<KnownPair, 1> m_kestra{KnownPair{m_lev, m_vrm}};
    const std::array<PickupCountRow, 1> m_counts{PickupCountRow{"retail:3", {6, 3, 2}}};
    const std::array<TrackRevisionRow, 1> m_placed{TrackRevisionRow{"moss-gate", m_lev, "1.0.2"}};
    const std::string m_reviewedLev = seed::Digest("moss-gate1.0.2.lev");
    const std::array<PickupExclusionRow, 1> m_exclusions{PickupExclusionRow{m_reviewedLev, PickupFamily::WeaponCrate, 2, 3, {1, 2, 3}}};
};
