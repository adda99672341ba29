// What the pads require in the original game. In a seed that keeps these requirements and has fewer items, a pad requires all of them.
#pragma once
#include "ap/contract/content_plan.h"

void ContentPlan_CheckVanillaPadRequirements(const ContentPlan& plan);
