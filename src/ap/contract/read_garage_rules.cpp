#include "ap/contract/plan_sections.h"

void PlanSection_GarageRules(ReaderTables&) {}
