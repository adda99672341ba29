/*
 * Checks that a file's digest covers all of it wherever the file stands, that hashing stops with
 * its job, and that identifiers made from names stay fixed.
 */
#include "core/digest.h"
#include "core/job.h"
#include "tracks/import/import_digests.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <thread>

static std::string whatGoesWrong(std::FILE* file) {
    try {
        ImportSha256_HexOfFile(file, "folder/patch.xdelta");
    } catch (const std::runtime_error& error) { return error.what(); }
    return "";
}

TEST(ImportDigests, FileIsHashedWholeFromItsStart) {
    std::FILE* file = std::tmpfile();
    u64 size = 9;
    EXPECT_EQ(ImportSha256_HexOfFile(file, "", &size), Sha256_Hex({}));
    EXPECT_EQ(size, 0u);
    // Five bytes more than 1 MiB. Writing leaves the position at the end, so a right digest shows
    // that hashing goes back to the start first.
    const std::string text((1 << 20) + 5, 'x');
    std::fwrite(text.data(), 1, text.size(), file);
    EXPECT_EQ(ImportSha256_HexOfFile(file, "", &size), Sha256_Hex(Bytes_Of(text)));
    EXPECT_EQ(size, text.size());
    EXPECT_EQ(std::ftell(file), 0);
    std::string refusal;
    const auto job = Job_Run([&] {
        while (!Job_IsStopped()) std::this_thread::yield();
        refusal = whatGoesWrong(file);
    });
    // The stop must come before the wait, as the job spins until it sees it.
    job->stop.request_stop();
    job->wait();
    EXPECT_EQ(refusal, "Cancelled");
    std::fclose(file);
    // Linux opens a folder for reading, but reads from it fail.
    file = std::fopen("/", "r");
    EXPECT_EQ(whatGoesWrong(file), "Cannot read patch.xdelta");
    std::fclose(file);
}

TEST(ImportDigests, TrackKeepsItsIdentifier) {
    EXPECT_EQ(NameUuid_Make("", 0), "ea12c376-ab75-5432-bc4c-d5430dbc5dcd");
    EXPECT_EQ(NameUuid_Make("ab", -3), "45b2d4d0-a65f-5238-92b0-4e2b5104cbcb");
}
