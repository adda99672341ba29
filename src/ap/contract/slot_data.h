// Reads what the server sends when the player joins a slot: the seed's plan, its options, and the logic of its checks.
#pragma once
#include <memory>
#include <nlohmann/json_fwd.hpp>

struct SeedReading;
struct SetAsideSeed;
// Can take longer than a frame, so call this outside of the game's thread.
std::shared_ptr<SeedReading> SlotData_Read(const nlohmann::json& slotData);
// Loads the seed and moves the contents out of `seed`; null: unloads the seed. A seed with a `refusal` is rejected.
void SlotData_Apply(const std::shared_ptr<SeedReading>& seed);

// `SlotData_SetAside` keeps the current seed while another one is judged. `SlotData_TakeBack` restores the kept seed.
std::shared_ptr<SetAsideSeed> SlotData_SetAside();
void SlotData_TakeBack(const std::shared_ptr<SetAsideSeed>& seed);
