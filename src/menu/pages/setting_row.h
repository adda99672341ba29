// Makes a row of a page for a setting.
#pragma once
#include "menu/page.h"

struct ConfigEntry;

PageRow SettingRow(const ConfigEntry& item);
