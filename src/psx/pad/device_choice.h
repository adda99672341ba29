// The devices that the controls menu offers to a player.
#pragma once
#include "psx/pad/controls.h"

struct DeviceChoice {
    PlayerMode mode;
    int device;  // -1 unless `mode` is `Pinned`
};
struct DeviceChoices {
    std::vector<DeviceChoice> rows;
    int selected;
};
DeviceChoices ControlsMenu_BuildDeviceList(int player);
