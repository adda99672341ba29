// What the game's own pads ask for. A seed that keeps them may ask for less where it has less.
#pragma once
#include "ap/contract/content_plan.h"

void ContentPlan_CheckVanillaPadRequirements(const ContentPlan& plan);
