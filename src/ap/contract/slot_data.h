// What the server sends when the player's slot is joined: the seed's plan, its options, and the logic of its checks.
#pragma once
#include <nlohmann/json_fwd.hpp>

void ApplySlotOptions(const nlohmann::json& slotData);  // null: there is no seed any more. Never throws; seed.h tells what became of it
