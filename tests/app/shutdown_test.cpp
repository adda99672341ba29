#include "ap/session/ws.h"
#include "app/shutdown.h"
#include "core/fatal.h"
#include "core/file_writer.h"
#include "renderer/renderer.h"
#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>
#include <thread>

// The program's end must not wait for a busy connection, but for the file that is being written.
TEST(Shutdown, FinishesFilesWhileALongMessageIsRead) {
    using namespace std::chrono_literals;
    const auto endWithWork = [] {
        setenv("VEK_DEV_HIDDEN", "1", 1);  // no message box
        g_renderer.initialised = true;
        std::atexit(App_ShutdownIfStarted);
        wslink::g_times.close = 0;
        wslink::freeLater({&g_renderer, [](void*) { std::this_thread::sleep_for(1min); }});  // keeps the connections' thread busy, like a long message
        const auto write = [](Bytes) {
            std::this_thread::sleep_for(1s);
            return std::fputs("file written", stderr) >= 0;
        };
        BackgroundWriter_Enqueue(WriterSlot::State, write, {});
        Native_Fatal(nullptr, "test");
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(endWithWork(), testing::ExitedWithCode(1), "file written");
}
