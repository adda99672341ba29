#include "core/job.h"
#include "tests/support/wait.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <thread>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

template <class Result> static JobResult<Result> resultOf(Job<Result>& job) {
    return Wait_Take([&job] { return job.take(); });
}

TEST(Job, HasOneResultThatIsTakenOnce) {
    Job<std::string> job;
    EXPECT_TRUE(job.isIdle());
    EXPECT_FALSE(job.take());
    ASSERT_TRUE(job.start([] { return std::string("done"); }));
    EXPECT_FALSE(job.start([] { return std::string("too early"); }));
    EXPECT_EQ(resultOf(job).value, "done");
    EXPECT_FALSE(job.take());

    ASSERT_TRUE(job.start([]() -> std::string { throw std::runtime_error("no disc"); }));
    const auto failed = resultOf(job);
    EXPECT_FALSE(failed.value);
    EXPECT_EQ(failed.failure, "no disc");
    EXPECT_TRUE(job.isIdle());
}

TEST(Job, EndsAtOnceWhenItIsToldTo) {
    EXPECT_FALSE(Job_IsStopped());
    EXPECT_TRUE(Job_Sleep(1ms));  // true: the whole time has passed; outside of a job nothing can stop the wait
    const auto before = Clock::now();
    std::atomic<int> woken = 0;
    const auto sleepLong = [&woken] { return woken += !Job_Sleep(1min); };
    Job<int> one, other;
    ASSERT_TRUE(one.start(sleepLong) && other.start(sleepLong));
    one.stop();
    EXPECT_TRUE(one.isIdle());
    EXPECT_TRUE(other.isRunning());

    std::atomic<bool> mayStartAnother = true;
    ASSERT_TRUE(Job_Run([&] {
        Job_Sleep(1min);
        mayStartAnother = Job_Run([] {}) != nullptr;
    }));
    Jobs_StopAll();
    EXPECT_FALSE(other.isRunning());
    EXPECT_EQ(woken, 2);
    EXPECT_FALSE(mayStartAnother);
    EXPECT_LT(Clock::now() - before, 10s);
}
