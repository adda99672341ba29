#include "game/engine/formats/level_ghosts.h"

#include "core/ids/character.h"
#include "game/engine/formats/level_data.h"

#include <algorithm>
#include <cstdlib>

namespace {
constexpr i16 Marker = -4;

// Returns how long the run takes, in ticks. 0: at this offset is no tape. A tape begins with a place, and its records fill its stream exactly.
i32 durationAt(const LevelData& level, u64 offset) {
    const GhostTape* const tape = level.at<GhostTape>(offset);
    if (!tape || tape->marker != Marker || u32(tape->character) >= ids::CharacterCount || std::ranges::count(tape->spare, 0) != sizeof tape->spare) return 0;
    const u8* const stream = level.at<u8>(offset + sizeof *tape, tape->length);
    if (!stream || !tape->length || stream[0] != GhostCode::Place) return 0;
    i32 ticks = 0;
    u32 read = 0;
    for (; read < tape->length; read += GhostCode::size(stream[read]))
        if (stream[read] == GhostCode::Place && read + GhostCode::size(GhostCode::Place) <= tape->length) ticks += stream[read + 7] << 8 | stream[read + 8];
    return read == tape->length ? ticks : 0;
}

struct Found {
    GhostTape* tape;
    i32 ticks;
};
}  // namespace

// Only code of the console knows which pointers of a level lead to its tapes, so the whole level is searched.
GhostTape* Level_GhostTape(LevelHeader& header, int number) {
    constexpr int MostTries = 256;
    const LevelData level = LevelData_Of(&header);
    Found found[2] = {};
    std::size_t count = 0;
    int tries = 0;
    for (u64 at = sizeof header; count < std::size(found) && tries < MostTries && at + sizeof(GhostTape) <= level.bytes.size(); at += 4) {
        if (*level.at<i16>(at) != Marker) continue;
        if (const i32 ticks = durationAt(level, at))
            found[count++] = {level.at<GhostTape>(at), ticks};
        else
            ++tries;
    }
    std::ranges::stable_sort(found, std::greater(), &Found::ticks);
    const auto [tape, ticks] = found[number];
    if (tape && std::abs(tape->raceTime - ticks) > ticks / 4) tape->raceTime = ticks;  // on some discs the header may have another value there
    return tape;
}
