// Reads a seed's plan section by section. The first broken rule throws a Refusal; `plan` is then incomplete and must not be used.
#pragma once
#include "ap/contract/content_plan.h"

struct PlanEnvelope {  // options of the slot data with which the plan must agree
    bool spoilerItems = false, colouredBoxes = false;
};
void ContentPlanReader(const Json& root, ContentPlan& plan, const PlanEnvelope& envelope = {});
