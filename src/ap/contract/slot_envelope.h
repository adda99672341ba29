// The outer record of a seed's slot data, and whether its options say the same as its plan.
#pragma once
#include "ap/contract/seed_state.h"

// The options are those of the slot data, without the ones that concern this program alone. False without a plan; what is wrong is thrown.
bool SlotDataEnvelope(const Json& slotData, const Json& options, bool spoilerItems, SeedReading& seed);
