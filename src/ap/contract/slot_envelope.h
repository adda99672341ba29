// Reads the outer record of a seed's slot data, and checks that its options agree with its plan.
#pragma once
#include "ap/contract/seed_state.h"

// `options`: the slot data's "vek_options" without those that only this program uses. Returns false without a plan; throws the sentence of a broken rule.
bool SlotDataEnvelope(const Json& slotData, const Json& options, bool spoilerItems, SeedReading& seed);
