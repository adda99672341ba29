// Tables that are shared while a seed's plan is read. Some of them point into the plan's JSON.
#pragma once
#include "ap/contract/content_plan_reader.h"
#include "ap/contract/plan_records.h"
#include "ap/contract/plan_texts.h"
#include "ap/contract/race_tables.h"
#include <algorithm>

enum class PadRequirementMode { Vanilla, Randomized, RandomWithoutFourKeys };

struct ReaderTables {
    ReaderTables(const Json& document, ContentPlan& filled, const PlanEnvelope& options) : root(document), plan(filled), envelope(options) {}

    const Json& root;
    ContentPlan& plan;
    const PlanEnvelope& envelope;

    RecordIndex packages, tracks, entries, pads, requirements;
    std::map<std::string, i32, std::less<>> packageNumbers;  // package id to its index in `ContentPlan::packages`

    // Requirement ids by pad number. manual: written by a player; stage1: written by the generator; stage2: for races after the pad's first one.
    std::map<i32, std::string> manualRequirements, stage1Requirements, stage2Requirements;
    PadRequirementMode padRequirementMode = PadRequirementMode::Randomized;
    struct {
        bool keys = false, gems = false, zyrox1Filler = false;
    } fixedItems;

    ItemPacks itemPacks;
    std::vector<std::string> featureTags;  // features that the plan needs, in their fixed order

    i32 relicEntryCount = 0;        // number of Relic Races
    std::string guardedRelicEntry;  // id of the entry whose Relic Race must not have checks for relics; empty: there is no such entry
    std::array<i64, 3> relicTierTotals{};

    std::set<i64> liveUnlockItems, weaponItems;       // items that unlock racers and weapons in this seed
    std::set<std::string, std::less<>> trophyTracks;  // ids of tracks that have a Trophy Race on a pad of their own
    bool hasCupSweep = false, hasLapChecks = false, hasCrystalPickups = false, hasQuennaGoal = false;
    RoomTitles roomTitles;

    RaceTables races;
    struct {
        // Copies of items. locked: fixed to a location; remaining: at random locations, without traps and plain filler; filler: item packs and surface items
        // among `remaining`.
        i64 locked = 0, remaining = 0, filler = 0;
    } items;
    Json bossTerms = Json::array();  // the goal's conditions about bosses and Gems, which Zyrox's races may require, too

    bool isListed(i64 location) const { return std::binary_search(plan.locations.begin(), plan.locations.end(), location); }
};
