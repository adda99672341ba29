// A published list, fetched in the background and saved as a file. `PublishedList` can be used on any thread.
#pragma once
#include "core/digest.h"
#include "core/job.h"
#include <condition_variable>
#include <mutex>
#include <vector>

enum class ListState { NotStarted, Checking, Held, Missing };
enum class ListSource { None, Fetched, Cached };
struct ListStatus {
    ListState state = ListState::NotStarted;
    ListSource source = ListSource::None;
    std::string text;  // why the last fetch failed; otherwise empty
};

// empty: no readable file of at most `limit` bytes
std::vector<u8> ListCache_Read(const std::string& path, std::size_t limit);
// Writes the file if `fetched` differs from `cached`. False: the file could not be written.
bool ListCache_Save(const std::string& path, Bytes fetched, const std::vector<u8>& cached);

template <class List> class PublishedList {
public:
    using Held = std::shared_ptr<const List>;

    ListStatus status() const {
        const std::lock_guard lock(m_lock);
        return {m_state, m_list ? m_source : ListSource::None, m_text};
    }
    Held list() const {
        const std::lock_guard lock(m_lock);
        return m_list;
    }

    // `check` fetches the list in the background, must not throw, and returns why it failed, or an empty text. False: no fetch was started.
    bool start(std::function<std::string()> check, const char* noThread) {
        {
            const std::lock_guard lock(m_lock);
            if (m_state == ListState::Checking) return false;
            m_state = ListState::Checking;
            m_text.clear();
        }
        const auto run = [this, check = std::move(check)] { finish(check()); };
        if (Job_Run(run)) return true;
        finish(noThread);
        return false;
    }
    void install(Held list, ListSource source) {
        const std::lock_guard lock(m_lock);
        m_list = std::move(list);
        m_source = source;
    }
    void drop() { install(nullptr, ListSource::None); }

    void forget() {  // for tests: back to the state before the first fetch
        const std::lock_guard lock(m_lock);
        m_list = nullptr;
        m_state = ListState::NotStarted;
        m_text.clear();
    }

    // also returns when the caller's own job has to stop
    void waitForEnd(std::chrono::milliseconds most) const {
        const auto end = std::chrono::steady_clock::now() + most;
        std::unique_lock lock(m_lock);
        while (m_state == ListState::Checking && !Job_IsStopped() && std::chrono::steady_clock::now() < end)
            m_changed.wait_for(lock, std::chrono::milliseconds(25));
    }

private:
    void finish(std::string text) {
        const std::lock_guard lock(m_lock);
        m_state = m_list ? ListState::Held : ListState::Missing;
        m_text = std::move(text);
        m_changed.notify_all();
    }

    mutable std::mutex m_lock;
    mutable std::condition_variable m_changed;
    ListState m_state = ListState::NotStarted;
    ListSource m_source = ListSource::None;
    std::string m_text;
    Held m_list;
};

// Starts a fetch of the list when a seed lacks a track, unless the list was already fetched, and logs the result.
class SeedListCheck {
public:
    struct Texts {
        const char *name, *check, *missing;
    };
    explicit SeedListCheck(Texts texts) : m_texts(texts) {}
    // Call regularly while a seed is played. isForced: even if the list was already fetched.
    void run(bool isForced, const ListStatus& status, const std::string& address, const std::function<bool()>& start);

private:
    void tellEnd(const ListStatus& status) const;

    const Texts m_texts;
    bool m_wasChecking = false, m_hasStarted = false;
    u64 m_seed = 0;
};
