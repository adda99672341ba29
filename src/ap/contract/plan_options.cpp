/*
 * Reads the small option sections of a plan into plain structs and refuses a section that breaks a
 * rule. The pad, shop and racer sections go through a table that gives each member's name, its
 * rule and the field that receives it; conditions that the table leaves open are checked in code
 * beside it. Global checks and item packs are walked by hand, since there a member's presence is
 * what grants something. The functions share no state, so they can run in any order.
 */
#include "ap/contract/plan_options.h"

#include "ap/contract/plan_records.h"
#include "core/ids/item.h"

using ids::Items::id;

static constexpr i32 PhysicalPads = 27;

static const PlanField<PlanPadClient> PadClientFields[] = {
    {"race_type_selector", rule::word("productive", "always"), &PlanPadClient::raceTypeAlways, "pad_client.race_type_selector must be always or productive"},
    {"tracker_pad_launch", rule::flag, &PlanPadClient::trackerPadLaunch, "pad_client.tracker_pad_launch must be true or false"},
};

static const PlanField<PlanQuennaShop> QuennaShopFields[] = {
    {"slots", rule::integer(1, 25), &PlanQuennaShop::slots},
    {"prices", rule::integer(25, 400), &PlanQuennaShop::price},
    {"progression", rule::word("allowed", "excluded"), &PlanQuennaShop::progressionExcluded, "quenna_shop.progression must be allowed or excluded"},
    {"hints", rule::flag, &PlanQuennaShop::hints, "quenna_shop.hints must be true or false"},
    {"logic_scale", rule::any, {}, "", Presence::Optional},
};

static const PlanField<PlanRacers> RacerFields[] = {
    {"starting_character", rule::integer(0, PlanRacers::Zyrox), &PlanRacers::startingRacer},
    {"remove_playable_zyrox", rule::flag, &PlanRacers::removePlayableZyrox, "racers.remove_playable_zyrox must be true or false"},
    {"requested_locks", rule::any},
};

// The items must differ from each other, because ContentPlan_ReadItemPacks finds unknown names by
// comparing the number of stored packs with the size of the section.
static constexpr struct {
    const char* name;
    i64 item;
    bool isCounted;  // true: the seed gives the number of copies; false: one copy or none
} Packs[] = {
    {"progressive_starting_quenna", id(ids::Items::StartQuenna), true},
    {"turbo_grant", id(ids::Items::TurboGrant), false},
    {"kestra_helper", id(ids::Items::KestraHelper), false},
    {"warp_pad_preview", id(ids::Items::WarpPadPreview), false},
    {"ap_box_colours", id(ids::Items::ApBoxColours), false},
};

void ContentPlan_ReadPadClient(const Json& section, PlanPadClient& client) {
    ContentPlan_ReadRecord(section, PadClientFields, client);
    client.present = true;
}

void ContentPlan_ReadQuennaShop(const Json& section, PlanQuennaShop& shop) {
    // Only the range is enforced: the result is dropped, and the table accepts any value for this
    // member and has no field to store it in.
    if (const Json* scale = ContentPlan_Member(section, "logic_scale")) ContentPlan_ReadExactInteger(*scale, 25, 400);
    ContentPlan_ReadRecord(section, QuennaShopFields, shop);
}

void ContentPlan_ReadRacers(const Json& section, PlanRacers& racers) {
    ContentPlan_ReadRecord(section, RacerFields, racers);
    racers.present = true;
    // This compares two members, so it has to wait until the whole record has been read.
    ContentPlan_Require(!racers.removePlayableZyrox || racers.startingRacer != PlanRacers::Zyrox, "Zyrox cannot be removed and be the starting racer");
    // The table lets any value through here, so this call is what enforces whole numbers from 0 to
    // 27.
    racers.requestedLocks = ContentPlan_ReadExactInteger(section.at("requested_locks"), 0, PhysicalPads);
}

void ContentPlan_ReadGlobalChecks(const Json& section, PlanGlobalChecks& checks) {
    ContentPlan_Require(section.is_object() && !section.empty() && section.size() <= 2, "global_checks must be a nonempty record");
    for (const auto& [name, value] : section.items()) {
        ContentPlan_Require(name == "itemsanity" || name == "hit_character", "unknown global_checks field");
        // An explicit false is refused, not read as "off"; a check is switched off by leaving it
        // out. That is why presence alone decides the values below.
        ContentPlan_Require(value == true, "global_checks entries must be true when present");
    }
    checks = {.itemsanity = section.contains("itemsanity"), .hitCharacter = section.contains("hit_character")};
}

ItemPacks ContentPlan_ReadItemPacks(const Json& section, bool hasItemBoxes) {
    ContentPlan_Require(section.is_object() && !section.empty() && section.size() <= std::size(Packs), "item_packs must be a nonempty record");
    ItemPacks packs;
    for (const auto& pack : Packs) {
        const Json* value = ContentPlan_Member(section, pack.name);
        if (!value) continue;
        if (!pack.isCounted) ContentPlan_Require(*value == true, "item_packs grants must be true when present");
        packs[pack.item] = pack.isCounted ? ContentPlan_ReadExactInteger(*value, 1, 10) : 1;
    }
    // Each known name adds one entry to `packs`, so an unknown one leaves it smaller: turbo_grant
    // beside a misspelt name gives 1 pack for 2 members.
    ContentPlan_Require(packs.size() == section.size(), "unknown item_packs field");
    const bool hasColours = section.contains("ap_box_colours");
    ContentPlan_Require(!hasColours || (section.contains("warp_pad_preview") && hasItemBoxes),
                        "item_packs.ap_box_colours needs warp_pad_preview and item boxes");
    return packs;
}
