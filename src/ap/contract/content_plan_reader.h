// Reads a seed's plan section by section. The first rule that fails throws its sentence; what was filled until then is of no use.
#pragma once
#include "ap/contract/content_plan.h"

struct PlanEnvelope {  // options that came beside the plan
    bool spoilerItems = false, colouredBoxes = false;
};
void ContentPlanReader(const Json& root, ContentPlan& plan, const PlanEnvelope& envelope = {});
