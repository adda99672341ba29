/*
 * In one chosen frame, appends a line of text for each mover passed in, with its position, matrix,
 * scale and one flag bit, and closes the file again after each line.
 */
#include "game/world/dev/dev_movers.h"

#include "game/engine/game_globals.h"
#include "game/engine/game_state.h"
#include "game/engine/instance.h"
#include "platform/plat.h"
#include <cstdlib>

static std::FILE* openNamedBy(const char* variable) {
    const char* path = std::getenv(variable);
    return path ? Plat_Open(path, "a") : nullptr;
}

// Frame 60 if the variable is unset; text that is not a number means frame 0.
static i32 posesFrame() {
    const char* frame = std::getenv("VEK_DEV_MOVER_POSES_FRAME");
    return frame ? std::atoi(frame) : 60;
}

void Dev_MoverPoses(i32 a, i32 b, const Instance& instance) {
    if (!std::getenv("VEK_DEV_MOVER_POSES") || Game().frameCount != posesFrame()) return;
    std::FILE* file = openNamedBy("VEK_DEV_MOVER_POSES");
    if (!file) return;
    const auto& at = instance.matrix.t;
    std::fprintf(file, "%d %d %d %d %d", a, b, at.x, at.y, at.z);
    for (const auto& row : instance.matrix.m)
        for (const i16 entry : row) std::fprintf(file, " %d", entry);
    // Bit 7 of the flags, written as 0 or 1.
    std::fprintf(file, " %d %d %d %d\n", instance.scale[0], instance.scale[1], instance.scale[2], int(instance.flags >> 7 & 1));
    std::fclose(file);
}
