// How many boosts a player needs to finish a track, if boosts are items of the seed. Some tracks have jumps that need the full boost of their super turbo pads.
#pragma once
#include "ap/contract/level_pins.h"
#include "ap/contract/plan_records.h"
#include <optional>

class TurboPads {
public:
    TurboPads(const RecordIndex& tracks, const RecordIndex& packages, const Json& plan);

    i32 Track_SuperTurboPadClass(const Json& track) const;          // boost items needed to finish the track; 0 if the seed's boosts are no items
    i32 boostBefore(const Json& entry, const Json& legId) const;    // boosts needed to finish the cup's earlier legs; null leg: 0
    i32 boostToFinish(const Json& entry, const Json& legId) const;  // boosts needed to finish the cup up to this leg; null leg: the whole entry

private:
    std::optional<i32> asReviewed(const Json& package) const;
    i32 ofLegs(const Json& entry, const Json& legId, bool withIt) const;
    i32 ofTrack(const Json& trackId) const;

    const RecordIndex &m_tracks, &m_packages;
    TrackRulings m_rulings;
    bool m_boostsAreItems = false, m_hardLogic = false;
    const Json *m_finishFree = nullptr, *m_finishFloors = nullptr;  // ids of tracks that need no boost (m_finishFree) or the full boost (m_finishFloors)
};
