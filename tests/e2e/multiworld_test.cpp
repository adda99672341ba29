// Items of a seed reach the real program exactly once.
#include "core/ids/item.h"
#include "core/ids/progress.h"
#include "tests/support/saved_adventure.h"
#include "tests/support/seed_play.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// Gives items to a scripted room and counts in the program's log how often each of them was
// announced. Every run starts a new server for the same room and the same play folder, so the
// second run shows what the program remembers of the first. The seed and the save must be in place
// before the first run.
constexpr const char* IntoTheHub = "VEK_DEV_PAD=30:X:3,60:X:3,90:X:3,110:X:3";

class Multiworld : public SeedPlay {
protected:
    void seat(const seed::Switches& switches) {
        SeedPlay::seat(switches);
        Adventure_Save(play);
        play.stage(nlohmann::json::object());  // even an empty stage makes the program wait for the room's answers
    }
    int held(i64 item) { return int(std::ranges::count(room.slot(1).items, item, &ScriptedItem::item)); }
    // The server lives only as long as this one run. Whatever is given between two runs waits in
    // the room, as it does for a player who is away, and the folder is bound to the new server's
    // address each time.
    ProgramEnd run(const char* exitFrame = "VEK_DEV_EXIT_FRAME=900") {
        ScriptedServer server(room);
        Adventure_BindRoom(play, server.address(), "Player");
        return play.play({IntoTheHub, exitFrame});
    }
    int said(const std::string& text) const { return timesIn(log(), text); }
};
}  // namespace

TEST_F(Multiworld, ItemsOfEveryKindComeOnceAlsoWhileThePlayerWasAway) {
    seat(seed::Smallest());
    const i64 items[] = {Items::id(Items::Trophy), Items::id(Items::Surface0), Items::weapon(Weapon::Mask),  Items::racer(RosterSlot::FakeDax),
                         Items::letter(0, 1),      Trap::item(Trap::IcyRoad),  Items::id(Items::TurboGrant), Items::id(Items::Quenna3)};
    for (const i64 item : items) give(item);
    ASSERT_EQ(run().status, 0);
    // The two wordings are added up, and the sum must equal what the room holds. The bracket and
    // the blank after the number keep id 12 from being found in 123.
    for (const i64 item : items) EXPECT_EQ(said("(id " + std::to_string(item) + ")") + said("item id " + std::to_string(item) + " "), held(item)) << item;
    EXPECT_EQ(said("one-shot effect marker: fresh"), 1);
    // Checked before the second run, so that the state file is known to be readable after the
    // first one too.
    EXPECT_TRUE(nlohmann::json::accept(play.read("ap-state.json"))) << play.read("ap-state.json");

    give(Items::id(Items::Key));
    ASSERT_EQ(run().status, 0);
    EXPECT_EQ(said("one-shot effect marker: server"), 1) << "what came before has had its effect";
    const auto state = nlohmann::json::parse(play.read("ap-state.json"));
    EXPECT_EQ(state["received_items"]["Key"], held(Items::id(Items::Key)));
    EXPECT_EQ(state["received_items"]["Trophy"], held(Items::id(Items::Trophy)));
    EXPECT_EQ(state["schema_active"], 1);
    EXPECT_EQ(state["game_counters"]["keys"], held(Items::id(Items::Key))) << "the game's doors see what was received";
}
