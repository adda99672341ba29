// A made seed in a room of the tests' multiworld server.
#pragma once
#include "tests/ap/contract/seed_world.h"
#include "tests/ap/session/scripted_server.h"

namespace seed {
// A slot that plays the seed alone: its data, its locations with their items, what it begins with, and the names of both.
void Seat(ScriptedRoom& room, const Made& seed, const Placement& items, int slot = 1, const std::string& player = "Player");
}  // namespace seed
