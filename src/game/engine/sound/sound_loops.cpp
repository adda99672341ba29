// Loops that follow a volume or a distance, and effects at random intervals.
#include "game/engine/frame_rate.h"
#include "game/engine/random.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_voice.h"

#include <algorithm>
#include <cstdlib>

// The lower 16 bits of a handle are the effect's id, so 0x0005002A plays effect 0x2A. A handle of
// 0 is an empty slot, even for id 0.
static bool plays(u32 handle, i32 id) { return handle && (handle & 0xFFFF) == u32(id); }

void Sound_StopHandleSlot(u32* slot) {
    if (*slot) Sound_StopHandle(*slot);
    *slot = 0;
}

void Sound_FadeOutLoop(u32* slot) {
    constexpr i32 Least = 2;
    u32 word = 0;
    Sound_EachActiveVoice([&](const SoundVoice& voice) {
        // Takes about a quarter of the volume, so the fade slows down as it gets quieter; `Least`
        // keeps it moving at low volumes. With a step of 27, volume 100 drops to 73. Once the
        // volume is no more than the step, or the voice is gone, `word` stays 0 and the slot is
        // stopped.
        const i32 step = perFrame(voice.volume / 4 + Least);
        if (voice.kind == EffectVoice && voice.id == *slot && voice.volume > step) word = Sound_WordOf(voice) - u32(step) * Sound_Word(1, 0, 0);
    });
    if (word)
        Sound_UpdateHandle(*slot, word);
    else
        Sound_StopHandleSlot(slot);
}

// Changes the running loop if the slot already plays `id`; otherwise it stops the old effect and
// starts the new one. An id of -1 only stops.
void Sound_UpdateLoop(u32* slot, i32 id, u32 word) {
    if (plays(*slot, id)) {
        Sound_UpdateHandle(*slot, word);
        return;
    }
    Sound_StopHandleSlot(slot);
    if (id != -1) *slot = Sound_PlayEffect(id, SoundPlain, word);
}

void Sound_UpdateVolumeLoop(u32* slot, i32 id, i32 volume) {
    if (volume)
        Sound_UpdateLoop(slot, id, Sound_Word(volume));
    else
        Sound_StopHandleSlot(slot);
}

void Sound_FadeLoop(FadeLoop* loop, i32 id, i32 target, i32 step) {
    step = perFrame(step);
    const i32 volume = i32(loop->volume);
    loop->target = u32(target);
    if (volume == target) return;
    // The clamp makes the volume land exactly on the target: 90 with step 15 and target 100 gives
    // 100. Reaching 0 stops the loop.
    loop->volume = u32(volume < target ? std::min(volume + step, target) : std::max(volume - step, target));
    Sound_UpdateVolumeLoop(&loop->handle, id, i32(loop->volume));
}

void Sound_RandomIntervalEffect(i32* countdown, i32 id, i32 base, i32 spread, i32 volume) {
    // A countdown of 0 or 1 plays in this call; 3 plays in the third.
    if (*countdown > 0 && --*countdown > 0) return;
    // Scales the volume by a random 100 to 199 parts of 256 and keeps the result as the volume
    // byte: 200 with 128 gives 100.
    const u32 loudness = u32(volume) * (100 + SoundRng_Next() % 100) << 8 & 0xFF0000;
    Sound_PlayEffect(id, SoundPlain, loudness | Sound_Word(0, 128, 128, true));
    *countdown = base + i32(SoundRng_Next() % u32(std::max(spread, 1)));
}

i32 Sound_VolumeAt(i32 distance) {
    static constexpr i32 Near = 300, Far = 6000;
    // Falls in a straight line between the two limits: distance 3150 gives 128.
    return distance <= Near ? 255 : distance >= Far ? 0 : (Near * 255 - distance * 255) / (Far - Near) + 255;
}

void Sound_UpdateDistanceLoop(u32* slot, i32 id, i32 distance) {
    if (distance >= 6000) return Sound_StopHandleSlot(slot);
    i32 pitch = 128;
    // Once the loop plays, its pitch rises from 36 to 100 and falls back to 37, then repeats.
    if (id == ids::Sound::Ambience137 && plays(*slot, id)) pitch = 100 - std::abs(i32(Game().frameClock / u32(frames(4)) & 0x7F) - 64);
    Sound_UpdateLoop(slot, id, Sound_Word(Sound_VolumeAt(distance), pitch));
}
void Sound_UpdateDistanceLoop152(i32 distance) { Sound_UpdateDistanceLoop(&Sound_State().loopHandles[3], ids::Sound::MapProximity, distance); }
