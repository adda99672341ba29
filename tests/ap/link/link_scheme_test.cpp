/*
 * Registers, gives up and queries the link scheme on a store held in memory, and compares its
 * contents before and after. That store can refuse a chosen write, which shows whether a half-done
 * change is taken back. The last test goes through the platform's own store instead and alternates
 * launches with the menu action, because the player's choice has to outlast a start.
 */
#include "ap/link/link_scheme.h"

#include "ap/link/room_link.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>
#include <map>

namespace {
using Texts = std::map<std::string, std::string>;

// Keys are paths with slashes, and the root is the empty path. The map is sorted, so a snapshot
// lists the root first and a key before its subkeys.
struct MemoryStore : SchemeStore {
    std::map<std::string, Texts> keys;
    int writesUntilFailure = 1000;

    // Just one write fails: from 3 the counter goes 2, 1, 0 and the third call is refused, then it
    // runs below zero and later writes pass. Undoing a change needs those later writes.
    bool mayWrite() { return --writesUntilFailure != 0; }
    bool snapshot(SchemeSnapshot& out) override {
        out = {};
        for (const auto& [key, texts] : keys) {
            out.keys.push_back(key);
            for (const auto& [name, text] : texts) out.values.push_back({key, name, text});
        }
        return true;
    }
    bool createKey(const std::string& key) override {
        if (!mayWrite()) return false;
        // Parents are made along with the key: for shell/open/command the loop adds the root,
        // shell and shell/open, and the line after it adds the key itself.
        for (std::size_t slash = 0; slash != key.npos;) {
            keys[key.substr(0, slash)];
            slash = key.find('/', slash + 1);
        }
        keys[key];
        return true;
    }
    bool setText(const std::string& key, const std::string& name, const std::string& text) override {
        if (!mayWrite() || !keys.contains(key)) return false;
        keys[key][name] = text;
        return true;
    }
    bool deleteText(const std::string& key, const std::string& name) override { return mayWrite() && keys[key].erase(name); }
    bool deleteEmptyKey(const std::string& key) override {
        if (!mayWrite() || !keys.contains(key) || !keys[key].empty()) return false;
        const auto next = std::next(keys.find(key));
        // For the root the prefix is empty, so one other key of whatever name is enough to keep
        // it.
        if (next != keys.end() && next->first.starts_with(key.empty() ? "" : key + '/')) return false;
        keys.erase(key);
        return true;
    }
};

const std::string Here = "/games/here/vek", There = "/games/there/vek";
}  // namespace

TEST(LinkScheme, TakenWhenFreeAndGivenUpWhole) {
    MemoryStore store;
    SchemeOwner owner;
    EXPECT_EQ(LinkScheme_QueryOwner(store, Here), SchemeOwner::None);
    EXPECT_EQ(LinkScheme_Register(store, "", false, owner), SchemeResult::BadPath);
    EXPECT_EQ(LinkScheme_Register(store, Here, false, owner), SchemeResult::Ok);
    EXPECT_EQ(owner, SchemeOwner::ThisClient);
    EXPECT_EQ(store.keys["shell/open/command"][""], "\"/games/here/vek\" \"%1\"");

    EXPECT_EQ(LinkScheme_Register(store, There, false, owner), SchemeResult::NotOurs);  // without force, which is usual when the game starts
    EXPECT_EQ(owner, SchemeOwner::OtherClient);
    EXPECT_EQ(LinkScheme_Register(store, There, true, owner), SchemeResult::Ok);  // with force, as from the options menu
    // The entry now belongs to the other copy, so this call must leave it alone.
    EXPECT_EQ(LinkScheme_Unregister(store, Here, owner), SchemeResult::ChangedOutside);
    EXPECT_EQ(LinkScheme_QueryOwner(store, There), SchemeOwner::ThisClient);
    EXPECT_EQ(LinkScheme_Unregister(store, There, owner), SchemeResult::Ok);
    EXPECT_TRUE(store.keys.empty());
}

TEST(LinkScheme, AnotherProgramKeepsItUntilThePlayerSaysSo) {
    MemoryStore store;
    SchemeOwner owner;
    store.keys = {{"", {{"", "somebody"}}}, {"icon", {{"", "x"}}}};
    const auto before = store.keys;
    EXPECT_EQ(LinkScheme_Register(store, Here, false, owner), SchemeResult::OtherProgram);
    EXPECT_EQ(LinkScheme_Unregister(store, Here, owner), SchemeResult::NotOurs);
    EXPECT_EQ(store.keys, before);
    EXPECT_EQ(LinkScheme_Register(store, Here, true, owner), SchemeResult::Ok);
    EXPECT_EQ(LinkScheme_Unregister(store, Here, owner), SchemeResult::ChangedOutside);  // the other program's icon is still registered
}

TEST(LinkScheme, WhatCanNotBeFinishedIsUndone) {
    const std::map<std::string, Texts> other = {{"", {{"", "somebody"}}}};
    // Register has to make at least five writes from either beginning. If four were enough, the
    // fifth would never be refused and the result would be Ok.
    for (const auto& before : {std::map<std::string, Texts>(), other})
        for (int writes = 1; writes <= 5; ++writes) {
            MemoryStore store;
            store.keys = before;
            store.writesUntilFailure = writes;
            SchemeOwner owner;
            EXPECT_EQ(LinkScheme_Register(store, Here, true, owner), SchemeResult::Undone) << writes;
            EXPECT_EQ(store.keys, before) << writes;
        }
    for (int writes = 1; writes <= 8; ++writes) {
        MemoryStore store;
        SchemeOwner owner;
        ASSERT_EQ(LinkScheme_Register(store, Here, false, owner), SchemeResult::Ok);
        const auto before = store.keys;
        // Set after Register, so that the count begins with the first write of Unregister.
        store.writesUntilFailure = writes;
        EXPECT_EQ(LinkScheme_Unregister(store, Here, owner), SchemeResult::Undone) << writes;
        EXPECT_EQ(store.keys, before) << writes;
    }
}

TEST(LinkScheme, StartsKeepToThePlayersChoice) {
    const WorkFolder folder;
    ASSERT_TRUE(RoomLink_InitStateDir("state"));
    const auto ownerAfterStart = [] {
        LinkScheme_RegisterAtLaunch();
        return LinkScheme_QueryOwner(Plat_SchemeStore(), Plat_SelfPath());
    };
    EXPECT_EQ(ownerAfterStart(), SchemeOwner::ThisClient);
    // One action works both ways: it gives up a scheme that this copy owns and takes it again on
    // the next call.
    LinkScheme_MenuAction();
    EXPECT_EQ(ownerAfterStart(), SchemeOwner::None);
    LinkScheme_MenuAction();
    EXPECT_EQ(ownerAfterStart(), SchemeOwner::ThisClient);
    std::filesystem::remove_all(folder / "home");
    EXPECT_EQ(ownerAfterStart(), SchemeOwner::ThisClient) << "somebody else has removed the registration";
    RoomLink_InitStateDir("");
}
