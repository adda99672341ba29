/*
 * Checks the rules for progress and for what is written to the memory card: completion totals,
 * merged records, unlock conditions, the checksum of a save and the names of ghost files. The
 * functions are called directly and no card file is used. Names are encoded and then decoded
 * again, and the checksum is tested by spoiling single bytes of sealed data.
 */
#include "core/ids/progress.h"
#include "game/engine/cards/memory_card.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/save_crc.h"
#include "tests/support/console_static.h"
#include "tests/support/fresh_game.h"

#include <array>
#include <gtest/gtest.h>

using namespace ids;

TEST(Progress, AFullRecordIsOneHundredAndOnePerCent) {
    const FreshGame fresh;
    AdventureProfile profile{};
    EXPECT_EQ(Progress_ComputeTotals(profile).total, 0);
    for (u32& word : profile.rewardBits) word = ~0u;
    const Completion whole = Progress_ComputeTotals(profile);
    EXPECT_EQ(whole.total, 101);
    for (const i32 tokens : whole.colours) EXPECT_EQ(tokens, 4);
}

TEST(Progress, WhatWasOpenedInEitherOfTwoRecordsStaysOpen) {
    const FreshGame fresh;
    static auto& a = Console_Static<RecordsBlock>();
    RecordsBlock& b = Progress_Records();
    a = b = {};
    // The two records have different bits set, 1 and 2. After the merge both must hold 1 | 2 = 3,
    // as the merge writes to both sides.
    a.unlockBits[1] = a.track[17].flags = 1;
    b.unlockBits[1] = b.track[17].flags = 2;
    Progress_MergeRecords(a, b);
    for (const RecordsBlock* const records : {&a, &b}) {
        EXPECT_EQ(records->unlockBits[1], 3u);
        EXPECT_EQ(records->track[17].flags, 3u);
    }
}

// A number from 0 up is a bit in the unlock words, so 40 is bit 8 of word 1. Negative numbers are
// rules: -1 holds here without any unlock, and -2 holds with one player but not with two.
TEST(Progress, ConditionsAreBitsOrRules) {
    const FreshGame fresh;
    Game().playerCount2 = 1;
    EXPECT_TRUE(Unlocks_TestCondition(-1));
    EXPECT_TRUE(Unlocks_TestCondition(-2));
    EXPECT_FALSE(Unlocks_TestCondition(-3));
    EXPECT_FALSE(Unlocks_TestCondition(40));
    Progress_Records().unlockBits[1] = 1u << 8;
    EXPECT_TRUE(Unlocks_TestCondition(40));
    // Far beyond the unlock words, so the answer must be no instead of a read outside them.
    EXPECT_FALSE(Unlocks_TestCondition(32000));
    Game().playerCount2 = 2;
    EXPECT_FALSE(Unlocks_TestCondition(-2));
}

TEST(SaveCrc, FindsEveryChangedByte) {
    const FreshGame fresh;
    std::array<u8, 1500> data;
    for (std::size_t i = 0; i < data.size(); ++i) data[i] = u8(i * 7);
    SaveCrc_Seal(data);
    // The check is spread over several calls. It answers Done while there is more to do, twice for
    // 1500 bytes, and then 0 for intact data or 1 for damaged data.
    const auto check = [&] {
        i32 result, steps = 0;
        while ((result = SaveCrc_CheckStep(data)) == CardResult::Done) ++steps;
        EXPECT_EQ(steps, 2);
        return result;
    };
    EXPECT_EQ(check(), 0);
    for (const std::size_t at : {0, 700, 1499}) {
        data[at] ^= 0x10;
        EXPECT_EQ(check(), 1);
        // The same XOR again restores the byte, so the next round has a single error as well.
        data[at] ^= 0x10;
    }
}

TEST(GhostNames, HoldAllOfTheGhost) {
    const FreshGame fresh;
    const struct {
        // A time too long for the name is capped, so 600000 comes back as 575999. The other values
        // must come back unchanged.
        i32 serial, track, character, time, shown;
    } cases[] = {{0, 0, 0, 0, 0}, {3, 15, 12, 123456, 123456}, {7, 17, 15, 600000, 575999}, {1, 16, 8, 1, 1}};
    for (const auto& c : cases) {
        char name[20];
        MemCard_EncodeGhostName(name, c.serial, c.track, c.character, c.time);
        GhostEntry entry;
        MemCard_DecodeGhostName(entry, name);
        EXPECT_EQ(entry.serial, c.serial) << name;
        EXPECT_EQ(entry.track, c.track) << name;
        EXPECT_EQ(entry.character, c.character) << name;
        EXPECT_EQ(entry.time, c.shown) << name;
    }
}

TEST(GhostNames, TakeTheNextFreeNumber) {
    const FreshGame fresh;
    CardState& card = Card_State();
    for (i16 serial = 0; serial < 2; ++serial) {
        char name[20];
        MemCard_EncodeGhostName(name, serial, 4, 2, 90000);
        // Puts serials 0 and 1 into the list of ghosts, as if they were found on the card. The new
        // name must then get 2.
        MemCard_DecodeGhostName(card.listed[card.listedCount++], name);
    }
    MemCard_BuildGhostName(0, 4, 2, 90000);
    EXPECT_EQ(card.newGhost.serial, 2);
}

TEST(GhostNames, TitlesAreWide) {
    char out[8];
    Text_ToFullWidth(out, sizeof out, "A1");
    // In Shift-JIS the wide A is 82 60 and the wide 1 is 82 50, so two letters take four bytes and
    // the terminator.
    EXPECT_STREQ(out, "\x82\x60\x82\x50");
}
