// What the server sends when the player's slot is joined: the seed's plan, its options, and the logic of its checks.
#pragma once
#include <memory>
#include <nlohmann/json_fwd.hpp>

struct SeedReading;
struct SetAsideSeed;
std::shared_ptr<SeedReading> SlotData_Read(const nlohmann::json& slotData);  // takes longer than a frame has: any thread may do it. Never throws
void SlotData_Apply(const std::shared_ptr<SeedReading>& seed);               // null: there is no seed any more. seed.h tells what became of it

// The seed that is played, while another one is judged: an apply follows, and then perhaps the second function.
std::shared_ptr<SetAsideSeed> SlotData_SetAside();
void SlotData_TakeBack(const std::shared_ptr<SetAsideSeed>& seed);
