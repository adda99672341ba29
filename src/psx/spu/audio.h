// The one sound stream to the speakers: 44,100 Hz, two channels of 16 bits. Its lock guards everything that the sound processor keeps.
// Without a device the game goes on silently, and nothing needs a lock.
#pragma once
#include "core/perf.h"

struct AudioFrame {
    i16 left, right;
};
inline constexpr int AudioRate = 44100, AudioFramesPerBlank = 735;

class AudioLock {  // keeps the sound device's thread away from the sound processor's state while the object lives; may nest
public:
    AudioLock();
    ~AudioLock();
    AudioLock(const AudioLock&) = delete;
    AudioLock& operator=(const AudioLock&) = delete;

private:
    void* m_stream;
};

// Opens the sound device; true also if it was open already. After a failure, calls return false for five seconds without trying again.
bool Audio_OpenStream();
void Audio_Shutdown();
void Audio_FrameTick();  // call once in each vertical blank; in queued mode this makes the sound

// Queued mode is for recording and playing replays, and for developers' fast runs: the game makes the sound of one blank at a time, whatever the device does.
// Otherwise the device asks for sound when it needs some.
void Audio_SetQueuedMode(bool on);
bool Audio_IsQueuedMode();
int AudioQueue_Push(const AudioFrame* frames, int count);  // returns how many frames fitted
void Audio_ClearQueue();

void Audio_ApplyMute(bool mute, bool keep);    // switches the sound off if `mute` is set and `keep` isn't, otherwise on
u64 Audio_FramesAt44100(i64 count, int rate);  // frames at 44,100 Hz for the time of `count` frames at `rate`, rounded up

// Does the work of the device's thread: fills `frames` from the queue or the sound processor. Needs the lock.
void Audio_Fill(AudioFrame* frames, int count);
