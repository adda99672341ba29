/*
 * Checks the writer that works in the background, with a function in place of the disk, and then
 * the direct writing of a file. The writer keeps waiting data and the last result separately for
 * each slot.
 */
#include "core/file_writer.h"
#include "tests/support/work_folder.h"

#include <atomic>
#include <gtest/gtest.h>
#include <mutex>

TEST(BackgroundWriter, KeepsOnlyTheNewestWhileItWrites) {
    // Whoever holds this lock makes the disk busy: the write function then stands still in the
    // writer's thread.
    std::mutex slowDisk;
    std::atomic<int> writes = 0;
    std::string last;
    // Refers to variables of this test, so the writer must be idle before they go out of scope.
    const WriteFunction write = [&](Bytes data) {
        const std::lock_guard wait(slowDisk);
        last.assign(data.begin(), data.end());
        ++writes;
        return last != "bad";
    };
    {
        const std::lock_guard stopped(slowDisk);
        // `BackgroundWriter_Enqueue` must not wait for the disk, which is busy here
        for (char c = '0'; c <= '9'; ++c) EXPECT_TRUE(BackgroundWriter_Enqueue(WriterSlot::State, write, Bytes_Of({&c, 1})));
        // The write can't end while the lock is held, so the wait has to give up.
        EXPECT_FALSE(BackgroundWriter_WaitIdle(1));
    }
    EXPECT_TRUE(BackgroundWriter_WaitIdle(10000));
    // One write may have begun with an early digit before the lock stopped it. Of those that
    // waited, "9" alone is left.
    EXPECT_LE(writes, 2);
    EXPECT_EQ(last, "9");
    EXPECT_TRUE(BackgroundWriter_LastResult(WriterSlot::State));
    EXPECT_TRUE(BackgroundWriter_LastResult(WriterSlot::TurboGrant)) << "nothing has gone wrong there";
    BackgroundWriter_Enqueue(WriterSlot::State, write, Bytes_Of("bad"));
    EXPECT_TRUE(BackgroundWriter_WaitIdle(10000));
    EXPECT_FALSE(BackgroundWriter_LastResult(WriterSlot::State));
    BackgroundWriter_Enqueue(WriterSlot::State, write, Bytes_Of("good"));
    EXPECT_TRUE(BackgroundWriter_WaitIdle(10000));
    EXPECT_TRUE(BackgroundWriter_LastResult(WriterSlot::State)) << "the disk has room again";
    // `Count` is the number of slots and not a slot, so the data is refused and no failure is
    // recorded.
    EXPECT_FALSE(BackgroundWriter_Enqueue(WriterSlot::Count, write, {}));
    EXPECT_TRUE(BackgroundWriter_LastResult(WriterSlot::Count));
}

TEST(FileWriter, ReplacesOrWritesInPlace) {
    const WorkFolder folder;
    EXPECT_EQ(File_WriteReplaceOrDirect("a", Bytes_Of("one")), FileError::None);
    EXPECT_EQ(File_WriteReplaceOrDirect("a", Bytes_Of("two")), FileError::None);
    EXPECT_EQ(folder.read("a"), "two");
    // A missing folder isn't created, so neither way of writing can work.
    EXPECT_NE(File_WriteReplaceOrDirect("none/a", Bytes_Of("x")), FileError::None);
}
