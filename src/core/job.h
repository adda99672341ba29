// Work in the background. Each job runs on a thread of its own and can be asked to stop. The program's end waits for all jobs. So a long job has to check
// Job_IsStopped now and then, and to sleep only by Job_Sleep.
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

// ---- for the work itself; on threads without a job Job_IsStopped is always false
bool Job_IsStopped();
bool Job_Sleep(std::chrono::milliseconds time);  // true: the time has passed; false: the job has to stop, so the sleep ended early

// ---- for the code that starts a job
struct JobThread {  // with this record the starter of a job asks the job to stop, and sees whether the job has ended
    std::stop_source stop;
    std::atomic<bool> hasEnded = false, sleeps = false;

    void wait() const { hasEnded.wait(false); }
};
std::shared_ptr<JobThread> Job_Run(std::function<void()> work);  // null if no thread can be started, or if the caller is a job that has to stop
void Jobs_StopAll();                                             // for the program's end: asks all jobs to stop, and waits for them
void Jobs_Settle(std::chrono::milliseconds most);                // waits until every job has ended or sleeps, but no longer than `most`

template <class Result> struct JobResult {
    std::optional<Result> value;  // none if the work failed
    std::string failure;          // why the work failed: text of its exception
};

// A job with a result, which `take` returns. The same thread has to start the job, take the result and stop the job.
template <class Result> class Job {
public:
    Job() = default;
    Job(const Job&) = delete;
    Job& operator=(const Job&) = delete;
    ~Job() { stop(); }

    bool start(std::function<Result()> work) {  // false: nothing was started, since a job runs, its result waits for `take`, or `Job_Run` has returned null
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
    void wait() const {  // waits for the job's end; the result stays for `take`
        if (m_thread) m_thread->wait();
    }
    void askToStop() const {  // doesn't wait; the job's result still has to be taken before the next start
        if (m_thread) m_thread->stop.request_stop();
    }
    void abandon() {  // asks the job to stop and drops its result, but doesn't wait; the next job may start immediately
        askToStop();
        m_thread.reset();
        m_result.reset();
    }
    void stop() {  // asks the job to stop, waits for its end and drops the result
        if (!m_thread) return;
        m_thread->stop.request_stop();
        m_thread->wait();
        take();
    }

private:
    std::shared_ptr<JobThread> m_thread;
    std::shared_ptr<JobResult<Result>> m_result;
};
