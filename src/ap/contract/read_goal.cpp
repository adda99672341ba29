#include "ap/contract/plan_sections.h"

void PlanSection_Goal(ReaderTables&) {}
