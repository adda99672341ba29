// A file that is written beside the game: no frame waits for the disk, but where each has to be the same every time.
#pragma once
#include "core/job.h"
#include "psx/spu/audio.h"

class WriteBehind {
public:
    bool start(const std::function<bool()>& write) {  // false: it is known to have failed
        finish();
        if (!m_job.start(write)) return write();
        return !Audio_IsQueuedMode() || finish();
    }
    bool finish() {
        m_job.wait();
        const auto done = m_job.take();
        return !done || done->value.value_or(false);
    }

private:
    Job<bool> m_job;
};
