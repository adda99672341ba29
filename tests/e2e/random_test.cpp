// Simulated players use the real program randomly. VEK_RANDOM_SEED repeats an evening, VEK_RANDOM_MINUTES plays longer.
#include "tests/ap/contract/seed_files.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/made_racer.h"
#include "tests/support/made_tracks.h"
#include "tests/support/saved_adventure.h"

#include <chrono>
#include <cstdlib>
#include <ctime>
#include <fstream>
#include <gtest/gtest.h>
#include <random>

using nlohmann::json;

namespace {
// Plays whole evenings with random input, each in a fresh folder and decided by one seed, and
// fails on a bad exit, a missing report or a sanitizer's message. An evening has a budget of
// frames: when the program ends early, it is started again in the same folder for the rest. Odd
// seeds play alone and even ones in a scripted room, which gives items, sends deaths and cuts
// connections. The room outlives the single starts, so progress carries over between them.
int numberOf(const char* name, int unset) {
    const char* const text = std::getenv(name);
    return text ? std::atoi(text) : unset;
}

class RandomEvening {
public:
    explicit RandomEvening(int seed) : m_seed(seed), m_dice(u32(seed)) {
        // Tracks, a racer and a save are put into the folder before the first start, so that the
        // random player can come across them.
        play.runCommand({Places_Program("testdisc").string(), "--packages", play / "assets/tracks/packages"});
        RacerStore_Install(play / "assets/racers", "rosa", MadeRacer().files);
        Adventure_Save(play, draw(2));
        std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\n";
    }

    // Plays this many frames, and starts the program again whenever the player ends it from its menu.
    void pass(int frames) {
        // The number of the start goes into the program's random seed, so that a restart doesn't
        // repeat the same input.
        for (int start = 0; frames > 0; ++start) {
            const int passed = sit(start, frames);
            if (passed == 0) return;
            frames -= passed;
        }
    }

private:
    const PlayFolder play;
    ScriptedRoom room;
    seed::Made made;
    int m_seed;
    std::minstd_rand m_dice;

    // Gives 0 to count - 1. A count of 0 would divide by zero, so callers with a list must check
    // that it isn't empty.
    int draw(int count) { return int(m_dice() / 7 % u32(count)); }

    int sit(int start, int frames) {  // returns how many frames of the evening are used up; 0 after a failure
        // The second start of evening 3 gets 31. Numbers of neighbouring evenings stay apart for
        // up to ten starts.
        std::vector<std::string> variables = {"VEK_DEV_RANDOM=" + std::to_string(m_seed * 10 + start), "VEK_DEV_EXIT_FRAME=" + std::to_string(frames),
                                              "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1"};  // saves time: with the autopilot, unseen frames aren't drawn
        const bool isInRoom = m_seed % 2 == 0;
        // Only the first start is placed somewhere. Later ones get no mode or level.
        if (!isInRoom && start == 0) beginSomewhere(variables);
        const ProgramEnd end = isInRoom ? sitInRoom(std::move(variables)) : play.play(std::move(variables));
        if (!isFine(end)) return 0;
        const bool isStartedAnew = end.said("restarting to restore backup") || end.complained("restarting to restore backup");
        // if the program has started itself again, it still uses the folder, so the evening ends
        return isStartedAnew ? frames : framesOf(end);
    }

    void beginSomewhere(std::vector<std::string>& variables) {
        // The mode, its first level and how many levels follow one another from there: {"adv", 26,
        // 5} covers 26 to 30.
        static constexpr struct {
            const char* mode;
            int level, choices;
        } Races[] = {{"tt", 0, 18}, {"boss", 6, 1}, {"crystal", 21, 1}, {"battle", 18, 7}, {"adv", 26, 5}, {"adv", 0, 18}, {"arcadecup", 0, 1}, {"cup", 0, 1}};
        // Draws 0 to 15 for the eight entries, and 8 to 15 leave the variables as they are.
        const std::size_t choice = std::size_t(draw(2 * int(std::size(Races))));  // about half of the evenings without a room begin at the title
        if (choice >= std::size(Races)) return;
        const auto& race = Races[choice];
        variables.push_back(std::string("VEK_DEV_MODE=") + race.mode);
        variables.push_back("VEK_DEV_RACE=" + std::to_string(race.level + draw(race.choices)));
        // Comparing with a std::string compares the text and not the pointers. A battle gets two
        // to four players.
        variables.push_back("VEK_DEV_PLAYERS=" + std::to_string(race.mode == std::string("battle") ? 2 + draw(3) : 1));
    }

    ProgramEnd sitInRoom(std::vector<std::string> variables) {
        // Made at the first start only. Making it again would lose what the player has reached in
        // the room.
        if (room.slots.empty()) makeSeed();
        ScriptedServer server(room);
        server.afterMessage = [&] { disturb(server); };
        // Each start has a new server, so the address is written again both for the stage and for
        // the save.
        play.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}});
        Adventure_BindRoom(play, server.address(), "Player");
        // This draw must come before the program starts. From then on disturb draws from the same
        // dice whenever a message has arrived.
        if (draw(3)) variables.insert(variables.end(), {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=" + std::to_string(26 + draw(5))});
        return play.play(std::move(variables));
    }
    void makeSeed() {
        const seed::Switches custom = {.tracks = 3,
                                       .customTracks = 2,
                                       .modes = seed::Trophy | seed::Relic,
                                       .arenas = 1,
                                       .bosses = seed::Bosses{},
                                       .boxes = 3,
                                       .shopSlots = 1,
                                       .characterUnlocks = true,
                                       .traps = 50};
        seed::Switches any = seed::Random(u32(m_seed));
        any.customTracks = 0;  // the tests have no files for random custom tracks
        const seed::Switches& switches = draw(2) ? custom : any;
        made = seed::Make(switches);
        // Runs twice for the custom switches and not at all for the random ones. The files must be
        // known before the items are placed and the room is seated.
        for (int i = 0; i < switches.customTracks; ++i) seed::UseFiles(made, i, MadeTracks()[std::size_t(i)]->report);
        made.options()["death_link"] = draw(2);
        seed::Seat(room, made, seed::Place(made, u32(m_seed)));
    }
    void disturb(ScriptedServer& server) {
        // The check for an empty pool stands before the second draw, which would otherwise divide
        // by zero.
        if (draw(8) == 0 && !made.pool.empty()) server.giveItem(1, {made.pool[std::size_t(draw(int(made.pool.size())))].id, -1, 0, 1});
        if (draw(60) == 0) {
            const json death = {{"time", 1.0 + draw(1000)}, {"source", "Other"}, {"cause", "Other fell"}};
            server.sendAll(json::array({{{"cmd", "Bounced"}, {"tags", {"DeathLink"}}, {"data", death}}}).dump());
        }
        if (draw(80) == 0) server.dropAll();
    }

    static int framesOf(const ProgramEnd& end) {
        int seed = 0, players = 0, frames = 0;
        const std::size_t report = end.out.find("[VEK Random] seed");
        // sscanf fills the values in order, so frames stays 0 if the report is missing or cut
        // short, and isFine then fails the evening.
        if (report != end.out.npos) std::sscanf(end.out.c_str() + report, "[VEK Random] seed %d, %d players, %d", &seed, &players, &frames);
        return frames;
    }
    bool isFine(const ProgramEnd& end) const {
        if (std::getenv("VEK_RANDOM_SEED")) std::puts((end.out + end.err).c_str());
        const bool complains = end.complained("runtime error") || end.complained("Sanitizer");
        // A run without frames counts as a failure, which also keeps pass from starting the
        // program for ever without using up its budget.
        const bool isFine = end.status == 0 && framesOf(end) > 0 && !complains;
        // The message begins with the setting that repeats this evening.
        EXPECT_TRUE(isFine) << "VEK_RANDOM_SEED=" << m_seed << '\n' << end.out << end.err << play.read("vek-ap-crash.txt");
        return isFine;
    }
};
}  // namespace

TEST(RandomPlay, FindsNoFault) {
    constexpr int Evenings = 4;
    const int frames = numberOf("VEK_RANDOM_FRAMES", 6000), minutes = numberOf("VEK_RANDOM_MINUTES", 0), first = numberOf("VEK_RANDOM_SEED", 1);
    // A given seed plays one evening, unless VEK_RANDOM_MINUTES asks for more.
    const int count = std::getenv("VEK_RANDOM_SEED") ? 1 : Evenings;
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(minutes);
    // With 0 minutes the end has already come, so only the count decides. Otherwise new evenings
    // begin until the time is up, and the last one is played to its end.
    for (int seed = first; seed < first + count || std::chrono::steady_clock::now() < end; ++seed) RandomEvening(seed).pass(frames);
}
