// Makes a row of a page for a setting: left, right and confirm change the value, or the player types a text.
#pragma once
#include "menu/page.h"

struct ConfigEntry;

PageRow SettingRow(const ConfigEntry& item);
