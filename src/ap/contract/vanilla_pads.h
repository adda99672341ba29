// What the game's own pads require. A seed that keeps these requirements may lower them if it has fewer items.
#pragma once
#include "ap/contract/content_plan.h"

void ContentPlan_CheckVanillaPadRequirements(const ContentPlan& plan);
