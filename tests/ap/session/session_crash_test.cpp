// Tests that a killed program loses nothing that was saved, and that nothing counts twice.
#include "core/ids/item.h"
#include "core/secret_text.h"
#include "tests/ap/session/session_seat.h"
#include "tests/support/crash_moments.h"
#include <bit>
#include <cstdlib>
#include <set>
#include <unistd.h>

namespace {

constexpr const char *AddressVariable = "VEK_TEST_ROOM", *FolderVariable = "VEK_TEST_SAVE", *KeyVariable = "VEK_TEST_DATA_HOME";
// The program below sends the checks from `First` to `Last`. The room ignores those after `LastHeard`, so only the program's files keep them.
constexpr i64 First = 101, Last = 108, LastHeard = 103;
constexpr i64 FruitOfCheck = 7;
constexpr i64 Bosses = 5;

std::string filesOf(const std::string& folder) {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) names.insert(entry.path().lexically_relative(folder).string());
    return nlohmann::json(names).dump();
}

}  // namespace

// Not a test, but a program that the next test runs. That test copies the folder `save` before each change, as a kill at that moment would leave it.
TEST_F(SessionRoom, DISABLED_ProgramThatIsKilled) {
    const char *const address = std::getenv(AddressVariable), *const save = std::getenv(FolderVariable);
    if (!address || !save) GTEST_SKIP();
    setenv("XDG_DATA_HOME", std::getenv(KeyVariable), 1);  // folder with the secret key that this program and the next test share
    g_testPlan.rules.banksQuenna = true;
    Seat ann;
    seats = {&ann};
    ann.play([&] { PendingStore_SetRoot(save); });
    ann.join(address, "ann");
    if (!until([&] { return ann.play(ApSession_IsQuennaShopKnown); })) _exit(2);
    for (i64 location = First; location <= Last; ++location) {
        ann.play([&] {
            ApSession_SendCheck(location);
            if (location < First + Bosses) ApBoss_RecordWin(1u << (location - First));
            ApSession_BankQuenna(FruitOfCheck);
        });
        if (location <= LastHeard && !until([&] { return ann.session().checks.sent.empty(); })) _exit(3);
    }
    _exit(0);
}

TEST_F(SessionRoom, AKilledProgramLosesNothingAndNothingCountsTwice) {
    g_testPlan.rules.banksQuenna = true;
    // each item adds one fruit to the bank; `collected` below leaves this fruit out
    for (auto& [location, placed] : room.placed) placed.item = ids::Items::id(ids::Items::FurtherItem);
    ScriptedServer server(room);
    const ScratchFolder save;
    Secret_NameOf("");  // makes the secret key that this test and the killed program share
    const std::string address = server.address();
    const auto program = [&] {
        setenv("ASAN_OPTIONS", "detect_leaks=0", 1);  // the leak check doesn't work in a process that is being traced
        setenv(AddressVariable, address.c_str(), 1);
        setenv(FolderVariable, save.path().c_str(), 1);
        setenv(KeyVariable, std::getenv("XDG_DATA_HOME"), 1);
        for (const char* shard : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(shard);
        execl("/proc/self/exe", "tests", "--gtest_also_run_disabled_tests", "--gtest_filter=*ProgramThatIsKilled", nullptr);
        _exit(4);
    };

    std::string lastFiles;
    i64 earned = First - 1;
    int restarts = 0;
    const auto startAgain = [&](const std::string& copy) {
        if (std::exchange(lastFiles, filesOf(copy)) == lastFiles) return;
        ScriptedRoom now;
        {
            const std::lock_guard guard(room.lock);
            now.slots = room.slots;
            now.storage = room.storage;  // contains the feed token, by which the program recognises the room
            std::erase_if(now.storage, [](const auto& entry) { return entry.first.starts_with("vek_quenna") || entry.first.starts_with("vek_boss"); });
            now.placed = room.placed;
            now.packages = room.packages;
            room.isDeaf = room.slots[0].checked.contains(LastHeard);
        }
        ScriptedServer later(now);
        Seat ann;
        seats = {&ann};
        ann.play([&] { PendingStore_SetRoot(copy); });
        ann.join(later.address(), "ann");
        ASSERT_TRUE(
            until([&] { return ann.play(ApSession_IsQuennaShopKnown) && ann.play(ApSession_HasScoutInfo) && ann.session().checks.unconfirmed.empty(); }));
        const i64 banked = ann.play(ApSession_GetQuennaBanked), beaten = std::popcount(ann.play(ApSession_GetBossWonBits) & ((1u << Bosses) - 1));
        const std::lock_guard guard(now.lock);
        const std::set<i64>& checked = now.slots[0].checked;
        const i64 checks = std::ssize(checked), collected = banked - std::ssize(now.slots[0].items);
        EXPECT_TRUE(collected == checks * FruitOfCheck || collected == (checks - 1) * FruitOfCheck) << collected << " with " << checks;
        EXPECT_TRUE(beaten == std::min(checks, Bosses) || beaten == std::min(checks - 1, Bosses)) << beaten << " with " << checks;
        const i64 last = checked.empty() ? First - 1 : *checked.rbegin();
        EXPECT_EQ(i64(checked.size()), last - First + 1) << "one was lost in between: " << nlohmann::json(checked);
        EXPECT_GE(last, earned);
        earned = last;
        for (const auto& [location, times] : now.checkCount) EXPECT_EQ(times, 1) << location;
        ++restarts;
    };
    ASSERT_GT(CrashMoments_Each(save.path(), program, startAgain), 0);
    EXPECT_EQ(earned, Last);
    EXPECT_GE(restarts, 10);
}
