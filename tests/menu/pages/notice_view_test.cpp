/*
 * Prints notices and counts the painted columns of the canvas to learn what the player would see.
 * A longer text paints more columns, so the width tells one notice from another without reading
 * letters. The fixture hides the canvas and removes the sink around each test, so each test calls
 * `NoticeView_Install` itself.
 */
#include "core/notice.h"
#include "menu/pages/notice_view.h"
#include "renderer/canvas.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {
struct NoticeViewTest : testing::Test {
    NoticeViewTest() {
        Canvas_Hide();
        Notice_SetSink([](const char*) {});  // drops notices of earlier tests
        Notice_SetSink(nullptr);
    }
    ~NoticeViewTest() override {
        Canvas_Hide();
        Notice_SetSink(nullptr);
    }
    static int paintedColumns() {  // width of the painted notice in pixels; 0: none
        const auto isPainted = [](int x) {
            for (int y = 0; y < kCanvasHeight; ++y)
                if (g_canvas.pixels[y * kCanvasWidth + x]) return true;
            return false;
        };
        int count = 0;
        for (int x = 0; x < kCanvasWidth; ++x) count += isPainted(x);
        return count;
    }
};
}  // namespace

TEST_F(NoticeViewTest, ShowsWhatSpeaksToThePlayer) {
    Notice_Print("[VEK] The disk is full.\n");  // the notice waits, since nothing shows notices before `NoticeView_Install`
    NoticeView_Install();
    ASSERT_TRUE(g_canvas.shown);
    const int narrow = paintedColumns();
    EXPECT_GT(narrow, 100);
    EXPECT_TRUE(g_canvas.mayStay && g_canvas.mayStay()) << "for some seconds";
    Notice_Print("[VEK] The disk is full. The settings could not be saved, and the old ones stay.\n");
    EXPECT_GT(paintedColumns(), narrow) << "the newest notice takes the place";
    // The long notice must survive a line with this other tag, so the width stays above that of
    // the short one.
    Notice_Print("[VEK Native] for the log\n");
    EXPECT_GT(paintedColumns(), narrow);
}

TEST_F(NoticeViewTest, KeepsOffAnOpenPage) {
    NoticeView_Install();
    // The canvas is taken before the notice comes, as by an open page, so nothing may be painted
    // over it.
    Canvas_Show(nullptr);
    Notice_Print("[VEK] The disk is full.\n");
    EXPECT_EQ(paintedColumns(), 0);
}
