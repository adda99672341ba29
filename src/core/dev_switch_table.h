// All switches for developers, each an environment variable, with their help. A new switch needs a line here.
#pragma once
#include <span>

struct DevSwitch {
    const char *name, *help;
};
std::span<const DevSwitch> DevSwitch_Table();  // for the test that all switches are listed
void DevSwitch_ReportAll();                    // logs the switches that are set, and unknown names
