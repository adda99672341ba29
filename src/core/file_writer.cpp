/*
 * Runs write jobs on one background thread, with one waiting job for each slot, and offers quick
 * file writes that leave the flush to that thread. The first valid enqueue starts the writer.
 * File_Append and File_WriteQuickly hand the data to the system at once and then queue only the
 * file's path in the Flushed slot.
 */
#include "core/file_writer.h"

#include "platform/unflushed.h"

#include <atomic>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

static constexpr int Slots = static_cast<int>(WriterSlot::Count);

namespace {

// The mutex guards the jobs and m_busy. The results are atomic, so lastResult needs no lock.
class Writer {
public:
    Writer() {
        try {
            std::thread(&Writer::run, this).detach();
            m_runs = true;
        } catch (const std::system_error&) {}  // without a thread, data is written immediately
    }

    // Without a thread the write happens here, and false only says that nothing was queued:
    // lastResult tells whether it worked.
    bool enqueue(int slot, WriteFunction write, Bytes data) {
        if (!m_runs) {
            m_hasFailed[slot] = !write(data);
            return false;
        }
        const std::lock_guard lock(m_mutex);
        m_jobs[slot].write = std::move(write);
        m_jobs[slot].data.assign(data.begin(), data.end());
        m_work.notify_one();
        return true;
    }

    // A job being written has already left its slot, so m_busy must be checked as well as the
    // slots.
    bool waitIdle(int timeoutMs) {
        std::unique_lock lock(m_mutex);
        return m_idle.wait_for(lock, std::chrono::milliseconds(timeoutMs), [&] { return !m_busy && !isPending(); });
    }

    bool lastResult(int slot) const { return !m_hasFailed[slot]; }

private:
    struct Job {
        WriteFunction write;  // an empty function: nothing waits in this slot
        std::vector<u8> data;
    };

    bool isPending() const {
        for (const Job& job : m_jobs)
            if (job.write) return true;
        return false;
    }

    void run() {
        std::unique_lock lock(m_mutex);
        for (;;) {
            m_work.wait(lock, [&] { return isPending(); });
            for (int i = 0; i < Slots; ++i) {
                if (!m_jobs[i].write) continue;
                // Emptying the slot before the lock is released lets enqueue put newer data there
                // during the write. That data then waits for its own turn.
                Job job = std::exchange(m_jobs[i], {});
                m_busy = true;
                lock.unlock();
                m_hasFailed[i] = !job.write(job.data);
                lock.lock();
                // If a newer job has arrived meanwhile, its data must not be overwritten with the
                // old buffer.
                if (!m_jobs[i].write) m_jobs[i].data = std::move(job.data);  // keeps the memory for the next content
                m_busy = false;
            }
            m_idle.notify_all();
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_work, m_idle;
    Job m_jobs[Slots];
    std::atomic<bool> m_hasFailed[Slots] = {};
    bool m_busy = false, m_runs = false;
};

// Lets BackgroundWriter_WaitIdle and BackgroundWriter_LastResult see whether a writer exists
// without starting one. While it is null, both return true.
std::atomic<Writer*> s_writer;  // never destroyed, since its thread never ends

Writer& startedWriter() {
    static Writer* const writer = new Writer;
    s_writer = writer;
    return *writer;
}

bool isSlot(WriterSlot slot) { return slot >= WriterSlot::State && slot < WriterSlot::Count; }

}  // namespace

bool BackgroundWriter_Enqueue(WriterSlot slot, WriteFunction write, Bytes data) {
    return isSlot(slot) && write && startedWriter().enqueue(static_cast<int>(slot), std::move(write), data);
}

bool BackgroundWriter_WaitIdle(int timeoutMs) {
    Writer* const writer = s_writer;
    return !writer || writer->waitIdle(timeoutMs);
}

bool BackgroundWriter_LastResult(WriterSlot slot) {
    Writer* const writer = s_writer;
    return !writer || !isSlot(slot) || writer->lastResult(static_cast<int>(slot));
}

static void flushLater(const std::string& path) {
    BackgroundWriter_Enqueue(
        WriterSlot::Flushed,
        [](Bytes name) {
            return Plat_SyncDisk({name.begin(), name.end()});
        },
        Bytes_Of(path));
}

bool File_Append(const std::string& path, std::string_view text) {
    std::FILE* file = Plat_Open(path, "a");
    // A folder in the file's place is moved aside; for other errors the parent folders are
    // created. Then the file is opened once more.
    if (!file && (errno == EISDIR ? File_KeepDamaged(path) : Dir_CreateParents(path))) file = Plat_Open(path, "a");
    const bool isWritten = file && std::fwrite(text.data(), 1, text.size(), file) == text.size();
    if (!file || std::fclose(file) != 0 || !isWritten) return false;
    flushLater(path);
    return true;
}

FileError File_WriteQuickly(const std::string& path, Bytes data) {
    if (!Plat_WriteUnflushed(path, data.data(), data.size())) return File_WriteReplaceOrDirect(path, data);
    flushLater(path);
    return FileError::None;
}

FileError File_WriteReplaceOrDirect(const std::string& path, Bytes data) {
    const FileError error = File_WriteWhole(path, data);
    // errno still comes from the failed write, so no call that changes it may come between.
    const bool isInTheWay = error == FileError::Refused || (error == FileError::Other && (errno == EBUSY || errno == EXDEV));
    return isInTheWay ? File_Overwrite(path, data) : error;
}
