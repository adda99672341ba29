// Some checks of a seed's plan accept everything.
#include "ap/contract/admission.h"
#include "ap/contract/sanity.h"

// The catalogue goes through unexamined, and the check table is left as it was. The plan functions
// hold no state between calls, so clearing or refusing has no effect on later answers, which stay
// null, empty or zero.
void ValidateSanityCatalogue(const SanityContext&, CheckTable&) {}
const std::array<int, 3>* ContentPlan_GetSanityCounts(const TrackRulings&, const PlanPackage&) { return nullptr; }
std::string ContentPlan_ReviewedExclusionKey(const TrackRulings&, const PlanPackage&) { return {}; }
i32 ContentPlan_RankSeatSpots(const Json&, std::span<const PlanPad>, std::string_view, const PlanPackage*) { return 0; }
void ContentPlan_Clear() {}
void ContentPlan_RefuseSeed(const char*) {}
int BindRoomToPlan(const char*, i32, i32, std::span<const i64>) { return 1; }
u64 ContentPlan_GetBindingGeneration() { return 0; }
u64 ContentPlan_GetRoomIdentityHash() { return 0; }
