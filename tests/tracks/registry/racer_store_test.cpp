// Tests the folder of custom racers.
#include "core/refusal.h"
#include "tests/support/crash_moments.h"
#include "tests/support/made_racer.h"
#include "tests/support/mounts.h"
#include "tests/support/opened_files.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>
#include <map>

namespace {
const MadeRacer& rosa() {  // made once, since reading the kart from the test disc takes a while
    static const MadeRacer racer;
    return racer;
}

// A space follows each folder name, so "rosa " means that exactly one racer was found and that it
// lies in this folder.
std::string foldersOfRosa() {
    std::string names;
    for (const InstalledRacer& racer : RacerStore_Scan("racers", 8)) names += racer.folder + ' ';
    return names;
}

// Counts hidden folders too, so a forgotten temporary copy shows up.
long entries() { return std::distance(std::filesystem::directory_iterator("racers"), {}); }
}  // namespace

TEST(RacerStore, SaysWhyAFolderIsNoRacer) {
    const WorkFolder folder;
    const MadeRacer& racer = rosa();
    // Installing into racers/<name> puts each racer one folder too deep. "deep" stays like that,
    // and the others are moved or spoiled below until each has one fault.
    for (const char* const name : {"good", "deep", "short", "empty", "broken", "twin"}) RacerStore_Install(std::string("racers/") + name, "rosa", racer.files);
    std::filesystem::rename("racers/good/rosa", "racers/rosa");
    std::filesystem::remove_all("racers/good");
    std::filesystem::rename("racers/short/rosa", "racers/half");
    std::filesystem::remove_all("racers/short");
    std::filesystem::resize_file("racers/half/kart.mdl", 100);
    std::filesystem::remove_all("racers/empty/rosa");
    WorkFolder::write("racers/broken/racer.json", "{\"schema_version\": 1}");
    std::filesystem::rename("racers/twin/rosa", "racers/its-twin");
    std::filesystem::remove_all("racers/twin");
    WorkFolder::write("racers/Rosa.ZIP", "PK");
    nlohmann::json manifest = nlohmann::json::parse(racer.files.manifest);  // first for a racer whose model file has the right digest, but contains no model
    const std::string noModel(4000, '\xFF');
    // An id of its own keeps this copy from being refused as a twin of rosa. Size and digest fit
    // the file as well, so only reading the model can fail.
    manifest["id"] = "12345678-9abc-4def-8123-456789abcde0";
    manifest["files"]["model"] = {{"path", "kart.mdl"}, {"bytes", noModel.size()}, {"sha256", Sha256_Hex(Bytes_Of(noModel))}};
    std::filesystem::copy("racers/rosa", "racers/noise");
    WorkFolder::write("racers/noise/kart.mdl", noModel);
    WorkFolder::write("racers/noise/racer.json", manifest.dump());
    const std::string noPortrait(sizeof(RacerPortrait), '\0');
    manifest = nlohmann::json::parse(racer.files.manifest);
    manifest["id"] = "12345678-9abc-4def-8123-456789abcde1";
    manifest["name"] = "Faceless";
    // The digest fits here too. A bad portrait is reported but does not exclude the racer, so this
    // one counts among the two that are found.
    manifest["files"]["portrait"] = {{"path", "face.bin"}, {"bytes", noPortrait.size()}, {"sha256", Sha256_Hex(Bytes_Of(noPortrait))}};
    std::filesystem::copy("racers/rosa", "racers/faceless");
    WorkFolder::write("racers/faceless/face.bin", noPortrait);
    WorkFolder::write("racers/faceless/racer.json", manifest.dump());

    std::vector<RefusedFile> refused;
    EXPECT_EQ(RacerStore_Scan("racers", 8, &refused).size(), 2u) << "rosa, and one without a picture";
    std::map<std::string, std::string> reasons;
    for (const RefusedFile& each : refused) reasons[each.name()] = each.text();
    const std::pair<const char*, const char*> expected[] = {{"deep", "assets/racers/deep: it lies one folder too deep. Move \"rosa\" up into assets/racers"},
                                                            {"half", "a file is missing or does not match racer.json (kart.mdl). "},
                                                            {"empty", "racer.json is missing. "},
                                                            {"broken", "racer.json: id is missing. "},
                                                            {"its-twin", "another folder has the same racer id. Remove this one or assets/racers/rosa"},
                                                            {"noise", "the model can't be used (kart.mdl). "},
                                                            {"Faceless", "assets/racers/faceless/face.bin (Faceless): portrait is not 44x26. "},
                                                            {"Rosa.ZIP", "Unpack"}};
    // Each refusal has a different name, so an equal count shows that nothing else was refused. A
    // missing name gives an empty reason below and fails there.
    EXPECT_EQ(reasons.size(), std::size(expected));
    for (const auto& [name, part] : expected) EXPECT_NE(reasons[name].find(part), std::string::npos) << name << ": " << reasons[name];

    refused.clear();
    for (const char* const name : {"racers/its-twin", "racers/faceless"}) std::filesystem::remove_all(name);
    // A scan brings back its own interrupted copies, which are hidden folders as well. These have
    // other endings and must stay untouched.
    for (const char* const hidden : {"racers/.editor.old/notes", "racers/.download.part/film"}) WorkFolder::write(hidden, "of another program");
    // With room for none, even the sound racer is refused, and the message says why.
    EXPECT_TRUE(RacerStore_Scan("racers", 0, &refused).empty());
    EXPECT_TRUE(std::filesystem::exists("racers/.editor.old/notes") && std::filesystem::exists("racers/.download.part/film"));
    EXPECT_TRUE(refused.back().text().starts_with("assets/racers/rosa: there is room for 0 racers")) << refused.back().text();
}

TEST(RacerStore, TheOldCopyStaysUntilTheNewOneIsInPlace) {
    const WorkFolder folder;
    const MadeRacer& racer = rosa();
    RacerStore_Install("racers", "rosa", racer.files);
    {
        // Keeps the old folder from being moved aside for as long as this block lasts. Systems
        // that allow no mounts skip the test.
        const TestMount held = TestMount::unmovable("racers/rosa");
        if (!held) GTEST_SKIP() << "nothing can be mounted here";
        // The other folder name makes no difference: the racer has the same id, so the copy in
        // rosa would have to give way here too.
        EXPECT_THROW(RacerStore_Install("racers", "other", racer.files), Refusal);
        EXPECT_THROW(RacerStore_Install("racers", "rosa", racer.files), Refusal);
        EXPECT_EQ(foldersOfRosa(), "rosa ");
    }
    std::filesystem::rename("racers/rosa", "racers/.rosa.racer-old");  // as if the program had been killed during an update
    // The scan itself puts the set-aside copy back under its old name.
    EXPECT_EQ(foldersOfRosa(), "rosa ");
    // The first round replaces the racer in its own folder. The second installs it under another
    // name, which must remove the folder rosa.
    for (const std::string name : {"rosa", "other"}) {
        RacerStore_Install("racers", name, racer.files);
        EXPECT_EQ(foldersOfRosa(), name + ' ');
        EXPECT_EQ(entries(), 1) << "nothing of the older one is left";
    }
}

TEST(RacerStore, ADownloadLeavesAnotherRacerInTheFolderOfItsName) {
    const WorkFolder folder;
    RacerManifest own = RacerManifest_Parse(rosa().files.manifest);
    std::string manifest = rosa().files.manifest;
    // Changes the first four characters of the id, so the folder rosa will hold a different racer
    // from the one that is downloaded.
    manifest.replace(manifest.find(own.id), 4, "0wn0");
    RacerStore_Install("racers", "rosa", rosa().files);
    WorkFolder::write("racers/rosa/racer.json", manifest);  // the player has made a racer from the downloaded one
    // The first installation has to choose another folder. The second must find that one again and
    // update it, or a third racer would appear.
    for (int time = 0; time < 2; ++time) {
        RacerStore_Install("racers", "rosa", rosa().files);
        EXPECT_EQ(RacerStore_Scan("racers", 8).size(), 2u);
        EXPECT_EQ(WorkFolder::read("racers/rosa/racer.json"), manifest);
    }
    // A manifest that cannot be read gives no id to compare, so the folder must be left alone as
    // well. The scan then lists only the downloaded copy.
    WorkFolder::write("racers/rosa/racer.json", "{unfinished");
    RacerStore_Install("racers", "rosa", rosa().files);
    EXPECT_EQ(WorkFolder::read("racers/rosa/racer.json"), "{unfinished");
    EXPECT_EQ(foldersOfRosa(), "rosa-2 ");
}

TEST(RacerStore, OthersMaySendAnyNumberOfInterruptedChanges) {
    const WorkFolder folder;
    RacerStore_Install("racers", "rosa", rosa().files);
    // Each folder has an id of its own, so none of them is an older copy of rosa.
    for (int i = 0; i < 50; ++i) WorkFolder::write("racers/.a" + std::to_string(i) + ".racer-old/racer.json", R"({"id": ")" + std::to_string(i) + R"("})");
    const OpenedFiles opened("racers/rosa");
    EXPECT_EQ(RacerStore_Scan("racers", 8).size(), 1u);
    // Reading rosa again for each of the 50 folders would open at least 50 files there.
    EXPECT_LT(opened.count(), 10) << "no racer is read anew for each of them";
}

TEST(RacerStore, AChangeThatIsKilledLeavesOneSoundRacerWhoCanBeRemoved) {
    const WorkFolder folder;
    const MadeRacer& racer = rosa();
    // Covers an update in the same folder and one that also has to remove the folder of another
    // name.
    for (const char* const before : {"rosa", "other"}) {
        const ScratchFolder store;
        const std::string racers = store.path() / "racers";
        RacerStore_Install(racers, before, racer.files);
        const auto change = [&] {
            RacerStore_Install(racers, "rosa", racer.files);
            RacerStore_Delete(racers, "rosa");
        };
        bool isDeleted = false;
        // Receives a copy of the store as a killed change left it and acts like the next start of
        // the program: there must be one usable racer, or none once the deletion has taken effect.
        const auto startAgain = [&](const std::string& copy) {
            std::vector<RefusedFile> refused;
            const std::vector<InstalledRacer> found = RacerStore_Scan(copy + "/racers", 8, &refused);
            EXPECT_TRUE(refused.empty()) << refused[0].text();
            // Stays true once a copy has no racer. From then on each later copy must be empty too,
            // so a deleted racer cannot come back.
            isDeleted |= found.empty();
            ASSERT_EQ(found.size(), isDeleted ? 0u : 1u);
            if (isDeleted) return;
            // Deletes from the interrupted state and scans again, so a set-aside copy that would
            // bring the racer back is noticed.
            RacerStore_Delete(copy + "/racers", found[0].folder);
            EXPECT_TRUE(RacerStore_Scan(copy + "/racers", 8).empty());
        };
        // Makes sure that the change was really interrupted at many points, since the checks above
        // only run for those.
        EXPECT_GT(CrashMoments_Each(store.path(), change, startAgain), 10);
        EXPECT_TRUE(isDeleted);
    }
}
