// Puts a seed of the seed maker into a room of the tests' multiworld server.
#pragma once
#include "tests/ap/contract/seed_world.h"
#include "tests/ap/session/scripted_server.h"

namespace seed {
// Adds a player's slot to the room: its data, its locations with their items, its starting items, and the names of locations and items.
void Seat(ScriptedRoom& room, const Made& seed, const Placement& items, int slot = 1, const std::string& player = "Player");
}  // namespace seed
