/*
 * Turns a track id into a cup leg. `CupLeg_Resolve` finds the track's record, sets the leg's id
 * and name, and picks a resolver by the record's `origin`; the resolver compares the record with
 * what is known about that kind of track. A custom track must also agree with its package, and may
 * claim its title in the shared `RoomTitles`, so a call can change the context. Laps and location
 * are read at the end, in the same way for all origins.
 */
#include "ap/contract/cup_leg.h"

#include "ap/contract/admission.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/plan_records.h"
#include "ap/contract/plan_texts.h"
#include "ap/contract/track_origin.h"

#include <algorithm>

namespace {

void resolveRetail(const Json& track, PlanCupLeg& leg) {
    ContentPlan_CheckRecordFields(track, {"id", "origin", "retail_id", "display_name", "laps", "modes", "capabilities", "field_size"});
    // The range makes the number a valid index of `LevelTable` below. For retail_id 3, the track
    // id must be "retail:3".
    leg.retailId = ContentPlan_ReadExactInteger(track["retail_id"], 0, 17);
    ContentPlan_Require(leg.trackId == "retail:" + std::to_string(leg.retailId) &&
                            track["display_name"] == ids::LevelTable[static_cast<std::size_t>(leg.retailId)].title && track["laps"] == 3,
                        "a retail cup leg is not a race track or its metadata differs");
}

// Takes a copy of the record, so that the plan's own record stays as it is. The two lap counts are
// read but not kept: the leg gets its laps from `laps`.
void resolveVortex(Json track, PlanCupLeg& leg) {
    i32 standaloneLaps = 0, relicLaps = 0;
    ContentPlan_ReadVortexLaps(track, standaloneLaps, relicLaps);
    ContentPlan_CheckRecordFields(track, {"id", "origin", "package_id", "display_name", "laps", "modes", "capabilities", "field_size"});
    ContentPlan_Require(leg.trackId == VortexId && track["display_name"] == VortexName && track["laps"] == VortexLaps, "Malgrim Vortex metadata mismatch");
    leg.vortex = true;
}

void resolveCustom(const CupLegContext& context, const Json& track, PlanCupLeg& leg) {
    // Optional members are taken out of a copy, so that the rest can be compared with one fixed
    // list of fields. Letters are removed only if there is a "named_block"; without one they stay
    // in and count as extra fields.
    Json core = track;
    const Json* block = ContentPlan_Member(track, "named_block");
    core.erase("room_title");
    if (block)
        for (const char* name : {"named_block", "letters", "placed_letters"}) core.erase(name);
    ContentPlan_CheckRecordFields(core, {"id", "origin", "package_id", "custom_slot", "display_name", "laps", "modes", "capabilities", "field_size"});

    const auto package = std::ranges::find(context.packages, core["package_id"].get_ref<const std::string&>(), &PlanPackage::id);
    // Must come before the next check, which dereferences `package`.
    ContentPlan_Require(core["origin"] == "custom" && package != context.packages.end(), "unsupported custom origin or package");
    ContentPlan_Require(leg.trackId == package->trackId() && core["display_name"] == package->displayName &&
                            ContentPlan_ReadExactInteger(core["laps"], 1, 7) == package->laps,
                        "custom metadata mismatch");
    ContentPlan_Require(package->offers & PackageOffer::Arcade, "a custom cup leg needs the arcade capability");
    // An index into `context.packages`, so it fits the plan's list only if that span has the same
    // order.
    leg.packageIndex = static_cast<i32>(package - context.packages.begin());
    leg.customSlot = ContentPlan_ReadExactInteger(core["custom_slot"], 1, ids::Loc::CustomSlots);

    const Json* title = ContentPlan_Member(track, "room_title");
    ContentPlan_Require(!title || (title->is_string() && ContentPlan_IsRoomTitle(leg.name)), "invalid room title");
    if (!block) {
        // Without a "named_block", the title must be claimed for this track id. With one, it has
        // to agree with the registry instead.
        ContentPlan_ClaimRoomTitle(context.titles, leg.name, leg.trackId);
        return;
    }
    leg.namedBlock = ContentPlan_ReadExactInteger(*block, 0, ids::Loc::NamedBlocks - 1);
    ContentPlan_Require(title && NamedBlock_Agrees(package->contentId, leg.namedBlock, leg.name), "named block does not match this build's registry");
}

}  // namespace

PlanCupLeg CupLeg_Resolve(const CupLegContext& context, std::string_view trackId) {
    const Json* track = RecordIndex_Find(context.tracks, trackId);
    ContentPlan_Require(track, "a cup leg names a track the plan does not list");
    PlanCupLeg leg;
    leg.trackId = trackId;
    // Set before a resolver runs, because `resolveCustom` checks and claims this name.
    leg.name = Track_RoomTitle(*track);
    const Json& origin = track->at("origin");
    // An origin that is neither of the first two ends up in `resolveCustom`, which refuses
    // everything but "custom".
    if (origin == "retail")
        resolveRetail(*track, leg);
    else if (origin == VortexId)
        resolveVortex(*track, leg);
    else
        resolveCustom(context, *track, leg);
    leg.laps = ContentPlan_ReadExactInteger((*track)["laps"], 1, 7);
    leg.location = Track_Locations(*track).cupLeg;
    return leg;
}
