// Checks a seed whose pads have the requirements of the original game. If the seed has fewer items than a pad requires there, the pad must require all of them.
#pragma once
#include "ap/contract/content_plan.h"

void ContentPlan_CheckVanillaPadRequirements(const ContentPlan& plan);
