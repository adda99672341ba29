// Work in the background. Each piece runs on a thread of its own, can be told to stop, and has ended before the program does. So work that takes long
// asks Job_IsStopped now and then and sleeps by Job_Sleep only: whatever else it waits for holds up the program's end.
#pragma once
#include <atomic>
#include <chrono>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <utility>

// ---- for the work itself; on a thread that is no job nobody ever asks to stop
bool Job_IsStopped();
bool Job_Sleep(std::chrono::milliseconds time);  // false as soon as the job is told to stop

// ---- for whoever starts it
struct JobThread {  // shared by both
    std::stop_source stop;
    std::atomic<bool> hasEnded = false, sleeps = false;

    void wait() const { hasEnded.wait(false); }
};
std::shared_ptr<JobThread> Job_Run(std::function<void()> work);  // null when there is no thread, or when a job that was told to stop asks for one
void Jobs_StopAll();                                             // for the program's end
void Jobs_Settle(std::chrono::milliseconds most);                // waits until each has ended or sleeps: for runs that shall be the same every time

template <class Result> struct JobResult {
    std::optional<Result> value;  // none when the work failed
    std::string failure;          // what it threw
};

// A job with a result, which waits until it is taken. One thread starts, takes and stops.
template <class Result> class Job {
public:
    Job() = default;
    Job(const Job&) = delete;
    Job& operator=(const Job&) = delete;
    ~Job() { stop(); }

    bool start(std::function<Result()> work) {  // false while another one runs or its result was not taken, and when there is no thread
        if (m_thread) return false;
        auto result = std::make_shared<JobResult<Result>>();
        m_thread = Job_Run([result, work = std::move(work)] {
            try {
                result->value.emplace(work());
            } catch (const std::exception& failure) { result->failure = failure.what(); }
        });
        m_result = std::move(result);
        return m_thread != nullptr;
    }
    bool isIdle() const { return !m_thread; }
    bool isRunning() const { return m_thread && !m_thread->hasEnded; }
    std::optional<JobResult<Result>> take() {  // none until it has ended, and after it was taken
        if (isIdle() || isRunning()) return {};
        m_thread.reset();
        return std::move(*std::exchange(m_result, nullptr));
    }
    void wait() const {  // until the result can be taken
        if (m_thread) m_thread->wait();
    }
    void askToStop() const {  // doesn't wait; its result, if there is one, still has to be taken
        if (m_thread) m_thread->stop.request_stop();
    }
    void abandon() {  // doesn't wait either: it ends by itself, nobody sees its result, and the next one may start at once
        askToStop();
        m_thread.reset();
        m_result.reset();
    }
    void stop() {  // waits for its end; the result is dropped
        if (!m_thread) return;
        m_thread->stop.request_stop();
        m_thread->wait();
        take();
    }

private:
    std::shared_ptr<JobThread> m_thread;
    std::shared_ptr<JobResult<Result>> m_result;
};
