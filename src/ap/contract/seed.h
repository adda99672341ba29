// What the game asks about the seed that is played. Only the game's thread may ask.
#pragma once
#include "core/types.h"
#include <array>
#include <string>

struct ContentPlan;
struct HitCharacterOptions;
struct PlanPackage;
struct PlanPad;
struct SlotOptions;
struct TrapIdentities;
struct WinLogic;

struct SeedStatus {
    static constexpr i32 OldestSchema = 18, NewestSchema = 19;
    i32 schema = 0;  // 0: no seed, or the seed was refused
    bool hasPlan = false, isBound = false, isRejected = false;
};
extern SeedStatus g_seedStatus;

inline bool ContentPlan_IsSeedLoaded() { return g_seedStatus.schema > 0; }
inline bool ContentPlan_IsSeedRejected() { return g_seedStatus.isRejected; }
inline bool ContentPlan_IsActive() {  // true: there is a plan that this program can play; whether it fits the room may still be unknown
    const SeedStatus& seed = g_seedStatus;
    return seed.hasPlan && seed.schema >= SeedStatus::OldestSchema && seed.schema <= SeedStatus::NewestSchema && !seed.isRejected;
}
inline bool ContentPlan_IsBound() { return ContentPlan_IsActive() && g_seedStatus.isBound; }  // the plan is active and belongs to the current room

const SlotOptions& ContentPlan_Options();
const ContentPlan& ContentPlan_Get();
const TrapIdentities& ContentPlan_Traps();
const WinLogic& ContentPlan_Logic();
const HitCharacterOptions* ContentPlan_GetHitCharacterOptions();  // null: no seed, or one without checks for hit characters
const std::string& ContentPlan_GetRefusalText();                  // why the seed was refused, at most 159 characters; empty: no refusal
u32 ContentPlan_GetApplyGeneration();                             // changes when a seed is loaded or unloaded, also when a lost connection comes back

// The next two functions return null while no plan is bound, or if the plan has no such pad or package.
const PlanPad* ContentPlan_GetTrackRecord(i32 pad);  // pad: number of a pad, or 1000 + BossId for a cup against a boss
const PlanPackage* ContentPlan_GetEntryRecord(i32 package);

// Where a pad leads in this seed: a level number, 100 to 104 for a Gem Cup, or 110 for Malgrim Vortex. Returns `pad` itself without a seed, and for a pad that
// is empty or leads to a custom track or to any other cup.
i32 ContentPlan_MapPad(i32 pad);
i32 ContentPlan_UnmapPad(i32 destination);  // number of the pad that leads to this level, Gem Cup or Malgrim Vortex; `destination` itself if none does

using GemCounts = std::array<i32, 5>;  // by colour: red, green, blue, yellow, purple
i32 ContentPlan_CountGoalKindsMet(const GemCounts& held);
bool ContentPlan_IsGoalCountMet(const GemCounts& held);  // true: as many of the goal's Gem colours are held as the seed asks for
