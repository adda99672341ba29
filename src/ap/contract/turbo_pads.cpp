#include "ap/contract/turbo_pads.h"

#include "ap/contract/location_catalogue.h"
#include "core/ids/level.h"

#include <algorithm>

static constexpr i32 FullBoost = 2;

TurboPads::TurboPads(const RecordIndex& tracks, const RecordIndex& packages, const Json& plan) : m_tracks(tracks), m_packages(packages) {
    const Json* capability = ContentPlan_Member(plan, "capability");
    if (!capability) return;
    m_boostsAreItems = ContentPlan_ReadIntOr(*capability, "boost_mode", 0) != 0;
    m_hardLogic = ContentPlan_ReadIntOr(*capability, "logic_difficulty", 0) == 2;
    m_finishFree = ContentPlan_Member(*capability, "finish_free");
    m_finishFloors = ContentPlan_Member(*capability, "finish_floors");
}

i32 TurboPads::Track_SuperTurboPadClass(const Json& track) const {
    using namespace ids::Level;
    if (!m_boostsAreItems) return 0;
    const Json& origin = track.at("origin");
    if (origin == VortexId) return FullBoost;
    if (origin == "retail") {
        const i32 level = ContentPlan_ReadExactInteger(track.at("retail_id"), 0, 17);
        return level == BalloonHighway || level == MalgrimKeep || (level == ZyroxOutpost && !m_hardLogic) ? FullBoost : 0;
    }
    const auto isIn = [&](const Json* list) { return list && std::ranges::find(*list, track.at("id")) != list->end(); };
    if (isIn(m_finishFree)) return 0;
    if (isIn(m_finishFloors)) return FullBoost;
    const Json* package = RecordIndex_Find(m_packages, track.at("package_id").get_ref<const std::string&>());
    const Json* measured = package ? ContentPlan_Member(package->at("capabilities"), "super_turbo_pads") : nullptr;
    return measured && *measured == false ? 0 : FullBoost;
}

i32 TurboPads::ofTrack(const Json& trackId) const {
    const Json* track = RecordIndex_Find(m_tracks, trackId.get_ref<const std::string&>());
    ContentPlan_Require(track, "a race names a track the plan does not list");
    return Track_SuperTurboPadClass(*track);
}

i32 TurboPads::ofLegs(const Json& entry, const Json& legId, bool withIt) const {
    i32 most = 0;
    for (const Json& leg : entry.at("legs")) {
        const bool isIt = leg.at("id") == legId;
        if (!isIt || withIt) most = std::max(most, ofTrack(leg.at("track_id")));
        if (isIt) return most;
    }
    ContentPlan_Require(legId.is_null(), "cup leg route names no leg of its entry");
    return most;
}

i32 TurboPads::boostBefore(const Json& entry, const Json& legId) const { return legId.is_null() ? 0 : ofLegs(entry, legId, false); }

i32 TurboPads::boostToFinish(const Json& entry, const Json& legId) const {
    if (entry.contains("legs")) return ofLegs(entry, legId, true);
    const Json* track = ContentPlan_Member(entry, "track_id");
    return track ? ofTrack(*track) : 0;
}
