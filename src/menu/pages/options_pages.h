// The pages of the options. A setting usually stands on the page that its row in core/settings.cpp names.
#pragma once
#include "core/settings.h"

#include <vector>

struct OptionsPage {
    const char* name;
    OptionPage settings = OptionPage::None;
    void (*open)() = nullptr;  // null: the page is a list of settings
    bool atTitleOnly = false;
    std::vector<const ConfigEntry*> items = {};
};
std::vector<OptionsPage> OptionsMenu_BuildLayout();
