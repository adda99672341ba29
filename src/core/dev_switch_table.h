// The developers' switches, which are environment variables, with their help. A new switch needs a line in the .cpp file's table.
#pragma once
#include <span>

struct DevSwitch {
    const char *name, *help;
};
std::span<const DevSwitch> DevSwitch_Table();  // only for a test, which checks that the table has every switch
void DevSwitch_ReportAll();                    // logs each variable VEK_DEV_* that is set, with its help text; a misspelt name is logged as "no such switch"
