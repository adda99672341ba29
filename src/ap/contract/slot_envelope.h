// The outer record of a seed's slot data, and whether its options say the same as its plan.
#pragma once
#include "ap/contract/seed_state.h"

enum class EnvelopeResult { Refused, NoPlan, Accepted };
// Fills the seed's state only when everything was right. The options are those of the slot data, without the ones that concern this program alone.
EnvelopeResult SlotDataEnvelope(const Json& slotData, const Json& options, bool spoilerItems);
