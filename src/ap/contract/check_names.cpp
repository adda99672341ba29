#include "ap/contract/check_names.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"

#include <unordered_map>

namespace {
using Names = std::unordered_map<i64, CheckLabel>;

// The plan was read once and is right.
Names readNames(const std::string& plan) {
    Names names;
    const Json root = Json::parse(plan, nullptr, false);
    if (const auto checks = root.find("checks"); root.is_object() && checks != root.end())
        for (const Json& check : *checks)
            names[check.value("location", i64(0))] = {check.value("display_name", std::string()), check.value("kind", std::string())};
    return names;
}
}  // namespace

const CheckLabel& ContentPlan_CheckLabel(i64 location) {
    static struct {
        Names names;
        u64 generation = 0;
    } s_known;
    static const CheckLabel none;
    if (!ContentPlan_IsBound()) return none;
    if (const u64 now = ContentPlan_GetBindingGeneration(); s_known.generation != now) s_known = {readNames(ContentPlan_Get().text), now};
    const auto found = s_known.names.find(location);
    return found == s_known.names.end() ? none : found->second;
}
