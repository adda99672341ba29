#include "core/store_dir.h"
#include "tests/support/places.h"

#include <gtest/gtest.h>
#include <thread>

TEST(StoreDir, OneHolderAtATime) {
    const ScratchFolder folder;
    StoreDir first{folder.path(), {}, {}}, second{folder.path(), {}, {}};
    EXPECT_TRUE(StoreDir_Lock(first, false));
    EXPECT_FALSE(StoreDir_Lock(first, false));
    EXPECT_FALSE(StoreDir_Lock(second, false));
    const std::jthread release([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        StoreDir_Unlock(first);
    });
    EXPECT_TRUE(StoreDir_Lock(second, true));
    EXPECT_EQ(LockFile_OpenPrimary(first), PlatLock::Held);
    EXPECT_EQ(LockFile_OpenPrimary(second), PlatLock::Busy);
    StoreDir missing{folder / "none", {}, {}};
    EXPECT_EQ(LockFile_OpenPrimary(missing), PlatLock::Error);
}

TEST(StoreDir, FilesAreMadeOnceAndGoQuietly) {
    const ScratchFolder folder;
    const StoreDir store{folder.path(), {}, {}};
    EXPECT_EQ(File_WriteNew(folder / "b", Bytes_Of("one")), FileError::None);
    EXPECT_EQ(File_WriteNew(folder / "b", Bytes_Of("two")), FileError::Other);
    EXPECT_TRUE(File_ReadSha256Verified(folder / "b", 3, "7692C3AD3540BB803C020B3AEE66CD8887123234EA0C6E7143C0ADD73FF431ED"));
    EXPECT_FALSE(File_ReadSha256Verified(folder / "b", 4, "7692C3AD3540BB803C020B3AEE66CD8887123234EA0C6E7143C0ADD73FF431ED"));
    EXPECT_TRUE(StoreDir_Delete(store, "b") && StoreDir_Delete(store, "b"));
    ASSERT_TRUE(Dir_Create(folder / "kept"));
    EXPECT_TRUE(StoreDir_Delete(store, "kept"));
    EXPECT_EQ(Plat_Stat(folder / "kept").kind, PlatKind::Folder);
}
