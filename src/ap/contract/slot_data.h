// Reads what the server sends when the player joins a slot: the seed's plan, its options, and the logic of its checks.
#pragma once
#include <memory>
#include <nlohmann/json_fwd.hpp>

struct SeedReading;
struct SetAsideSeed;
// reads the seed; one that can't be played has a `refusal`. This can take longer than a frame, so call it outside of the game's thread
std::shared_ptr<SeedReading> SlotData_Read(const nlohmann::json& slotData);
// makes this the loaded seed; null: unloads the seed. ContentPlan_IsSeedRejected says whether it was refused
void SlotData_Apply(const std::shared_ptr<SeedReading>& seed);

// SlotData_SetAside keeps the current seed while another one is applied and judged. SlotData_TakeBack restores the kept seed.
std::shared_ptr<SetAsideSeed> SlotData_SetAside();
void SlotData_TakeBack(const std::shared_ptr<SetAsideSeed>& seed);
