// A seed with many features is played to its goal.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/ap/contract/seed_files.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/made_tracks.h"
#include "tests/support/night_patch.h"
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <gtest/gtest.h>
#include <thread>

namespace fs = std::filesystem;
using namespace ids;
using nlohmann::json;

namespace {
constexpr int GoalReached = 30;

// Plays a whole seed to its goal, with one restart, and keeps the program's folder, the seed and the room.
class Evenings {
public:
    PlayFolder play;
    ScriptedRoom room;
    seed::Made made;

    void playAll() {
        const std::vector<LevelReport> tracks = installTracks();
        ASSERT_EQ(tracks.size(), 2u);
        makeSeed(tracks);
        ScriptedServer server(room);
        server.afterMessage = [this, &server] { disturb(server); };
        visit(server, {"DD", "DDD", "D", "", ""});
        m_halfway = checks();
        visit(server, {"L", "HRR", "LL"});  // after a restart: the arena, a track in another hub, and that hub's boss
    }
    void expectGoal() {
        const std::string told = play.read("vek-ap.log");
        EXPECT_GT(checks(), m_halfway);
        std::map<std::string, int> won;  // number of won checks of each kind
        for (const seed::Check& check : made.checks) won[check.kind] += room.slot(1).checked.contains(check.location);
        EXPECT_EQ(won["trophy"], 5) << "three tracks of the disc, a made and an imported one";
        for (const char* kind : {"relic", "crystal"}) EXPECT_GT(won[kind], 0) << kind;
        for (const char* line : {"[AP TRAP] active", "character unlock item", "[AP DEATH] received", "[AP CHECK] item box", "[AP QUENNA BANK]", "-> credits"})
            EXPECT_NE(told.find(line), told.npos) << line;
        EXPECT_TRUE(isGoalTold()) << checks() << " of " << made.checks.size() << " checks\n" << told;
        for (const auto& [location, times] : room.checkCount) EXPECT_EQ(times, 1) << location;
    }
    std::vector<std::string> history() {
        std::vector<std::string> all;
        for (const ScriptedItem& item : room.slot(1).items) all.push_back(std::to_string(item.item) + " from " + std::to_string(item.location));
        for (const auto& [key, value] : room.storage)
            if (!key.starts_with("vek_feed_room")) all.push_back(key + " = " + value.dump());  // the feed token is random
        all.push_back(isGoalTold() ? "goal" : "no goal");
        return all;
    }

private:
    // m_halfway: number of checks before the restart; m_disturbedAt: number of checks at the last disturbance, SIZE_MAX if there was none
    std::size_t m_halfway = 0, m_disturbedAt = SIZE_MAX;

    // One made track is already installed; another one comes from a patch, through the import page.
    std::vector<LevelReport> installTracks() {
        play.runCommand({Places_Program("testdisc").string(), "--packages", play / "made"});
        const VerifiedPackage& bought = *MadeTracks()[0];
        fs::create_directories(play / "assets/tracks/packages");
        std::vector<LevelReport> reports = {bought.report};
        for (const auto& folder : fs::directory_iterator(play / "made"))
            if (PackageFolder_LoadVerified(folder.path(), folder.path().filename().string())->report.levSha256 == bought.report.levSha256)
                fs::rename(folder.path(), play / ("assets/tracks/packages/" + folder.path().filename().string()));

        fs::create_directories(play / "assets/tracks/import");
        SmallDisc_Write(play / "assets/tracks/import/By_night.xdelta", NightPatch_Make());
        PadPresses pad;
        pad.see("title").press("Z").see("loading").press("E").see("patches").press("DX").see("found").press("X").see("imported").press("X");
        const ProgramEnd import = play.play({pad.variable(), "VEK_DEV_MODS=1", "VEK_DEV_EXIT_AFTER_PAD=1"});
        EXPECT_EQ(import.status, 0) << import.out << import.err;
        for (const auto& folder : fs::directory_iterator(play / "assets/tracks/packages")) {
            const LevelReport report = PackageFolder_LoadVerified(folder.path(), folder.path().filename().string())->report;
            if (report.levSha256 != bought.report.levSha256) reports.push_back(report);
        }
        return reports;
    }
    // Puts the Trophies at the Trophy Races. The garages of the bosses require Trophies.
    void placeItems() {
        seed::Placement items = seed::Place(made);
        const auto isTrophy = [](const auto& place) { return place.second == Items::id(Items::Trophy); };
        const auto isWin = [this](i64 location) { return std::ranges::find(made.checks, location, &seed::Check::location)->kind == "trophy"; };
        for (auto& place : items) {
            if (!isWin(place.first) || isTrophy(place)) continue;
            const auto trophy = std::ranges::find_if(items, [&](const auto& other) { return isTrophy(other) && !isWin(other.first); });
            if (trophy != items.end()) std::swap(place.second, trophy->second);
        }
        ASSERT_TRUE(seed::Explore(made, items, made.start).goal);
        seed::Seat(room, made, items);
    }
    void makeSeed(const std::vector<LevelReport>& tracks) {
        made = seed::Make({.tracks = 3,
                           .customTracks = 2,
                           .modes = seed::Trophy | seed::Relic,
                           .arenas = 1,
                           .bosses = seed::Bosses{.zyroxGoal = 3, .required = 1},
                           .quenna = 1,
                           .letters = 1,
                           .boxes = 3,
                           .shopSlots = 1,
                           .characterUnlocks = true,
                           .traps = 50,
                           .goalGems = 0,
                           .padClient = true});
        for (int i = 0; i < 2; ++i) seed::UseFiles(made, i, tracks[std::size_t(i)]);
        shortenCustomRaces();
        made.options()["death_link"] = 1;
        placeItems();
    }
    void shortenCustomRaces() {
        for (json& package : made.plan()["packages"]) package["laps"] = 1;
        for (json& track : made.plan()["tracks"])
            if (track["origin"] == "custom") track["laps"] = 1;
    }
    bool isGoalTold() {
        const auto told = room.commands("StatusUpdate");
        return std::ranges::any_of(told, [](const json& command) { return command["status"] == GoalReached; });
    }
    std::size_t checks() {
        const std::lock_guard guard(room.lock);
        return room.slot(1).checked.size();
    }
    // `ways`: for each race, the buttons that lead from the upper right corner of the tracker's map to the pad or garage
    ProgramEnd visit(ScriptedServer& server, std::initializer_list<const char*> ways) {
        play.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}});
        std::string script = "VEK_DEV_PAD=results*60:X,scene*60:X,pause*900:TZ";
        for (const std::string way : ways) {  // RRUUUU moves to the map's upper right corner
            int frame = 210;
            script += ",hub+150:Z,180:S";
            for (const char step : "RRUUUU" + way) script += ',' + std::to_string(frame += 8) + ':' + step;
            script += ',' + std::to_string(frame + 20) + ":X," + std::to_string(frame + 40) + ":X,scene+20:X";  // the last X closes the podium
        }
        return play.play({script + ",hub+300:Z", "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_AUTOPILOT=1",
                          "VEK_DEV_BOT_SPEED=40", "VEK_DEV_NO_PICTURES=1"});
    }
    // Disturbs the game: reports the death of another player after joining and after the first checks, and later breaks the connection once.
    void disturb(ScriptedServer& server) {
        constexpr std::size_t Deaths = 3;
        const std::size_t done = checks();
        if (done == m_disturbedAt || (m_disturbedAt != SIZE_MAX && m_disturbedAt > Deaths) || !isJoined()) return;
        m_disturbedAt = done;
        if (done > Deaths) return server.dropAll();
        const json death = {{"time", double(std::time(nullptr))}, {"source", "Other"}, {"cause", "Other fell " + std::to_string(done) + " times"}};
        server.sendAll(json::array({{{"cmd", "Bounced"}, {"tags", {"DeathLink"}}, {"data", death}}}).dump());
    }
    bool isJoined() { return !room.commands("Connect").empty(); }
};
}  // namespace

TEST(WholeSeed, IsPlayedFromItsFirstRaceToTheCreditsAndEachTimeTheSameWay) {
    Evenings first, second;
    {
        const std::jthread beside([&] { second.playAll(); });
        first.playAll();
    }
    first.expectGoal();
    EXPECT_EQ(first.history(), second.history());
}
