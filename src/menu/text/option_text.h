// Texts of the options screens: the value of a setting, and what it does.
#pragma once
#include "core/settings.h"

#include <optional>
#include <string>

// State of the running game that the shown values of settings depend on.
struct OptionContext {
    i32 boxMode = 0;  // colours of item boxes: 0 as the player has set, 1 off by the seed, 2 off until their item arrives, 3 the seed has no boxes
    bool playsSolo = false;
    bool seedLoaded = false;
    i32 seedDeathLink = 0, seedRaceType = 0;  // what the seed says, as values of the settings "death_link" and "race_type_selector"
    u32 seedSends = 0;                        // which deaths are sent to other players, as the seed and the player have chosen; bits: 1 falls, 2 hits, 4 losses
    std::optional<i32> difficulty = {};       // the difficulty that counts, which may come from the room; empty: that of the setting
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
std::string Options_HintFor(std::string_view key);  // both lines of the help text, for PageRow::hint; empty if there is none
