// Reads what the server sends when the player joins a slot: the seed's plan, its options, and the logic of its checks.
#pragma once
#include <memory>
#include <nlohmann/json_fwd.hpp>

struct SeedReading;
struct SetAsideSeed;
std::shared_ptr<SeedReading> SlotData_Read(const nlohmann::json& slotData);  // takes longer than a frame, so call it outside of the game's thread. Never throws
void SlotData_Apply(const std::shared_ptr<SeedReading>& seed);               // null: there is no seed any more. seed.h says whether the seed was accepted

// SlotData_SetAside keeps the current seed while another one is applied and judged. SlotData_TakeBack restores the kept seed.
std::shared_ptr<SetAsideSeed> SlotData_SetAside();
void SlotData_TakeBack(const std::shared_ptr<SetAsideSeed>& seed);
