/*
 * Runs each piece of work on a thread of its own and keeps the threads in one locked list, so that
 * they can be joined. Job_Run adds a worker and joins those that have ended by then, and
 * Jobs_StopAll joins the rest. A thread-local pointer leads from a thread to its job's record,
 * where Job_IsStopped and Job_Sleep see a request to stop.
 */
#include "core/job.h"
#include "core/job_watch.h"
#include "core/log.h"

#include <algorithm>
#include <condition_variable>
#include <cstdio>
#include <list>
#include <mutex>
#include <system_error>
#include <thread>

namespace {
struct Worker {
    std::shared_ptr<JobThread> job;
    std::thread thread;
};
struct Workers {
    std::mutex lock;
    std::list<Worker> all;
};
}  // namespace

static Workers& workers() {
    static Workers* const instance = new Workers;  // never destroyed, since threads may still run at the program's end
    return *instance;
}

static thread_local JobThread* s_job;  // job of this thread, null for threads without a job

bool Job_IsStopped() { return s_job && s_job->stop.stop_requested(); }

bool Job_Sleep(std::chrono::milliseconds time) {
    std::mutex lock;
    std::unique_lock held(lock);
    // Nothing notifies it, so the wait ends by the time limit or by a stop request. A thread
    // without a job waits with an empty token, which can't be stopped.
    std::condition_variable_any never;
    if (s_job) s_job->sleeps = true;
    never.wait_for(held, s_job ? s_job->stop.get_token() : std::stop_token(), time, [] { return false; });
    if (s_job) s_job->sleeps = false;
    return !Job_IsStopped();
}

static void runJob(const std::shared_ptr<JobThread>& job, std::function<void()> work) {
    s_job = job.get();
    try {
        work();
    } catch (const std::exception& failure) { ApLog_Print("[VEK Native] work in the background failed: %s\n", failure.what()); }
    work = nullptr;  // frees what the function holds before the job counts as ended
    job->hasEnded = true;
    job->hasEnded.notify_all();
}

static void joinAll(std::list<Worker>& ended) {
    for (Worker& worker : ended) worker.thread.join();
}

static std::list<Worker> takeEnded(std::list<Worker>& all) {
    std::list<Worker> ended;
    for (auto next = all.begin(); next != all.end();) {
        // `next` moves on before the splice, which would otherwise carry the loop into the other
        // list.
        const auto worker = next++;
        if (worker->job->hasEnded) ended.splice(ended.end(), all, worker);
    }
    return ended;
}

std::shared_ptr<JobThread> Job_Run(std::function<void()> work) {
    // Since a job that has to stop can't start another, the loop in Jobs_StopAll comes to an end.
    if (Job_IsStopped()) return nullptr;
    const auto job = std::make_shared<JobThread>();
    std::list<Worker> ended;
    {
        const std::lock_guard held(workers().lock);
        ended = takeEnded(workers().all);
        // The entry comes before the thread. If its memory ran out after the start, destroying the
        // running std::thread would end the program.
        workers().all.emplace_back(job, std::thread());
        try {
            workers().all.back().thread = std::thread(runJob, job, std::move(work));
        } catch (const std::system_error&) {
            workers().all.pop_back();
            joinAll(ended);
            return nullptr;
        }
    }
    joinAll(ended);
    return job;
}

static bool isWorking() {
    const std::lock_guard held(workers().lock);
    return std::ranges::any_of(workers().all, [](const Worker& worker) { return !worker.job->hasEnded && !worker.job->sleeps; });
}

bool Jobs_AreQuiet() { return !isWorking(); }

void Jobs_Settle(std::chrono::milliseconds most) {
    constexpr std::chrono::microseconds Look{200};
    const auto end = std::chrono::steady_clock::now() + most;
    while (isWorking() && std::chrono::steady_clock::now() < end) std::this_thread::sleep_for(Look);
}

void Jobs_StopAll() {
    for (;;) {  // repeats, since a job may have started another one just before the stop
        std::list<Worker> told;
        {
            const std::lock_guard held(workers().lock);
            // The list is emptied here so that the joins run without the lock. A job waiting for
            // it in Job_Run would otherwise never end.
            told.swap(workers().all);
        }
        if (told.empty()) return;
        for (const Worker& worker : told) worker.job->stop.request_stop();
        joinAll(told);
    }
}
