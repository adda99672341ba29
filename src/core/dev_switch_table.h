// Every switch for developers, an environment variable each, with what it does. Who reads a new one adds its line here.
#pragma once
#include <span>

struct DevSwitch {
    const char *name, *help;
};
std::span<const DevSwitch> DevSwitch_Table();  // for the test that every switch stands in it
void DevSwitch_ReportAll();                    // logs those that are set, and names that nobody knows
