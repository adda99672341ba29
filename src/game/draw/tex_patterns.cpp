/*
 * Animates textures by copying pictures within video memory. The level's data holds a count and
 * then the patterns, packed one behind the other: a record, its sources, and its sequence of
 * source numbers. `TexPatterns_Step` walks through them and checks each part's range before
 * reading it; `step` picks the source for the current time. The record itself remembers the source
 * shown last, so a copy happens only on a change.
 */
#include "game/draw/tex_patterns.h"

#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "psx/console_space.h"
#include "renderer/vram.h"
#include <cstdlib>

struct TexPatternSource {
    i16 corner[2][2];  // x and y of the pictures for both rectangles, in the video memory
};

static void step(TexPattern& pattern, const TexPatternSource* sources, const u8* sequence, i32 time) {
    // With shift 2 and a sequence of 3, time 20 gives step 5, and 5 % 3 picks entry 2.
    const i32 source = sequence[static_cast<u32>(time >> pattern.frameShift) % static_cast<u32>(pattern.sequenceLength)];
    if (source == pattern.currentSource || source >= pattern.sourceCount) return;
    pattern.currentSource = static_cast<i16>(source);
    for (int i = 0; i < 2; ++i) {
        const TexPatternRect& to = pattern.to[i];
        const i16(&from)[2] = sources[source].corner[i];
        Vram_WriteRect(nullptr, from[0], from[1], to.width, to.height, to.x, to.y);
    }
}

void TexPatterns_Step(const LevelHeader* level, i32 frame) {
    // Read once; the variable only has to exist, whatever its value.
    static const bool still = std::getenv("VEK_DEV_NO_TEX_PATTERNS");
    if (still || !level || !level->texturePatterns) return;
    u8* at = static_cast<u8*>(static_cast<void*>(level->texturePatterns));
    if (!PsxSpace_Contains(at, 4)) return;
    const u32 count = *reinterpret_cast<const u32*>(at);
    const i32 time = perFrame(frame);
    at += 4;
    for (u32 i = 0; i < count; ++i) {
        if (!PsxSpace_Contains(at, sizeof(TexPattern))) return;
        TexPattern& pattern = *reinterpret_cast<TexPattern*>(at);
        // If one of these numbers is damaged, the pattern's size isn't known, so the next pattern can't be found.
        if (pattern.sourceCount < 0 || pattern.sequenceLength < 0) return;
        const std::size_t sourceBytes = sizeof(TexPatternSource) * static_cast<std::size_t>(pattern.sourceCount);
        // The sequence is padded to whole words, so a length of 5 takes 8 bytes.
        const std::size_t sequenceBytes = (static_cast<std::size_t>(pattern.sequenceLength) + 3) & ~std::size_t(3);
        at += sizeof(TexPattern);
        if (!PsxSpace_Contains(at, sourceBytes + sequenceBytes + 1)) return;
        // Length 0 would divide by zero, and a shift outside 0 to 31 is undefined. Such a pattern
        // is passed over, but its size is known, so the walk goes on.
        const bool sound = pattern.sequenceLength > 0 && pattern.frameShift >= 0 && pattern.frameShift < 32;
        if (sound) step(pattern, reinterpret_cast<const TexPatternSource*>(at), at + sourceBytes, time);
        at += sourceBytes + sequenceBytes;
    }
}
