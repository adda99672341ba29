// What a player can play with, as the controls menu lists it.
#pragma once
#include "psx/pad/controls.h"

struct DeviceChoice {
    PlayerMode mode;
    int device;  // of the pinned ones
};
struct DeviceChoices {
    std::vector<DeviceChoice> rows;
    int selected;  // what he has now
};
DeviceChoices ControlsMenu_BuildDeviceList(int player);
