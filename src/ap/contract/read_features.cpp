#include "ap/contract/plan_sections.h"

void PlanSection_Features(ReaderTables&) {}
