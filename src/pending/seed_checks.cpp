// Checks of a seed's plan accept everything.
#include "ap/contract/admission.h"
#include "ap/contract/cup_leg.h"
#include "ap/contract/plan_bosses.h"
#include "ap/contract/plan_features.h"
#include "ap/contract/plan_sweep.h"
#include "ap/contract/sanity.h"
#include "ap/contract/win_logic.h"

#include <nlohmann/json.hpp>

TrackFill ValidateTrackFill(const Json&, const TrackFillTarget&) { return {}; }
FillResult ReadBuiltInTrackFill(const std::string&, std::string_view, std::string_view, i32, FillUse, BuiltInFill&) { return FillResult::None; }
PlanPackage ValidatePackageRecord(const Json&) { return {}; }
PlanTrackChecks ValidateTrackChecks(const Json&) { return {}; }
PlanCapability ValidateCapability(const Json&) { return {}; }
PlanBosses ValidateBosses(const Json&) { return {}; }
BossOpponent BossOpponent_Check(const Json&, int, i32, const PlanBosses&) { return {}; }
TrackRulings ValidateTrackRulingSources(const Json&) { return {}; }
const std::vector<LevelPin>* LevPins_FindUnmatched(const TrackRulings&, const PlanPackage&) { return nullptr; }
std::string LevPins_ChooseBy(const TrackRulings&, const PlanPackage& package, const std::function<bool(std::string_view)>&) { return package.files.levSha256; }
std::string LevPins_ChooseFixed(const TrackRulings&, const PlanPackage& package, std::string_view) { return package.files.levSha256; }
void ValidateSanityCatalogue(const SanityContext&, CheckTable&) {}
const std::array<int, 3>* ContentPlan_GetSanityCounts(const TrackRulings&, const PlanPackage&) { return nullptr; }
std::string ContentPlan_ReviewedExclusionKey(const TrackRulings&, const PlanPackage&) { return {}; }
i32 ContentPlan_RankSeatSpots(const Json&, std::span<const PlanPad>, std::string_view, const PlanPackage*) { return 0; }
bool Plan_RequiresFeature(const Json&, std::string_view) { return false; }
bool Plan_RequiresRepeatablePickups(const Json&) { return false; }
bool Plan_RequiresFinalOnlyVenue(const Json&) { return false; }
std::map<std::string, const Json*> Plan_ReachableEntries(const Json&) { return {}; }
std::set<std::string> KestraTrack_FindTracks(const Json&) { return {}; }
bool TrackModes_HasTrophyAndVek(bool, const Json&) { return false; }
bool ParseLogicBlock(LogicParseContext&, const Json&) { return true; }
bool RunContentPlanSweep(const SweepOps&, SweepOutcome& outcome) {
    outcome = {};
    return false;
}
bool PlanCheck_HasRoutes(const PlanCheck&, const std::vector<CheckRoute>&) { return true; }
void ContentPlan_Clear() {}
void ContentPlan_RefuseSeed(const char*) {}
int BindRoomToPlan(const char*, i32, i32, std::span<const i64>) { return 1; }
u64 ContentPlan_GetBindingGeneration() { return 0; }
u64 ContentPlan_GetRoomIdentityHash() { return 0; }
