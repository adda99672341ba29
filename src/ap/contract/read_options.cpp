/*
 * Copies the optional parts of the plan's JSON into ContentPlan and refuses parts that contradict
 * each other or the envelope. A part that is absent leaves its fields as they were.
 * PlanSection_Options handles format marks, the pad client and the shop, while
 * PlanSection_Settings handles the gameplay records. The latter also collects the item packs,
 * racer unlocks and weapon items that the item ledger later expects as rows. Its order matters,
 * because the item boxes are compared with the capability record, and the encounters with the
 * bosses record, read before them.
 */
#include "ap/contract/plan_sections.h"

#include "core/ids/item.h"

namespace Items = ids::Items;
static constexpr int Weapons = 11;

void PlanSection_Options(ReaderTables& tables) {
    const Json& root = tables.root;
    ContentPlan& plan = tables.plan;
    // The type is tested as well as the value, since a JSON 1.0 would compare equal to 1.
    if (const Json* format = ContentPlan_Member(root, "room_compatibility"))
        ContentPlan_Require(format->is_number_integer() && *format == 1, "unsupported room compatibility format");
    if (const Json* structure = ContentPlan_Member(root, "adventure_structure")) {
        ContentPlan_Require(*structure == "vek_first", "adventure_structure must be vek_first when present");
        plan.vekFirst = true;
    }
    if (const Json* client = ContentPlan_Member(root, "pad_client")) ContentPlan_ReadPadClient(*client, plan.padClient);
    if (const Json* shop = ContentPlan_Member(root, "quenna_shop")) ContentPlan_ReadQuennaShop(*shop, plan.shop);
}

static void readItemPacks(ReaderTables& tables) {
    const bool hasBoxes = tables.root.contains("item_boxes"), isSpoiled = tables.envelope.spoilerItems;
    if (const Json* packs = ContentPlan_Member(tables.root, "item_packs")) tables.itemPacks = ContentPlan_ReadItemPacks(*packs, hasBoxes);
    // The two packs must be there exactly when the envelope calls for them. Spoiled items without
    // a preview pack are refused, and so is a preview pack without spoiled items. The colours pack
    // further needs item boxes and the envelope's coloured boxes.
    const bool hasPreview = tables.itemPacks.contains(Items::id(Items::WarpPadPreview)), hasColours = tables.itemPacks.contains(Items::id(Items::ApBoxColours));
    ContentPlan_Require(hasPreview == isSpoiled, "spoiler_items envelope disagrees with the plan's item_packs");
    ContentPlan_Require(hasColours == (hasBoxes && isSpoiled && tables.envelope.colouredBoxes),
                        "item_packs.ap_box_colours disagrees with the plan's coloured item boxes");
}

// Reads the section about racers, and lists the items that unlock them. The starting racer has no such item, and Zyrox has none if the seed removes Zyrox.
static void readRacers(const Json& section, ReaderTables& tables) {
    PlanRacers& racers = tables.plan.racers;
    ContentPlan_ReadRacers(section, racers);
    for (const ids::CharacterId character : ids::CharacterOfSlot) {
        const i32 racer = ids::num(character);
        const bool isTakenOut = racer == PlanRacers::Zyrox && racers.removePlayableZyrox;
        // The starting racer is compared by character number, but unlock items are numbered by
        // roster slot, hence the conversion.
        if (racer != racers.startingRacer && !isTakenOut) tables.liveUnlockItems.insert(Items::racer(ids::toSlot(character)));
    }
}

static void readItemBoxes(const Json& section, ContentPlan& plan) {
    ContentPlan_ReadItemBoxes(section, plan.boxes);
    // Both records carry this setting. It is compared only if there is a capability record, which
    // must have been read by now.
    ContentPlan_Require(!plan.capability.present || plan.boxes.shortcutKnowledge == plan.capability.shortcutKnowledge,
                        "item_boxes.shortcut_knowledge disagrees with capability.shortcut_knowledge");
}

void PlanSection_Settings(ReaderTables& tables) {
    const Json& root = tables.root;
    ContentPlan& plan = tables.plan;
    if (const Json* checks = ContentPlan_Member(root, "track_checks")) plan.trackChecks = ValidateTrackChecks(*checks);
    readItemPacks(tables);
    if (const Json* racers = ContentPlan_Member(root, "racers")) readRacers(*racers, tables);
    if (const Json* capability = ContentPlan_Member(root, "capability")) plan.capability = ValidateCapability(*capability);
    if (const Json* checks = ContentPlan_Member(root, "global_checks")) ContentPlan_ReadGlobalChecks(*checks, plan.globalChecks);
    if (const Json* boxes = ContentPlan_Member(root, "item_boxes")) readItemBoxes(*boxes, plan);
    // Weapons become items only with itemsanity, so the global checks have to be read first. The
    // loop adds Weapon0 to Weapon0 + 10.
    if (plan.globalChecks.itemsanity)
        for (int weapon = 0; weapon < Weapons; ++weapon) tables.weaponItems.insert(Items::id(Items::Weapon0 + weapon));
    if (const Json* bosses = ContentPlan_Member(root, "bosses")) plan.bosses = ValidateBosses(*bosses);
    const Json& encounters = root["encounters"];
    // The list must be empty without a bosses record and filled with one; the two sides of != are
    // equal in the refused cases.
    ContentPlan_Require(encounters.is_array() && encounters.empty() != plan.bosses.present, "encounters without the bosses record, or the reverse");
}
