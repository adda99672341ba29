/*
 * Keeps the sentences of scenes together with their speakers, and finds both by the same line
 * number.
 */
#include "game/world/scene/scene_lines.h"

#include "core/ids/character.h"

#include <iterator>

using enum ids::CharacterId;

// The order must match `SceneLine`, whose values are the indexes. Speaker -1 marks a sentence that
// no character says.
static constexpr struct {
    const char* text;
    i32 speaker;
} Lines[] = {
    {"Once a year the fastest drivers of five lands meet at the shore.", ids::num(Dax)},
    {"This year somebody came who had not been invited: Zyrox, the fastest driver anywhere, as he says himself.", ids::num(Zyrox)},
    {"He wants to race for everything. Whoever beats him first has to win every trophy, and the keys of four champions.", ids::num(Mirren)},
    {"Start your engine. The first gate is open.", ids::num(Dax)},
    {"Zyrox looks at the finish line, then at his kart, then at the finish line.", ids::num(Zyrox)},
    {"\"That was luck,\" he says. \"Bring me all the relics and the gems, and we race again.\"", ids::num(Zyrox)},
    {"But tonight nobody listens. Tonight there is a party at the shore.", -1},
    {"Twice beaten! Zyrox takes off his helmet and hands it over.", ids::num(Zyrox)},
    {"\"You are the fastest driver anywhere,\" he says. \"I shall have to move somewhere else.\"", ids::num(Zyrox)},
    {"And the five lands had their races for themselves again.", -1},
};
// Notices a sentence added on one side only; two swapped entries would still compile.
static_assert(std::size(Lines) == SceneLine::Count);

// As an unsigned number -1 becomes 4294967295, so one comparison turns away both negative and too
// large lines.
const char* SceneLine_Text(i32 line) { return u32(line) < std::size(Lines) ? Lines[line].text : nullptr; }
i32 SceneLine_Speaker(i32 line) { return u32(line) < std::size(Lines) ? Lines[line].speaker : -1; }
