// The devices that the controls menu offers to a player.
#pragma once
#include "psx/pad/controls.h"

struct DeviceChoice {
    PlayerMode mode;
    int device;  // the device for PlayerMode::Pinned, otherwise -1
};
struct DeviceChoices {
    std::vector<DeviceChoice> rows;
    int selected;  // row of the player's present choice
};
DeviceChoices ControlsMenu_BuildDeviceList(int player);
