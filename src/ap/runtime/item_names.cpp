/*
 * Turns item ids into short capital names, and builds the list of named checks for a pad or a boss
 * encounter. An item's name comes from a table of id ranges, and an empty result sends the caller
 * to another source. Check lists are built by going through the locations in a content plan record
 * and passing each one to `NamedLocationList_Add`. That function alone decides whether an entry
 * goes in, so the builders can pass locations that the seed doesn't have. The order of the calls
 * matters, because the first name for a location wins and a full list takes no more.
 */
#include "ap/runtime/item_names.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "core/text.h"
#include <algorithm>

using namespace ids;

namespace {
constexpr const char* Stats[] = {"BOOST+", "SPEED+", "ACCEL+", "TURN+"};
constexpr std::string_view Letters = "VEK";
constexpr i32 LettersOfTrack = 3;

// Changes ASCII letters only and doesn't depend on the locale; other bytes stay as they are.
std::string upper(std::string text) {
    for (char& c : text)
        if (c >= 'a' && c <= 'z') c = char(c - 'a' + 'A');
    return text;
}

// Letters run fastest within a range: n = 5 is 5 % 3 = 2, so "K", and the caller gets the track
// from 5 / 3 = 1.
std::string letterOf(i64 n, const std::string& track) { return std::string(1, Letters[std::size_t(n % LettersOfTrack)]) + ": " + track; }
std::string trackOf(i32 apTrack) { return upper(std::string(LevelTable[std::size_t(LevelOfApTrack[std::size_t(apTrack)])].title)); }

// `first` and `last` are both inside the range. `name` gets the distance from `first`, not the
// offset itself. It is a plain function pointer, so the lambdas in the table can't capture
// anything.
struct NamedRange {
    i32 first, last;  // offsets from Items::Base
    std::string (*name)(i32 n);
};
// Racer stats take 4 offsets for each roster slot: n = 6 is slot 1 with Stats[2], "ACCEL+". The 48
// track letters cover AP tracks 0 to 15, and the 6 venue letters continue with tracks 16 and 17.
constexpr NamedRange Ranges[] = {
    {Items::SharedCapability0, Items::SharedCapability0 + 3, [](i32 n) { return std::string(Stats[n]); }},
    {Items::RacerCapability0, Items::RacerCapability0 + 63, [](i32 n) { return std::string(info(toCharacter(RosterSlot(n / 4))).name) + ' ' + Stats[n % 4]; }},
    {Items::StartQuenna, Items::StartQuenna, [](i32) { return std::string("START QUENNA+"); }},
    {Items::Letter0, Items::Letter0 + 47, [](i32 n) { return letterOf(n, trackOf(n / LettersOfTrack)); }},
    {Items::VenueLetter0, Items::VenueLetter0 + 5, [](i32 n) { return letterOf(n, trackOf(16 + n / LettersOfTrack)); }},
    {Items::VortexLetter0, Items::VortexLetter0 + 2, [](i32 n) { return letterOf(n, "MALGRIM VORTEX"); }},
};

// The index is the rung in `podiumLocations`, so the order here must match the order there.
constexpr const char* Places[] = {"HELD 1ST", "HELD 3RD", "HELD 5TH", "FINISH ON PODIUM", "FINISH (ANY POSITION)"};
constexpr const char* TenQuenna = "REACH 10 QUENNA";

const PlanPad* standalonePad(const PlanCupLeg& leg) { return leg.standalonePad < 0 ? nullptr : ContentPlan_GetTrackRecord(leg.standalonePad); }

// A leg can have checks of its own and also a pad where the same track is raced alone. Both sets
// get the same names; they stay apart because duplicates are judged by location, not by name.
void addLegChecks(const PlanCupLeg& leg, ApCheckList& list) {
    const PlanPad* const own = standalonePad(leg);
    for (std::size_t rung = 0; rung < std::size(Places); ++rung) {
        NamedLocationList_Add(list, leg.podiumLocations[rung], Places[rung]);
        if (own) NamedLocationList_Add(list, own->podiumLocations[rung], Places[rung]);
    }
    NamedLocationList_Add(list, leg.lapLocation, "COMPLETE ONE LAP");
    NamedLocationList_Add(list, leg.quennaLocation, TenQuenna);
    if (own) NamedLocationList_AddEntryBoxes(*own, list);
}

void addCupChecks(const PlanPad& pad, i32 chosen, ApCheckList& list) {
    NamedLocationList_Add(list, pad.winLocation, pad.gemPad ? "GEM CUP WIN" : "CUP WIN");
    NamedLocationList_Add(list, pad.sweepLocation, "CUP: WIN ALL LEGS");
    for (std::size_t leg = 0; leg < pad.legs.size(); ++leg)
        NamedLocationList_Add(list, pad.legs[leg].location, "LEG " + std::to_string(leg + 1) + " WIN: " + pad.legs[leg].name);
    // A `chosen` outside the cup's legs, such as -1, leaves just the checks of the whole cup.
    if (chosen >= 0 && chosen < i32(pad.legs.size())) addLegChecks(pad.legs[std::size_t(chosen)], list);
}

void addTrackChecks(const PlanPad& pad, ApCheckList& list) {
    // A crystal target marks an arena, whose main check is the crystal challenge instead of the
    // trophy race.
    const bool isArena = pad.crystalTarget > 0;
    NamedLocationList_Add(list, isArena ? pad.crystalLocation : pad.winLocation, isArena ? "CRYSTAL CHALLENGE" : "TROPHY RACE");
    NamedLocationList_Add(list, pad.vekLocation, "VEK TOKEN CHALLENGE");
    constexpr const char* Tiers[] = {"SAPPHIRE TIME TRIAL", "GOLD TIME TRIAL", "PLATINUM TIME TRIAL"};
    for (std::size_t tier = 0; tier < std::size(Tiers); ++tier) NamedLocationList_Add(list, pad.relicTiers[tier], Tiers[tier]);
    for (std::size_t rung = 0; rung < std::size(Places); ++rung) NamedLocationList_Add(list, pad.podiumLocations[rung], Places[rung]);
    NamedLocationList_Add(list, pad.perfectLocation, "RELIC RACE PERFECT");
    NamedLocationList_Add(list, pad.lapLocation, "COMPLETE ONE LAP");
    NamedLocationList_Add(list, pad.quennaLocation, TenQuenna);
    for (i32 i = 0; i < pad.crystalCount; ++i) NamedLocationList_Add(list, pad.crystalLocations[std::size_t(i)], "CRYSTAL " + std::to_string(i + 1));
    // Another set of letters replaces V, E, K only if it has exactly three, since the loop below
    // reads three.
    const std::string_view letters = pad.originLetters.size() == LettersOfTrack ? std::string_view(pad.originLetters) : Letters;
    for (std::size_t i = 0; i < LettersOfTrack; ++i) NamedLocationList_Add(list, pad.letterLocations[i], std::string("LETTER ") + letters[i]);
    // Item boxes come last, so they are the first to be left out when the list reaches its limit.
    NamedLocationList_AddEntryBoxes(pad, list);
}
}  // namespace

std::string ApItem_FormatName(i64 item) {
    const i64 offset = item - Items::Base;
    // The comparison is done in i64, so an id far outside the table can't wrap into a range.
    // Narrowing to i32 below is harmless once a row has matched.
    const auto* const range = std::ranges::find_if(Ranges, [offset](const NamedRange& row) { return offset >= row.first && offset <= row.last; });
    return range == std::end(Ranges) ? std::string() : range->name(i32(offset) - range->first);
}

void NamedLocationList_Add(ApCheckList& list, i64 location, std::string name) {
    constexpr std::size_t LongestName = 191;
    if (location <= 0 || list.size() >= MostNamedLocations || !ApSession_IsSlotLocation(location)) return;
    // The first name stays: a later call with the same location changes nothing.
    if (std::ranges::find(list, location, &NamedLocation::location) != list.end()) return;
    // Without the minimum, `resize` would fill a shorter name up with null characters.
    name.resize(std::min(name.size(), LongestName));
    list.push_back({location, std::move(name)});
}

void NamedLocationList_AddEntryBoxes(const PlanPad& pad, ApCheckList& list) {
    for (i32 i = 0; i < pad.boxCount; ++i) {
        const i32 number = pad.boxSpotNumbers[std::size_t(i)];
        // A box without a spot number is named by its place in the list: index 4 with number 0
        // gives "ITEM BOX 5".
        NamedLocationList_Add(list, pad.boxLocations[std::size_t(i)], "ITEM BOX " + std::to_string(number ? number : i + 1));
    }
}

ApCheckList ApCheck_BuildPadCheckList(const PlanPad& pad, i32 leg) {
    ApCheckList list;
    if (pad.isCup)
        addCupChecks(pad, leg, list);
    else
        addTrackChecks(pad, list);
    return list;
}

ApCheckList ApCheck_BuildBossCheckList(i32 encounter) {
    ApCheckList list;
    if (!ContentPlan_IsBound() || encounter < 0 || encounter >= PlanEncounter::Count) return list;
    const PlanEncounter& boss = ContentPlan_Get().encounters[std::size_t(encounter)];
    // Relies on the order of the encounters: those before Zyrox are boss races, and what follows
    // Zyrox is the final challenge.
    const char* const name = encounter < PlanEncounter::Zyrox    ? "BOSS RACE"
                             : encounter == PlanEncounter::Zyrox ? "ZYROX'S CHALLENGE"
                                                                 : "ZYROX'S FINAL CHALLENGE";
    NamedLocationList_Add(list, Loc::boss(encounter), name);
    NamedLocationList_Add(list, boss.lapLocation, "COMPLETE ONE LAP");
    NamedLocationList_Add(list, boss.quennaLocation, TenQuenna);
    return list;
}
