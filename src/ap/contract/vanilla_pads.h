// What the pads require in the original game. If a seed with these requirements has fewer items than a pad requires, the pad requires all that there are.
#pragma once
#include "ap/contract/content_plan.h"

void ContentPlan_CheckVanillaPadRequirements(const ContentPlan& plan);
