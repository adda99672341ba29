// Reads a seed's plan. After a thrown Refusal, `plan` is incomplete and must not be used.
#pragma once
#include "ap/contract/content_plan.h"

struct PlanEnvelope {  // options of the slot data with which the plan must agree
    bool spoilerItems = false, colouredBoxes = false;
};
void ContentPlanReader(const Json& root, ContentPlan& plan, const PlanEnvelope& envelope = {});
