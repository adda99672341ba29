/*
 * Chooses a track's locations by its origin, then by its named block, and falls back to its custom
 * slot.
 */
#include "ap/contract/track_origin.h"

#include "ap/contract/plan_json.h"

TrackLocations Track_Locations(const Json& track) {
    const std::string& origin = track.at("origin").get_ref<const std::string&>();
    if (origin == "retail") return TrackLocations_OfRetail(ContentPlan_ReadExactInteger(track.at("retail_id"), 0, 17));
    if (origin == VortexId) return TrackLocations_OfVortex();
    // A named block wins over a custom slot. Blocks count from 0, slots from 1. Without "letters"
    // the block uses "VEK".
    if (const Json* block = ContentPlan_Member(track, "named_block")) {
        const Json* letters = ContentPlan_Member(track, "letters");
        ContentPlan_Require(!letters || letters->get_ref<const std::string&>().size() == 3, "invalid origin letter code");
        return TrackLocations_OfBlock(ContentPlan_ReadExactInteger(*block, 0, ids::Loc::NamedBlocks - 1),
                                      letters ? std::string_view(letters->get_ref<const std::string&>()) : "VEK");
    }
    return TrackLocations_OfSlot(ContentPlan_ReadExactInteger(track.at("custom_slot"), 1, ids::Loc::CustomSlots));
}

// The reference points into `track`, without a copy, so the record must outlive it.
const std::string& Track_RoomTitle(const Json& track) {
    const Json* title = ContentPlan_Member(track, "room_title");
    return (title ? *title : track.at("display_name")).get_ref<const std::string&>();
}
