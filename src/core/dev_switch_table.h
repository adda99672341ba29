// The developers' switches (environment variables) with their help texts.
#pragma once
#include <span>

struct DevSwitch {
    const char *name, *help;
};
std::span<const DevSwitch> DevSwitch_Table();  // only for a test, which checks that the table has every switch
void DevSwitch_ReportAll();                    // logs the VEK_DEV_* variables that are set, with their help texts
