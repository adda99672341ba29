// A setting of the configuration as a row of a page: left, right and confirm change it, or it is typed.
#pragma once
#include "menu/page.h"

struct ConfigEntry;

PageRow SettingRow(const ConfigEntry& item);
