// Writes one file at a time in the background.
#pragma once
#include "core/job.h"
#include "psx/spu/audio.h"

class WriteBehind {
public:
    // First waits for the previous file. False: this file could not be written. True: written, or still being written.
    bool start(const std::function<bool()>& write) {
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
