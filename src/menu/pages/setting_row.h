// A row that shows a setting of the configuration and changes it: with left, right and confirm, or by typing.
#pragma once
#include "core/types.h"

struct ConfigEntry;

void SettingRow_Draw(const ConfigEntry& item, i32 y, bool isChosen);
void SettingRow_Steer(const ConfigEntry& item, i32 y, u32 tapped);

bool SettingRow_IsTyping();               // then the row has the buttons
void SettingRow_WatchTyping(u32 tapped);  // until the text is confirmed or left; the settings are saved then
