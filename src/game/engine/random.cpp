/*
 * Holds several independent random generators. Game, menu, sound and Rand_Next each keep their own
 * state, so drawing from one doesn't shift the sequence of another.
 */
#include "game/engine/random.h"
#include "game/engine/game_globals.h"
#include <utility>

#include <bit>

namespace {
u32 s_seed = 0;  // state of `Rand_Next`
}

u32 GameRng_Step(u32 state[2]) {
    const u32 low = state[0], high = state[1];
    state[0] = high << 24 | low >> 8;
    // Uses the state[0] written just above, so the two assignments can't be swapped.
    state[1] = (((state[0] >> 8) + low + (high >> 8)) << 24 | high >> 8) ^ 0xDEADC0EDu;
    return state[1];
}

// Scales 16 random bits to 0 up to range - 1: 0x8000 with a range of 10 gives 5.
i32 GameRng_Range(i32 range) { return i32(i64(range) * (GameRng_Step(Game().rngState) & 0xFFFF) >> 16); }

u16 MenuRng_StepValue(u16 value) { return u16(u32(value) * 25173 + 13849); }

u16 MenuRng_Next() {
    const u16 value = MenuRng_StepValue(u16(Globals().menuRngValue));
    Globals().menuRngValue = value;
    return value;
}

u32 SoundRng_Next() { return Globals().soundRandom = std::rotr(Globals().soundRandom, 3) * 5 + 1; }

i32 Rand_Next() {
    s_seed = s_seed * 1103515245 + 12345;
    return i32(s_seed >> 16 & 0x7FFF);
}

void Rand_Seed(u32 seed) { s_seed = seed; }

u32 Rand_GetSeed() { return s_seed; }

void Shuffle_Xorshift(std::span<i32> values, u32& state) {
    static constexpr u32 InPlaceOfZero = 1359758873;
    for (u32 left = static_cast<u32>(values.size()); left > 1; --left) {
        // Xorshift would stay at zero for ever.
        if (!state) state = InPlaceOfZero;
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        std::swap(values[left - 1], values[state % left]);
    }
}
