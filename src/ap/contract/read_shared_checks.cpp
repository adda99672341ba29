#include "ap/contract/plan_sections.h"

void PlanSection_SharedChecks(ReaderTables&) {}
