/*
 * Turns a made seed and its placement into one slot of the scripted room. Each check becomes a
 * missing location with its item, and the starting items become items the slot already holds. The
 * names gathered on the way form the game's data package.
 */
#include "tests/ap/contract/seed_room.h"

namespace seed {
void Seat(ScriptedRoom& room, const Made& seed, const Placement& items, int slot, const std::string& player) {
    constexpr u32 progression = 1;
    constexpr int fromStart = -2;  // the server's location number for items that the player starts with
    std::map<i64, bool> progress;
    // An id may stand in several pool entries; one that marks it as progress is enough to flag it.
    for (const Item& item : seed.pool) progress[item.id] |= item.progress;

    ScriptedSlot seat{.number = slot, .name = player, .data = seed.slotData};
    json places = json::object(), kinds = json::object();
    for (const Check& check : seed.checks) {
        // Throws if the placement has no item for this check.
        const i64 item = items.at(check.location);
        seat.missing.insert(check.location);
        room.placed[check.location] = {.item = item, .location = check.location, .player = slot, .flags = progress[item] ? progression : 0};
        places[check.name] = check.location;
        kinds["Item " + std::to_string(item)] = item;
    }
    for (const auto& [item, count] : seed.start) {
        seat.items.insert(seat.items.end(), std::size_t(count), {.item = item, .location = fromStart, .player = slot, .flags = progression});
        kinds["Item " + std::to_string(item)] = item;
    }
    room.packages["Archipelago"] = {{"checksum", "none"}, {"item_name_to_id", json::object()}, {"location_name_to_id", json::object()}};
    // The checksum covers both name tables, so it changes with any name or number in them.
    room.packages[seat.game] = {{"checksum", Digest(places.dump() + kinds.dump())}, {"item_name_to_id", kinds}, {"location_name_to_id", places}};
    room.slots.push_back(std::move(seat));
}
}  // namespace seed
