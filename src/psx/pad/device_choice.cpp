/*
 * Lists a player's pinned devices, then automatic choice, then, except for player 0, no device at
 * all, and marks the row in force.
 */
#include "psx/pad/device_choice.h"

DeviceChoices ControlsMenu_BuildDeviceList(int player) {
    DeviceChoices list = {};
    const bool isPlayer = player >= 0 && player < PlayerCount;
    for (const int device : Controls_DevicesForPlayer(player)) list.rows.push_back({PlayerMode::Pinned, device});
    list.rows.push_back({PlayerMode::Auto, -1});
    if (player != 0) list.rows.push_back({PlayerMode::Disabled, -1});
    // Row 0 stays selected if nothing matches or the number names no player.
    for (int row = 0; isPlayer && row < int(list.rows.size()); ++row) {
        const DeviceChoice& choice = list.rows[std::size_t(row)];
        if (choice.mode != Controls_PlayerMode(player)) continue;
        if (choice.mode != PlayerMode::Pinned || choice.device == Controls_PlayerDevice(player)) list.selected = row;
    }
    return list;
}
