// Reads a seed's slot data, and checks that its options agree with its plan.
#pragma once
#include "ap/contract/seed_state.h"

// Reads the slot data into `seed`. `options`: its "vek_options" without those that `SlotData_Read` has removed. Returns false if there is no plan, and throws a
// Refusal for a broken rule.
bool SlotDataEnvelope(const Json& slotData, const Json& options, bool spoilerItems, SeedReading& seed);
