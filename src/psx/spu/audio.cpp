/*
 * Brings the mixed sound to an SDL stream, and keeps the mixer running without one. In direct mode
 * SDL's callback mixes frames when the device asks for them. In queued mode Audio_FrameTick mixes
 * a block for each vertical blank into a ring, and the callback empties it. Both sides share the
 * ring, the counters and the mixer, so AudioLock takes the lock that SDL holds during the
 * callback. Audio_FrameTick also replaces a device that has gone.
 */
#include "psx/spu/audio.h"

#include "core/dev_switches.h"
#include "core/log.h"
#include "core/perf.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_audit.h"
#include "psx/spu/spu_state.h"
#include "psx/spu/xa_stream.h"
#include "renderer/console_asks.h"
#include "renderer/renderer.h"

#include <SDL3/SDL.h>
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <future>
#include <limits>
#include <thread>
#include <utility>

static constexpr int QueueFrames = 16 * AudioFramesPerBlank;
static constexpr int StatsEvery = 60;  // vertical blanks between two checks for new statistics
static constexpr SDL_AudioSpec Contract = {SDL_AUDIO_S16LE, 2, AudioRate};

static struct {
    SDL_AudioStream* stream;
    SDL_AudioDeviceID device;
    bool queued;
    AudioFrame queue[QueueFrames];
    // read is the oldest waiting frame and fill the number of waiting frames; the next free one is
    // at (read + fill) % QueueFrames.
    int read, fill;
    int underruns, overflows, largestRequest;
    int statsCountdown;
    AudioStats printed;
    // The last gain that SDL accepted, or 1 for a new stream.
    float gain = 1;
    u64 retryAt;                // ms; no attempt to open the device before this time
    SDL_AudioDeviceID removed;  // 0 none
    u64 removedAt;              // ms
} s;

AudioLock::AudioLock() : m_stream(s.stream) {
    if (s.stream) SDL_LockAudioStream(s.stream);
}
AudioLock::~AudioLock() {
    // The stream may have been closed or replaced since the constructor, and then the lock is gone
    // with it.
    if (m_stream && m_stream == s.stream) SDL_UnlockAudioStream(s.stream);
}

// Adds in 64 bits and stops at the largest int instead of overflowing.
static void count(int& counter, int frames) { counter = int(std::min<i64>(i64(counter) + frames, std::numeric_limits<int>::max())); }

static int takeQueued(AudioFrame* out, int wanted) {
    int taken = 0;
    while (taken < wanted && s.fill > 0) {
        // A piece ends at the end of the ring. With 300 frames waiting and read 100 before the
        // end, a request for 250 copies 100, then 150 from the start.
        const int piece = std::min({wanted - taken, s.fill, QueueFrames - s.read});
        std::copy_n(s.queue + s.read, piece, out + taken);
        s.read = (s.read + piece) % QueueFrames;
        s.fill -= piece;
        taken += piece;
    }
    return taken;
}

void Audio_Fill(AudioFrame* frames, int wanted) {
    const int made = s.queued ? takeQueued(frames, wanted) : Spu_MixFrames(&frames->left, wanted);
    // What is lacking becomes silence, since the buffer isn't initialised.
    std::fill(frames + made, frames + wanted, AudioFrame{});
    // In queued mode Audio_FrameTick has already passed these frames to Dev_CaptureAudio.
    if (s.queued)
        count(s.underruns, wanted - made);
    else
        Dev_CaptureAudio(frames, wanted);
}

static void SDLCALL Audio_StreamCallback(void*, SDL_AudioStream* stream, int additionalBytes, int) {
    if (!stream || additionalBytes <= 0) return;
    // Rounds up to whole frames: at 4 bytes per frame, 10 bytes ask for 3.
    int frames = (additionalBytes + int(sizeof(AudioFrame)) - 1) / int(sizeof(AudioFrame));
    s.largestRequest = std::max(s.largestRequest, frames);
    while (frames > 0) {
        // The buffer on the stack has a fixed size, so larger requests take several rounds.
        AudioFrame chunk[AudioFramesPerBlank];
        const int size = std::min(frames, AudioFramesPerBlank);
        Audio_Fill(chunk, size);
        if (!SDL_PutAudioStreamData(stream, chunk, size * int(sizeof(AudioFrame)))) return count(s.underruns, size);
        frames -= size;
    }
}

static void closeStream() {
    SDL_DestroyAudioStream(s.stream);
    s.stream = nullptr;
    s.device = 0;
}

static bool complain(const char* what) {
    static bool told;
    // Only the first failure is logged, since the attempts are repeated every few seconds. Always
    // returns false, so that callers can return it directly.
    if (!std::exchange(told, true)) NativeLog_PrintError("[VEK Native] %s: %s\n", what, SDL_GetError());
    return false;
}

static bool checkFormat() {
    SDL_AudioSpec source{}, target{}, device{};
    int deviceFrames = 0;
    if (!SDL_GetAudioDeviceFormat(s.device, &device, &deviceFrames)) deviceFrames = 0;
    if (!SDL_GetAudioStreamFormat(s.stream, &source, &target)) return complain("SDL audio stream format unavailable");
    // Only the source side has to match, as that is what Audio_Fill writes. SDL converts it to the
    // device's format.
    if (source.freq != Contract.freq || source.format != Contract.format || source.channels != Contract.channels) {
        NativeLog_PrintError("[VEK Native] SDL audio rejected fixed PCM contract: got %d Hz format 0x%x channels %d\n", source.freq, unsigned(source.format),
                             source.channels);
        return false;
    }
    NativeLog_Print("[VEK Native] SDL audio stream opened: driver=%s src=%d Hz/%d ch dst=%d Hz/%d ch device=%d Hz/%d ch sampleFrames=%d\n",
                    SDL_GetCurrentAudioDriver(), source.freq, source.channels, target.freq, target.channels, device.freq, device.channels, deviceFrames);
    return true;
}

static void setGain(float gain) {
    // If SDL refuses, s.gain keeps the old value, and Audio_ApplyMute tries again at its next
    // call.
    if (SDL_SetAudioStreamGain(s.stream, gain)) s.gain = gain;
}

static bool isSilentRun() { return Dev_Hidden() || Dev_FastMode(); }

static bool openDevice() {
    // SDL opens the device paused, so no callback runs until the resume at the end, and the ring
    // can be emptied without the lock.
    s.stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &Contract, Audio_StreamCallback, nullptr);
    if (!s.stream) return complain("SDL audio unavailable");
    s.device = SDL_GetAudioStreamDevice(s.stream);
    s.gain = 1;
    s.removed = 0;
    if (!checkFormat()) return false;
    s.read = s.fill = 0;
    SDL_ClearAudioStream(s.stream);
    // A silent run still drives the callback, and thereby the mixer.
    if (isSilentRun()) setGain(0);
    return SDL_ResumeAudioStreamDevice(s.stream) || complain("SDL audio stream resume failed");
}

bool Audio_OpenStream() {
    static constexpr u64 RetryMs = 5000;  // Streamed songs and voice lines ask for the device, so attempts need a pause.
    if (s.stream) return true;
    if (SDL_GetTicks() < s.retryAt) return false;
    // Set before the device is opened, and only if nobody has chosen a size.
    if (!SDL_GetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES)) SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, "1024");
    if (SDL_InitSubSystem(SDL_INIT_AUDIO)) {
        if (openDevice()) return true;
        closeStream();
        // Balances the successful start above, so that the next attempt starts the subsystem
        // afresh.
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    s.retryAt = SDL_GetTicks() + RetryMs;
    return false;
}

void Audio_OnDeviceRemoved(u32 device) {
    if (!SDL_GetAudioDeviceName(device)) return;  // the game doesn't use the device, so nothing of it is left
    s.removed = device;
    s.removedAt = SDL_GetTicks();
}

// SDL moves the stream to another device if there is one. When the sound server ends, SDL finds none, even after the server's restart.
static void replaceRemoved() {
    constexpr u64 MoveMs = 1000;
    // Gives SDL a second to move the stream by itself.
    if (!s.removed || SDL_GetTicks() < s.removedAt + MoveMs) return;
    if (s.stream) {
        // SDL forgets a removed device once nothing uses it. If it still has a name, the stream
        // wasn't moved and has to be opened anew.
        const bool isStillUsed = SDL_GetAudioDeviceName(s.removed);
        if (!isStillUsed) return void(s.removed = 0);
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, SDL_GetCurrentAudioDriver());  // another driver could take the sound card before the server is back
        closeStream();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    // If this fails, s.removed stays set, so each later tick comes here again, and retryAt spaces
    // the attempts.
    Audio_OpenStream();
}

bool Audio_Shutdown() {
    constexpr std::chrono::seconds Patience{2};
    // Taken out of s first, so that no other function uses the stream while it is being destroyed.
    SDL_AudioStream* const stream = std::exchange(s.stream, nullptr);
    s.device = 0;
    s.gain = 1;
    s.retryAt = s.removed = 0;
    XaStream_Clear();
    if (!stream) return true;
    std::promise<void> closed;
    std::future<void> end = closed.get_future();
    // Closing the device can block, so a thread of its own does it, and the program waits two
    // seconds at most. The thread owns the stream and the promise, and can go on after this
    // function has returned.
    std::thread([stream, closed = std::move(closed)]() mutable {
        SDL_DestroyAudioStream(stream);
        closed.set_value();
    }).detach();
    // The thread may still be inside SDL, so the subsystem must not be ended here.
    if (end.wait_for(Patience) != std::future_status::ready) return false;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return true;
}

void Audio_ApplyMute(bool mute, bool keep) {
    // keep wins over mute.
    const float gain = mute && !keep ? 0.f : 1.f;
    if (!s.stream) {
        s.gain = 1;
        return;
    }
    const AudioLock lock;
    if (gain != s.gain) setGain(gain);
}

// In a silent run mute is true and keep false, so focus can't bring the sound back.
void Audio_FollowFocus(bool focused) { Audio_ApplyMute(isSilentRun() || g_rendererOptions.muteWhenUnfocused, !isSilentRun() && focused); }

void Audio_ClearQueue() {
    const AudioLock lock;
    s.read = s.fill = 0;
    if (s.stream) SDL_ClearAudioStream(s.stream);
}

void Audio_SetQueuedMode(bool on) {
    const AudioLock lock;
    if (s.queued == on) return;
    s.queued = on;
    // Takes the lock a second time, which SDL's recursive mutexes allow.
    Audio_ClearQueue();
}
bool Audio_IsQueuedMode() { return s.queued; }

int AudioQueue_Push(const AudioFrame* frames, int wanted) {
    int taken = 0;
    while (taken < wanted && s.fill < QueueFrames) {
        // A piece is limited by the request, the free room and the end of the ring. This function
        // takes no lock itself; Audio_FrameTick holds it.
        const int write = (s.read + s.fill) % QueueFrames, piece = std::min({wanted - taken, QueueFrames - s.fill, QueueFrames - write});
        std::copy_n(frames + taken, piece, s.queue + write);
        s.fill += piece;
        taken += piece;
    }
    // In a full ring the newest frames are dropped, and the waiting ones stay.
    count(s.overflows, std::max(wanted - taken, 0));
    return taken;
}

AudioStats Audio_Stats() {
    const AudioLock lock;
    // SDL counts in bytes and returns -1 on failure, which counts as nothing waiting.
    const int waiting = s.stream ? std::max(SDL_GetAudioStreamQueued(s.stream), 0) : 0;
    return {s.underruns, s.overflows, s.fill + waiting / int(sizeof(AudioFrame)), s.largestRequest};
}

static bool statsAreNew(AudioStats& stats) {
    if (s.statsCountdown > 0) {
        --s.statsCountdown;
        return false;
    }
    s.statsCountdown = StatsEvery;
    stats = Audio_Stats();
    const AudioStats& old = s.printed;
    // A larger request alone isn't reported as long as no frame was lacking or dropped.
    if (!stats.underrunFrames && !stats.overflowFrames) return false;
    if (stats.underrunFrames == old.underrunFrames && stats.overflowFrames == old.overflowFrames && stats.largestRequest == old.largestRequest) return false;
    s.printed = stats;
    return true;
}

void Audio_FrameTick() {
    if (!g_spu.initialised) return;
    // Runs before the lock is taken, since it may close the stream and open another.
    replaceRemoved();
    AudioStats stats;
    bool print;
    {
        const PerfSection section(PerfSlot::AudioVblank);
        const AudioLock lock;
        SpuAudit_NextFrame();
        if (s.queued || !s.stream) {  // without a device nobody hears the sound, but streamed tracks come to their end
            AudioFrame frames[AudioFramesPerBlank];
            const int made = Spu_MixFrames(&frames->left, AudioFramesPerBlank);
            if (s.queued) AudioQueue_Push(frames, made);
            Dev_CaptureAudio(frames, made);
        }
        print = statsAreNew(stats);
    }
    // Logged after the lock is released, so that the callback doesn't wait for the output.
    if (print)
        NativeLog_Print("[VEK Native] Audio output stats: underrunFrames=%d overflowFrames=%d queuedFrames=%d callbackMaxRequestFrames=%d\n",
                        stats.underrunFrames, stats.overflowFrames, stats.queuedFrames, stats.largestRequest);
}

u64 Audio_FramesAt44100(i64 count, int rate) {
    if (count <= 0 || rate <= 0) return 0;
    // Rounds up, so that a started frame counts: with an AudioRate of 44100, 100 frames at 8000 Hz
    // are 551.25 and give 552.
    return (u64(count) * AudioRate + u64(rate) - 1) / u64(rate);
}
