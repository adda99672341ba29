#include "game/world/scene/scene_lines.h"

#include <iterator>

static constexpr const char* Lines[] = {
    "Once a year the fastest drivers of five lands meet at the shore.",
    "This year somebody came who had not been invited: Zyrox, the fastest driver anywhere, as he says himself.",
    "He wants to race for everything. Whoever beats him first has to win every trophy, and the keys of four champions.",
    "Start your engine. The first gate is open.",
    "Zyrox looks at the finish line, then at his kart, then at the finish line.",
    "\"That was luck,\" he says. \"Bring me all the relics and the gems, and we race again.\"",
    "But tonight nobody listens. Tonight there is a party at the shore.",
    "Twice beaten! Zyrox takes off his helmet and hands it over.",
    "\"You are the fastest driver anywhere,\" he says. \"I shall have to move somewhere else.\"",
    "And the five lands had their races for themselves again.",
};
static_assert(std::size(Lines) == SceneLine::Count);

const char* SceneLine_Text(i32 line) { return u32(line) < std::size(Lines) ? Lines[line] : nullptr; }
