// Which settings stand on which page of the options.
#pragma once
#include "core/settings.h"

#include <vector>

struct OptionsPage {
    const char* name;
    std::vector<const ConfigEntry*> items;
};
std::vector<OptionsPage> OptionsMenu_BuildLayout();  // pages without items have a screen of their own
