// Reads and applies a seed in one step, for tests.
#pragma once
#include "ap/contract/slot_data.h"
#include <nlohmann/json.hpp>

inline void ApplySlotOptions(const nlohmann::json& slotData) { SlotData_Apply(SlotData_Read(slotData)); }
