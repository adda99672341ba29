/*
 * Finds a location's label in the bound plan. Without a plan, or for an unknown location, it
 * returns one shared empty label.
 */
#include "ap/contract/check_names.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"

const CheckLabel& ContentPlan_CheckLabel(i64 location) {
    static const CheckLabel none;
    if (!ContentPlan_IsBound()) return none;
    const auto& names = ContentPlan_Get().checkNames;
    const auto found = names.find(location);
    return found == names.end() ? none : found->second;
}
