// Texts of the options screens.
#pragma once
#include "core/settings.h"

#include <optional>
#include <string>

// State of the running game, for the shown values of settings.
struct OptionContext {
    i32 boxMode = 0;  // colours of item boxes: 0 as set by the player, 1 off by the seed, 2 off until an item arrives, 3 no boxes in the seed
    bool playsSolo = false;
    bool seedLoaded = false;
    i32 seedDeathLink = 0, seedRaceType = 0;  // the seed's values for the settings "death_link" and "race_type_selector"
    u32 seedSends = 0;                        // deaths that are sent to other players; bits: 1 falls, 2 hits, 4 losses
    std::optional<i32> difficulty = {};       // empty: the difficulty in the settings counts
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
std::string Options_HintFor(std::string_view key);  // both lines of the help text; empty: no help
