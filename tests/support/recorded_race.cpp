/*
 * Writes the two files that stand for a ghost in a play folder: an entry on the memory card and a
 * recording with the same name plus ".rpl". Call `RecordedRace_AddGhost` first, and pass the name
 * that it returns to `RecordedRace_Add`.
 */
#include "tests/support/recorded_race.h"

#include "game/engine/cards/memory_card.h"
#include "states/viewer.h"

#include <filesystem>
#include <fstream>

static constexpr i32 Racer = 2;

std::string RecordedRace_AddGhost(const PlayFolder& play, i32 track, i32 time) {
    char name[20];
    MemCard_EncodeGhostName(name, 0, track, Racer, time);
    std::filesystem::create_directories(play / "memcards/slot0");
    std::ofstream(play / "memcards/slot0/" + name) << "the list reads only its name";
    return name;
}

void RecordedRace_Add(const PlayFolder& play, i32 track, const std::string& ghost) {
    constexpr u32 Cross = 0x10, Frames = 600;
    constexpr u16 FrameTime = 32, RateKnown = 0x8000;
    // The fields fill exactly 32 bytes without padding (4 + 8 + 4 + 4 + 12), as `size` states, so
    // the struct can be written to the file as it is.
    const struct {
        char magic[4];
        u16 version, size, level, character;
        u32 count;
        u16 frameSize, flags;
        u32 rest[3];
    } header = {{'N', 'G', 'R', '1'}, 1, 32, u16(track), Racer, Frames, sizeof(RaceFrame), RateKnown, {}};
    const RaceFrame frame = {Cross, 128, 128, FrameTime};
    std::filesystem::create_directories(play / "replays/slot0");
    std::ofstream file(play / "replays/slot0/" + ghost + ".rpl", std::ios::binary);
    file.write(reinterpret_cast<const char*>(&header), sizeof header);
    for (u32 i = 0; i < Frames; ++i) file.write(reinterpret_cast<const char*>(&frame), sizeof frame);
}
