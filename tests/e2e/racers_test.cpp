// A downloaded custom racer in the real program.
#include "core/publisher_settings.h"
#include "tests/support/made_racer.h"
#include "tests/support/publisher_peers.h"
#include "tests/support/shots.h"
#include "tracks/service/racer_downloads.h"

#include <algorithm>
#include <gtest/gtest.h>

TEST(CustomRacers, ADownloadedOneDrivesSpeaksAndShowsHisFace) {
    PublisherPeers peers;
    const MadeRacer racer;
    const std::string base(Publisher::RacerPath);
    const auto publish = [&](const char* name, const auto& data) { peers.put(base + "racers/" + racer.folder + "/" + name, data); };
    peers.put(base + "index.json", nlohmann::json{{"schema_version", 1}, {"racers", {racer.listed()}}}.dump());
    publish("racer.json", racer.files.manifest);
    publish("kart.mdl", racer.files.model);
    publish("face.bin", racer.files.portrait);
    publish("one.adp", racer.files.voices[0]);

    const PlayFolder play, plain;
    const auto list = RacerDownload_FetchList();
    ASSERT_EQ(list.size(), 1u);
    EXPECT_TRUE(RacerDownload_FetchPortrait(list[0], play / "cache").isValid());
    RacerDownload_Install(list[0], play / "assets/racers");
    for (const char* const name : {"kart.mdl", "face.bin", "one.adp"}) {  // racers may share files, which the player keeps in another folder and links to
        const std::string file = play / ("assets/racers/" + racer.folder + "/" + name), shared = play / ("home/shared-" + std::string(name));
        std::filesystem::rename(file, shared);
        std::filesystem::create_symlink(shared, file);
    }

    const std::vector<std::string> race = {"VEK_DEV_RACE=0",         "VEK_DEV_RACER=0",        "VEK_DEV_CHARACTER=3",   "VEK_DEV_AUTOPILOT=1",
                                           "VEK_DEV_SHOT_DIR=shots", "VEK_DEV_SHOT_EVERY=800", "VEK_DEV_EXIT_FRAME=801"};
    for (const PlayFolder* folder : {&play, &plain}) std::filesystem::create_directories(*folder / "shots");
    const ProgramEnd end = play.play(race);
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_TRUE(end.complained("[Racers] 1 custom racer(s) from ")) << end.err;
    EXPECT_TRUE(end.complained("[Racers] Loaded sampled voice 0 for Rosa Rapid at SPU 0x100000")) << end.err;
    EXPECT_EQ(plain.play(race).status, 0);
    constexpr double Row = 0.05;  // height of a row in the column of faces, as a share of the picture; the racer's place decides in which row the face is
    double mostDifferent = 0;
    for (double top = 0.2; top < 0.75; top += Row)
        mostDifferent = std::max(mostDifferent, Shot_Difference(play, 800, plain, 800, {0.045, top, 0.085, top + Row}));
    EXPECT_GT(mostDifferent, 30);
}
