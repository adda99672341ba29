// What the sections of a plan tell each other while it is read. It lives for one reading only and points into the plan's JSON.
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
    std::map<std::string, i32, std::less<>> packageNumbers;  // package id to its place in the plan

    // Requirements of single pads, by the pad's number. What a stage asks for is drawn, a manual rule was written by hand.
    std::map<i32, std::string> manualRequirements, stage1Requirements, stage2Requirements;
    PadRequirementMode padRequirementMode = PadRequirementMode::Randomized;
    struct {
        bool keys = false, gems = false, zyrox1Filler = false;
    } fixedItems;

    ItemPacks itemPacks;
    std::vector<std::string> featureTags;  // the abilities that this plan needs, in their fixed order

    i32 relicEntryCount = 0;        // races with the relic mode
    std::string guardedRelicEntry;  // the one of them that checks no tiers: it lies behind the five Gems of a vanilla hub; empty when there is none
    std::array<i64, 3> relicTierTotals{};

    std::set<i64> liveUnlockItems, weaponItems;       // racers and weapons that the seed hands out
    std::set<std::string, std::less<>> trophyTracks;  // raced for a trophy
    bool hasCupSweep = false, hasLapChecks = false, hasCrystalPickups = false, hasQuennaGoal = false;
    RoomTitles roomTitles;

    RaceTables races;
    struct {
        i64 locked = 0, remaining = 0, filler = 0;  // copies at places of their own, copies left to be found, and those of them that help nobody forward
    } items;
    Json bossTerms = Json::array();  // what the goal asks of the bosses, and its Gems

    bool isListed(i64 location) const { return std::binary_search(plan.locations.begin(), plan.locations.end(), location); }
};
