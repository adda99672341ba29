// Texts of the options screens: the value of a setting, and what it does.
#pragma once
#include "core/settings.h"

#include <optional>
#include <string>

// States of the running game that take a setting out of the player's hands.
struct OptionContext {
    i32 boxMode = 0;  // item boxes: 0 as the player has set, 1 colours off by the seed, 2 on once the item is there, 3 the seed has no boxes
    bool playsSolo = false;
    bool seedLoaded = false;
    i32 seedDeathLink = 0, seedRaceType = 0;  // in the codes of the settings
    u32 seedSends = 0;                        // 1 falls, 2 hits, 4 losses
    std::optional<i32> difficulty = {};       // difficulty of the races; none: that of the setting
};

struct OptionValue {
    std::string text;
    bool grey = false;
};
OptionValue Options_ValueText(const ConfigEntry& entry, bool editing, const OptionContext& context);

struct OptionHelp {
    const char *key, *line1, *line2;
};
std::optional<OptionHelp> Options_FindHelp(std::string_view key);
std::string Options_HintFor(std::string_view key);  // both lines, for PageRow::hint
