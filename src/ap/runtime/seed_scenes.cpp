// How a seed changes scenes of the adventure.
#include "game/asks/seed_scenes.h"
#include "ap/contract/seed.h"
#include "ap/runtime/goal.h"
#include "ap/runtime/seed_garages.h"
#include "ap/session/ap_session.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "core/table.h"
#include "game/asks/checks.h"

using namespace ids;

namespace {
// The first entry is special: ApCredits_PrependSection swaps it for another heading once the goal
// is reached. The empty strings become blank lines, and those at the end separate the section from
// the credits that follow.
constexpr const char* CreditLines[] = {
    "~00A MULTIWORLD",
    "~04Many games",
    "~04One seed",
    "~04Everybody's items",
    "",
    "~00SEEDS SOWN BY",
    "~04The patient generator",
    "~04The fill that always fits",
    "~04The logic that says no",
    "~04The sweep that says yes",
    "",
    "~00HUBS KEPT OPEN BY",
    "~04The keeper of the keys",
    "~04The first door",
    "~04The shared door",
    "~04The door in the ice",
    "~04The door of the gems",
    "",
    "~00BOSSES LET IN BY",
    "~04Loony Lope",
    "~04Grand Ogu",
    "~04Scaly Sal",
    "~04Dapperton",
    "~04Zyrox, twice",
    "",
    "~00ITEMS CARRIED BY",
    "~04The blue relics",
    "~04The golden relics",
    "~04The platinum relics",
    "~04Sixteen trophies",
    "~04Five colours of tokens",
    "~04Five colours of gems",
    "~04Four keys",
    "",
    "~00LETTERS FOUND BY",
    "~04V, behind the tree",
    "~04E, in mid air",
    "~04K, of course in the shortcut",
    "",
    "~00BOXES BROKEN BY",
    "~04You",
    "~04A missile of yours",
    "~04A missile of somebody else",
    "",
    "~00TRAPS LAID BY",
    "~04Your friends",
    "~04Your other friends",
    "~04Yourself, an hour ago",
    "",
    "~00ROADS MADE SLIPPERY BY",
    "~04The icy road",
    "~04The mud season",
    "~04The leaking fruit bag",
    "",
    "~00FRUIT BANKED BY",
    "~04The Quenna shop",
    "~04Its patient shopkeeper",
    "~04Its many slots",
    "",
    "~00MAPS DRAWN BY",
    "~04The tracker",
    "~04Its green dots",
    "~04Its red dots",
    "~04The one dot that stayed blue",
    "",
    "~00HINTS GIVEN BY",
    "~04The mask",
    "~04The other mask",
    "~04The room",
    "",
    "~00TRACKS LENT BY",
    "~04The community",
    "~04Malgrim Vortex",
    "",
    "~00DEATHS SHARED BY",
    "~04Everybody",
    "~04At the last corner",
    "",
    "~00PLAYED TOGETHER WITH",
    "~04Those who waited for this",
    "~04Those who sent the last key",
    "~04Those who kept it for hours",
    "",
    "~00AND NOW",
    "~04Release what is left",
    "~04Thank your room",
    "~04Sow another seed",
    "",
    "",
    "",
    "",
    "",
    "",
};
}  // namespace

bool ApHub_BossSceneSpawnApplies(i32 hub) {
    // The table is read before `hub > 0` is tested, so `hub` must be a valid index of Hubs even
    // when the answer will be false.
    const i32 boss = Table_At(Hubs, hub).bossIndex;
    // The scene applies only while the session knows which scenes were played, this one was not,
    // the boss's garage is unlocked and the boss's reward bit is not set. Hub 0 is excluded.
    return hub > 0 && ApSession_IsBossDoorSceneKnown() && !ApSession_IsBossDoorScenePlayed(u32(boss)) && ApCup_IsLegUnlocked(boss) &&
           !RewardBit_IsDone(RewardBit::HubBoss0 + boss);
}

void ApScene_OnSeen(i32 level, i32 sceneWord) {
    if (!ContentPlan_IsSeedLoaded()) return;
    // Hubs are counted from Prism Hollow, so that level gives hub 0, and the next level number
    // gives hub 1.
    const i32 hub = level - Level::PrismHollow;
    // A key scene is final only in hub 0, while a relic scene is final wherever it is seen.
    const bool isFinal = sceneWord == Model::Relic || (sceneWord == Model::Key && hub == 0);
    if (isFinal) ApSession_MarkFinalScenePlayed();
    // Uses the same condition as the spawn, so a trophy scene is recorded only if it was due. Once
    // recorded, the condition turns false and the scene does not come back.
    if (sceneWord == Model::Trophy && ApHub_BossSceneSpawnApplies(hub)) ApSession_MarkBossDoorScenePlayed(u32(Table_At(Hubs, hub).bossIndex));
}

std::string ApCredits_PrependSection() {
    std::string section;
    if (!ContentPlan_IsSeedLoaded()) return section;
    // Compares pointers, not text, so just the first entry can be replaced. Each entry gets its
    // own line break, including the empty ones.
    for (const char* const line : CreditLines) section += std::string(line == CreditLines[0] && ApGoal_IsReached() ? "~00GOAL REACHED" : line) + '\n';
    ApLog_WriteLine("[AP CREDITS] prepended AP section to the credits scroll\n");
    return section;
}

// In a seed the answer is true whether or not all sapphires are held; the argument only goes into
// the log. Without a seed false leaves the decision to the caller.
bool ApScene_EndsInHub(bool hasAllSapphires) {
    if (!ContentPlan_IsSeedLoaded()) return false;
    ApLog_Print("[AP CREDITS] end: boolAllBlue=%d retail-branch=%s -> pinned hub\n", hasAllSapphires, hasAllSapphires ? "scrapbook" : "hub");
    return true;
}
