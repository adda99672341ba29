// The outer record of a seed's slot data, and whether its options say the same as its plan.
#pragma once
#include "ap/contract/seed_state.h"

enum class EnvelopeResult { Refused, NoPlan, Accepted };
// Fills the seed's state only when everything was right. Options that concern this program alone were taken out before.
EnvelopeResult SlotDataEnvelope(const Json& slotData, bool spoilerItems);
