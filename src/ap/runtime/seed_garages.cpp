/*
 * Decides which race a boss garage offers, whether its door is open, and how the game words both.
 * Most functions start from `encounterOf`, which finds the seed's encounter for a garage and, for
 * Zyrox, first asks whether his Final Challenge is next. Doors then compare what the player holds
 * with the needs in the plan, and the text functions describe the same rules. Without a bound
 * seed, the usual boss levels and the default needs apply. No results are stored here: each call
 * works from the current plan and session.
 */
#include "ap/runtime/seed_garages.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/entry_progress.h"
#include "ap/contract/location_catalogue.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/goal.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/requirement_text.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "game/asks/checks.h"
#include "game/asks/seed_races.h"
#include "game/engine/text/game_text.h"
#include "tracks/runtime/active_track.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 Zyrox = i32(BossId::Zyrox), AnyTier = 3;

const PlanEncounter* encounterOf(i32 garage) {
    if (!ContentPlan_IsBound() || garage < 0 || garage >= GarageCount) return nullptr;
    // Zyrox has two encounters behind one garage. Because this asks `ApRace_IsFinalNext`, neither
    // that function nor `ApGoal_FinalOpen` may call `encounterOf` for Zyrox, or the calls would
    // never end.
    const i32 number = garage == Zyrox && ApRace_IsFinalNext() ? PlanEncounter::ZyroxFinal : garage;
    const PlanEncounter& encounter = ContentPlan_Get().encounters[std::size_t(number)];
    return encounter.present ? &encounter : nullptr;
}

// Only the first `BossCups` garages can have a cup in place of a single race. Null: the garage has
// none.
const PlanPad* cupOf(i32 garage) { return garage < ContentPlan::BossCups ? ContentPlan_GetTrackRecord(PadNumber::Garage0 + garage) : nullptr; }
// Serves both encounters and cup legs. A negative `retailId` means a custom track, which runs in
// the host level.
template <class Place> i32 levelOf(const Place& place) {
    return place.vortex ? i32(Level::ZyroxOutpost) : place.retailId >= 0 ? place.retailId : CustomTrackHost;
}
bool lacksTrack(i32 garage) { return encounterOf(garage) && ApCup_RaceTrackForLeg(garage) < 0; }

// The held number is capped for display: 6 keys of 4 needed reads "KEYS 4/4".
std::string part(const char* name, i64 held, i64 needed) {
    return std::string(name) + ' ' + std::to_string(std::min(held, needed)) + '/' + std::to_string(needed);
}

// The defaults are the needs without a seed: four keys and nothing else.
struct ZyroxNeeds {
    i32 keys = 4, bosses = 0, gems = 0;
    bool relics = false;
};
ZyroxNeeds zyroxNeeds(bool isFinal) {
    if (!ContentPlan_IsBound()) return {};
    const ContentPlan& plan = ContentPlan_Get();
    ZyroxNeeds needs{.keys = plan.goal.zyroxKeys};
    const i32 goal = plan.bosses.zyroxGoal;
    // With goal 1, bosses and gems are needed for whichever race the garage offers. With
    // `ZyroxBoth` they are needed for the final only, so the first race asks just for keys.
    if (goal == 1 || (isFinal && goal == PlanBosses::ZyroxBoth)) {
        needs.bosses = plan.bosses.bossesRequired;
        needs.gems = plan.goal.zyroxAsksGems ? plan.goal.gemCount : 0;
    }
    needs.relics = isFinal && plan.bosses.zyroxFinalCount > 0;
    return needs;
}

i32 sapphiresWon() {
    i32 count = 0;
    for (i32 level = 0; level < ApTrackCount; ++level) count += RewardBit_IsDone(RewardBit::relic(0, level));
    return count;
}
bool isBeaten(i32 garage) { return ApSession_GetBossWonBits() >> garage & 1; }
bool isFinalWon() { return ApSession_GetBossWonBits() & ApGoal_FinalBeaten; }
i32 bossWins() { return ApBoss_CountWins(ApSession_GetBossWonBits()); }
i32 gemColours() { return ContentPlan_CountGoalKindsMet(ApItems_Gems()); }

bool areMet(const ZyroxNeeds& needs) {
    // A need of 0 is met by any count, so needs that the seed doesn't set never block the door.
    return ApItems_KeysHeld() >= needs.keys && bossWins() >= needs.bosses && gemColours() >= needs.gems &&
           (!needs.relics || ApItems_HasFinalRelics(sapphiresWon()));
}

std::string relicLine(const PlanBosses& bosses) {
    static constexpr const char* Names[] = {"SAPPHIRE", "GOLD", "PLATINUM", "BEST RELIC", "RELICS"};
    // Rules 0 to 2 name one tier, 3 takes the best single tier and 4 counts relics of all tiers.
    // Clamping keeps other values inside `Names`.
    const i32 rule = std::clamp(bosses.zyroxFinalUnlock, 0, AnyTier + 1);
    i32 held = ApItems_CountRelics(rule < AnyTier ? rule : rule == AnyTier ? 0 : -1);
    // For the best-tier rule, counts aren't added up: 2 sapphire, 5 gold and 1 platinum relics
    // give 5.
    for (i32 tier = 1; rule == AnyTier && tier < AnyTier; ++tier) held = std::max(held, ApItems_CountRelics(tier));
    return part(Names[rule], held, bosses.zyroxFinalCount);
}

std::string qualifierOf(const PlanGarageRule& rule) {
    static constexpr const char *Colours[] = {"Red ", "Green ", "Blue ", "Yellow ", "Purple "}, *Tiers[] = {"Sapphire ", "Gold ", "Platinum "};
    // A negative family means that any colour or tier counts, so the noun stands alone.
    if (rule.family < 0) return {};
    return rule.kind == RequirementKind::RelicTier ? Tiers[rule.family % 3] : Colours[rule.family % 5];
}

std::string nounOf(const PlanGarageRule& rule) {
    // Rows follow the requirement's kind; the second column is the plural, also used for a count
    // of 0. Some nouns appear twice because kinds with a colour or tier share the word and get
    // their adjective from `qualifierOf`.
    static constexpr const char* Nouns[][2] = {{"", ""},
                                               {"Trophy", "Trophies"},
                                               {"Key", "Keys"},
                                               {"VEK Token", "VEK Tokens"},
                                               {"Relic", "Relics"},
                                               {"Gem", "Gems"},
                                               {"VEK Token", "VEK Tokens"},
                                               {"Relic", "Relics"},
                                               {"Gem", "Gems"}};
    return Nouns[rule.kind][rule.count != 1];
}

i32 heldFor(const PlanGarageRule& rule) { return ApProgress_CountForRequirement(rule.kind, rule.family, ApEntry_Progress()); }

std::string missingTrack(i32 garage) {
    // Dereferenced without a test: call this only after `lacksTrack` has returned true for the
    // garage.
    const PlanEncounter& encounter = *encounterOf(garage);
    // A package, the vortex or a cup means that the plan names a track whose files aren't there.
    // Otherwise the plan has no track to offer, and the reason for the refusal is shown.
    if (encounter.packageIndex >= 0 || encounter.vortex || cupOf(garage)) return "Boss track files missing: see OPTIONS > Mods";
    const std::string& refusal = ContentPlan_GetRefusalText();
    return "Boss track refused: " + (refusal.empty() ? "update the client" : refusal);
}
}  // namespace

i32 ApCup_RaceTrackForLeg(i32 garage) {
    if (garage < 0 || garage >= GarageCount) return -1;
    const PlanEncounter* const encounter = encounterOf(garage);
    // No encounter has two meanings. If the seed sets its own bosses, the garage has no race (-1);
    // otherwise the boss keeps his usual level.
    if (!encounter) return ContentPlan_IsBound() && ContentPlan_Get().bosses.present ? -1 : LevelOfBoss[std::size_t(garage)];
    // A cup returns the level of its first leg, and only if `RaceEntry_HasTracks` accepts the cup
    // as a whole.
    if (const PlanPad* const cup = cupOf(garage)) return RaceEntry_HasTracks(*cup) ? levelOf(cup->legs[0]) : -1;
    return RaceEntry_HasTrack(*encounter) ? levelOf(*encounter) : -1;
}

bool ApCup_IsLegUnlocked(i32 garage) {
    // Zyrox has needs of his own instead of a garage rule, so he must branch off before the rules
    // are indexed.
    if (garage == Zyrox) return ApDoor_IsKeyRequirementMet();
    if (!encounterOf(garage) || ApCup_RaceTrackForLeg(garage) < 0) return false;
    const PlanGarageRule& rule = ContentPlan_Get().goal.garages[std::size_t(garage)];
    // Kind 0 means that the garage asks for nothing.
    return rule.kind == 0 || heldFor(rule) >= rule.count;
}

bool ApDoor_IsKeyRequirementMet() {
    const bool isOff = ContentPlan_IsBound() && ContentPlan_Get().bosses.zyroxGoal == PlanBosses::ZyroxOff;
    // Having every item isn't enough: the door also stays shut while the track of the race on
    // offer is unavailable.
    return !isOff && ApCup_RaceTrackForLeg(Zyrox) >= 0 && areMet(zyroxNeeds(ApRace_IsFinalNext()));
}

bool ApBoss_IsWanted(i32 garage) {
    constexpr i32 HisChallenge = 1;  // value of `zyroxGoal`: Zyrox's first race must be won
    const PlanBosses& bosses = ContentPlan_Get().bosses;
    if (!ContentPlan_IsBound()) return false;
    // With both races as the goal, winning the first doesn't end the need for Zyrox; only the
    // final win does.
    if (garage == Zyrox && bosses.zyroxGoal == PlanBosses::ZyroxBoth) return !isFinalWon();
    // Other bosses are wanted until enough have been won. If three are required and two are won,
    // each unbeaten one is still wanted; after the third win, none is.
    return !isBeaten(garage) && (garage == Zyrox ? bosses.zyroxGoal == HisChallenge : bossWins() < bosses.bossesRequired);
}

// Without a seed, `zyroxNeeds` asks for no relics, so the relic rule is tested separately here.
bool ApGoal_FinalOpen() { return areMet(zyroxNeeds(true)) && (ContentPlan_IsBound() || ApItems_HasFinalRelics(sapphiresWon())); }

// In a seed, another player may have collected the race's check, so the player must also have beaten Zyrox.
static bool isZyroxDone() { return RewardBit_IsDone(RewardBit::FinalBoss) && (!ContentPlan_IsBound() || isBeaten(Zyrox)); }

// Some checks only Zyrox's first race gives: the win itself, and what can be collected on its track. The garage offers that race while such checks are in
// reach, and the Final Challenge isn't or has nothing left to win.
static bool isFirstRaceNeeded() {
    const auto isInReach = [](i64 location) { return ApLogic_LocationStatus(location) != LogicStatus::OutOfLogic; };
    const auto isLeft = [&](i64 location) { return ApSession_IsLocationOpen(location) && isInReach(location); };
    // Two lists of locations: those on the track of Zyrox's first race and those on the track of
    // the final.
    const auto& [first, final] = ContentPlan_Get().zyroxChecks;
    // The final takes precedence while its win is outstanding and in reach, or while one of its
    // own checks is left. Checks out of logic don't count, so they can't hold the garage on a
    // race.
    const bool isFinalNeeded = (!isFinalWon() && isInReach(Loc::boss(PlanEncounter::ZyroxFinal))) || std::ranges::any_of(final, isLeft);
    return !isFinalNeeded && std::ranges::any_of(first, isLeft);
}

// True: Zyrox's garage offers the Final Challenge, not his first race. Some seeds let the player skip the first race.
bool ApRace_IsFinalNext() {
    // Tested first, because neither a beaten first race nor the option to skip it matters while
    // the final's needs aren't met.
    if (!ApGoal_FinalOpen()) return false;
    // Skipping ends once the final is won. After that, the final is offered again only if the
    // first race has been won as well.
    const bool isSkipped = ContentPlan_IsBound() && ContentPlan_Get().bosses.zyroxOptional && !isFinalWon();
    return (isZyroxDone() || isSkipped) && !isFirstRaceNeeded();
}

std::string ApBoss_RequirementText(i32 garage, Wording wording) {
    if (garage == Zyrox) return ApText_FinalRequirement();
    if (!ContentPlan_IsBound() || garage < 0 || garage >= GarageCount) return {};
    // Comes before the item rule, because no number of items opens a garage without a track.
    if (lacksTrack(garage)) return missingTrack(garage);
    const PlanGarageRule& rule = ContentPlan_Get().goal.garages[std::size_t(garage)];
    if (!rule.kind) return {};
    // Unlike in `part`, the held number isn't capped. Three red gems with one held reads
    // "Requires: 3 Red Gems (have 1)", or "1 OF 3 Red Gems" in the short wording.
    const std::string count = std::to_string(rule.count), held = std::to_string(heldFor(rule)), name = qualifierOf(rule) + nounOf(rule);
    return wording == Wording::Count ? held + " OF " + count + ' ' + name : "Requires: " + count + ' ' + name + " (have " + held + ')';
}

std::string ApText_FinalRequirement() {
    if (!ContentPlan_IsBound()) return {};
    const ContentPlan& plan = ContentPlan_Get();
    if (plan.bosses.zyroxGoal == PlanBosses::ZyroxOff) return "Zyrox's garage stays shut";
    // Once the door is open, the text names the race on offer instead of listing needs.
    if (ApDoor_IsKeyRequirementMet()) {
        const bool isSkipped = ApRace_IsFinalNext() && !isZyroxDone();
        return isSkipped ? "FIRST CHALLENGE SKIPPED, GARAGE OFFERS FINAL" : ApRace_IsFinalNext() ? "FINAL CHALLENGE" : "ZYROX'S CHALLENGE";
    }
    // `ApRace_IsFinalNext` would be false here whenever the final's needs aren't met, and the list
    // would then leave out the relics that are lacking. So the state of the first race decides.
    const bool isFinal = isZyroxDone();
    const ZyroxNeeds needs = zyroxNeeds(isFinal);
    std::string lines;
    // Lines are separated by a carriage return, with none before the first.
    const auto add = [&](const std::string& line) { lines += (lines.empty() ? "" : "\r") + line; };
    if (needs.keys) add(part("KEYS", ApItems_CountKeys(), needs.keys));
    if (needs.bosses) add(part("BOSSES", bossWins(), needs.bosses));
    if (needs.gems) add(part("GEMS", gemColours(), needs.gems));
    if (needs.relics) add(relicLine(plan.bosses));
    if (const i32 quenna = plan.goal.quennaCount; quenna && isFinal) add(part("QUENNA BANKED", ApSession_GetQuennaBanked(), quenna));
    // Shown only if the first race is compulsory; with `zyroxOptional` the player may go straight
    // to the final.
    if (!isFinal && plan.bosses.zyroxGoal == PlanBosses::ZyroxBoth && !plan.bosses.zyroxOptional) add("WIN ZYROX'S FIRST CHALLENGE");
    if (ApCup_RaceTrackForLeg(Zyrox) < 0) add("NEEDS FINAL TRACK FILES");
    return lines;
}

std::string ApText_RivalName(i32 garage) {
    const PlanEncounter* const encounter = encounterOf(garage);
    // A negative seat means that the encounter names no racer, so it must be tested before
    // `RacerNames` is indexed.
    return encounter && encounter->seat >= 0 ? "Rival: " + std::string(RacerNames[std::size_t(encounter->seat)]) : std::string();
}

std::string ApText_ChallengeName(i32 garage) {
    const PlanEncounter* const encounter = encounterOf(garage);
    if (!encounter || encounter->seat < 0) return {};
    return (encounter->seat == num(CharacterId::PipFlipper) ? "Pip" : std::string(RacerNames[std::size_t(encounter->seat)])) + "'s Challenge";
}

std::string ApText_BossCupName(i32 garage) {
    const PlanEncounter* const encounter = encounterOf(garage);
    return encounter && encounter->seat >= 0 && cupOf(garage) ? std::string(RacerNames[std::size_t(encounter->seat)]) + "'s Boss Cup" : std::string();
}

std::string ApText_KitLine(i32 garage) {
    static constexpr const char* Weapons[] = {"Turbo",  "Bomb", "Missile", "TNT",       "Beaker", "Spring",
                                              "Shield", "Mask", "Clock",   "Warp Ball", "Bombs",  "Missiles"};
    const PlanEncounter* const encounter = encounterOf(garage);
    if (!encounter || !encounter->kit.count) return {};
    std::string line = "Kit:";
    u32 named = 0;
    for (i32 row = 0; row < encounter->kit.count; ++row) {
        const u32 weapon = encounter->kit.rows[std::size_t(row)].weapon;
        // Each weapon is named once, and numbers outside the table are passed over. Rows 1, 3, 1
        // give "Kit: Bomb TNT", with `named` going from 0 to 2 to 10.
        if (weapon >= std::size(Weapons) || (named >> weapon & 1)) continue;
        named |= 1u << weapon;
        line += std::string(" ") + Weapons[weapon];
    }
    // If no row had a known weapon, the bare "Kit:" is dropped.
    return named ? line : std::string();
}

std::string ApText_FinalChallengeRivals() {
    return ContentPlan_IsBound() && ContentPlan_Get().bosses.finalChaos && ApRace_IsFinalNext() ? "Final Challenge: 5 rivals" : "";
}

std::string ApCup_DescribeLeg(i32 garage) {
    const PlanEncounter* const encounter = encounterOf(garage);
    if (!encounter) return {};
    // Tested before the single-race fields, since a cup has several tracks and no one title would
    // fit.
    if (cupOf(garage)) return "Boss cup: four races, won on points";
    if (encounter->vortex) return "Track: Malgrim Vortex";
    if (const PlanPackage* const package = ContentPlan_GetEntryRecord(encounter->packageIndex))
        return package->displayName.empty() ? "Track: custom track" : "Track: " + Text_Foreign(package->displayName);
    // Reached if the encounter has no package. With no `retailId` either, the line stays empty and
    // the table isn't indexed with a negative number.
    return encounter->retailId < 0 ? std::string() : "Track: " + std::string(LevelTable[std::size_t(encounter->retailId)].title);
}

std::string ApText_RoomNoChecks() { return ContentPlan_IsSeedLoaded() ? "Room: no checks here, items wait" : ""; }
