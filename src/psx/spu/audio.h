// The one sound stream to the speakers. Its lock guards the sound processor's state.
#pragma once
#include "core/perf.h"

struct AudioFrame {
    i16 left, right;
};
inline constexpr int AudioRate = 44100, AudioFramesPerBlank = 735;

class AudioLock {  // keeps the sound device's thread away from the sound processor's state; may nest
public:
    AudioLock();
    ~AudioLock();
    AudioLock(const AudioLock&) = delete;
    AudioLock& operator=(const AudioLock&) = delete;

private:
    void* m_stream;
};

// True also if the device was open already. After a failure, calls return false for five seconds without trying.
bool Audio_OpenStream();
bool Audio_Shutdown();                   // false: the sound server doesn't answer, and `SDL_Quit` would wait for it for ever
void Audio_OnDeviceRemoved(u32 device);  // if the game used this device, opens a new one; until that succeeds, the game goes on without sound
void Audio_FrameTick();                  // call once in each vertical blank

// Queued mode makes the sound of one blank at a time, whatever the device does. Otherwise the device asks for sound when needed.
void Audio_SetQueuedMode(bool on);
bool Audio_IsQueuedMode();
int AudioQueue_Push(const AudioFrame* frames, int count);  // returns how many frames fitted
void Audio_ClearQueue();

void Audio_ApplyMute(bool mute, bool keep);    // switches the sound off if `mute` is set and `keep` isn't, otherwise on
u64 Audio_FramesAt44100(i64 count, int rate);  // frames at 44,100 Hz for the time of `count` frames at `rate`, rounded up

// Needs the lock.
void Audio_Fill(AudioFrame* frames, int count);
