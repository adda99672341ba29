// Work in the background. The program's end waits for it, so long jobs must check `Job_IsStopped` and sleep by `Job_Sleep`.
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

// True: the job that runs on this thread has to stop. Always false on threads without a job.
bool Job_IsStopped();
bool Job_Sleep(std::chrono::milliseconds time);  // false: the job has to stop, so the sleep may have ended early

struct JobThread {  // with this record the starter of a job asks the job to stop, and sees whether the job has ended
    std::stop_source stop;
    std::atomic<bool> hasEnded = false, sleeps = false;

    void wait() const { hasEnded.wait(false); }
};
std::shared_ptr<JobThread> Job_Run(std::function<void()> work);  // null: no thread can be started, or the calling job has to stop
void Jobs_StopAll();                                             // for the program's end: asks all jobs to stop, and waits for them
void Jobs_Settle(std::chrono::milliseconds most);                // waits until every job has ended or sleeps, but no longer than `most`

template <class Result> struct JobResult {
    std::optional<Result> value;  // none if the work failed
    std::string failure;          // why the work failed: text of its exception
};

// A job with a result. Call its functions on one thread.
template <class Result> class Job {
public:
    Job() = default;
    Job(const Job&) = delete;
    Job& operator=(const Job&) = delete;
    ~Job() { stop(); }

    bool start(std::function<Result()> work) {  // false: nothing was started, for example since the last result still waits for `take`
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
    std::optional<JobResult<Result>> take() {  // none until the job has ended; returns each result once
        if (isIdle() || isRunning()) return {};
        m_thread.reset();
        return std::move(*std::exchange(m_result, nullptr));
    }
    void wait() const {  // the result stays for `take`
        if (m_thread) m_thread->wait();
    }
    void askToStop() const {  // doesn't wait; take the result before the next start
        if (m_thread) m_thread->stop.request_stop();
    }
    void abandon() {  // asks the job to stop and drops its result, without waiting
        askToStop();
        m_thread.reset();
        m_result.reset();
    }
    void stop() {  // waits for the job's end and drops its result
        if (!m_thread) return;
        m_thread->stop.request_stop();
        m_thread->wait();
        take();
    }

private:
    std::shared_ptr<JobThread> m_thread;
    std::shared_ptr<JobResult<Result>> m_result;
};
