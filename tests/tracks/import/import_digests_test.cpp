#include "core/digest.h"
#include "tracks/import/import_digests.h"

#include <gtest/gtest.h>
#include <stdexcept>

static std::string whatGoesWrong(std::FILE* file, const std::atomic<i32>* cancel) {
    try {
        ImportSha256_HexOfFile(file, "folder/patch.xdelta", nullptr, cancel);
    } catch (const std::runtime_error& error) { return error.what(); }
    return "";
}

TEST(ImportDigests, FileIsHashedWholeFromItsStart) {
    std::FILE* file = std::tmpfile();
    const std::atomic<i32> cancel = 1;
    u64 size = 9;
    EXPECT_EQ(ImportSha256_HexOfFile(file, "", &size, &cancel), Sha256_Hex({}));  // an empty file is done before anybody can stop it
    EXPECT_EQ(size, 0u);
    const std::string text((1 << 20) + 5, 'x');
    std::fwrite(text.data(), 1, text.size(), file);
    EXPECT_EQ(ImportSha256_HexOfFile(file, "", &size), Sha256_Hex(Bytes_Of(text)));
    EXPECT_EQ(size, text.size());
    EXPECT_EQ(std::ftell(file), 0);
    EXPECT_EQ(whatGoesWrong(file, &cancel), "Cancelled");
    std::fclose(file);
    file = std::fopen("/", "r");
    EXPECT_EQ(whatGoesWrong(file, nullptr), "Cannot read patch.xdelta");
    std::fclose(file);
}

TEST(ImportDigests, TrackKeepsItsIdentifier) {
    EXPECT_EQ(NameUuid_Make("", 0), "ea12c376-ab75-5432-bc4c-d5430dbc5dcd");
    EXPECT_EQ(NameUuid_Make("ab", -3), "45b2d4d0-a65f-5238-92b0-4e2b5104cbcb");
}
