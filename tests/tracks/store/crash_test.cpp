// The program can end at any moment of an install, a replacement or a removal. The store must then contain only complete packages, also after the work is
// repeated.
#include "tests/support/crash_moments.h"
#include "tests/support/places.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/store/builtin_packages.h"
#include "tracks/store/package_files.h"
#include "tracks/store/package_music.h"
#include "tracks/store/package_store.h"

#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

// Scans the store below the assets folder and returns one pin for each revision it visits. An
// unverified revision or a refused scan fails the test here, so the callers need only look at the
// count.
static std::vector<std::string> installed(const std::string& assets) {
    std::vector<std::string> pins;
    PackageScan scan;
    scan.visit = [&](const InstalledRevisionRecord& record) {
        EXPECT_TRUE(record.verified) << record.verifyError;
        pins.push_back(record.pin);
    };
    std::string refusal;
    EXPECT_TRUE(PackageStore_Scan(PackageStore_Folder(assets), scan, &refusal)) << refusal;
    return pins;
}

// The three steps share nothing but the assets folder they are given. prepare runs once on the
// first folder; check gets a copy, so it must build its paths from its argument.
struct Crash {
    std::function<void(const std::string&assets)> prepare, work, check;  // check: runs after the crash, and after the work was repeated
};

class QuickDisk {  // keeps the folders in memory if possible, since flushing takes no time there
public:
    QuickDisk() {
        if (fs::is_directory("/dev/shm")) setenv("TMPDIR", "/dev/shm", 1);
    }
    ~QuickDisk() { unsetenv("TMPDIR"); }
};

static void tryEveryMoment(const Crash& crash) {
    // Must stand before the scratch folder: TMPDIR has to be set when that folder is made, and
    // destruction in reverse order removes the folder before the variable.
    const QuickDisk disk;
    const ScratchFolder assets;
    crash.prepare(assets.path());
    const int moments = CrashMoments_Each(
        assets.path(), [&] { crash.work(assets.path()); },
        [&](const std::string& copy) {
            // The first check sees what the crash left behind. The work then runs on top of those
            // remains, and the second check shows that they did not spoil it.
            crash.check(copy);
            crash.work(copy);
            crash.check(copy);
        });
    // The skip returns from this helper only. The calling test still runs its last lines, such as
    // those that put a changed global back.
    if (moments == 0) GTEST_SKIP() << "no process may watch another here";
    // Work that stops early would leave almost nothing to interrupt, and the checks would pass
    // without proof. More than five moments are therefore required.
    EXPECT_GT(moments, 5);
}

TEST(PackageCrash, InstallIsWholeOrAbsent) {
    const auto package = TestPackage().addRaceSettings(3).build();
    // None or one is right after a crash. Two would mean that the repeated install added the same
    // package again; a half package fails inside installed().
    tryEveryMoment({[](const std::string&) {}, [&](const std::string& assets) { PackageStore_StageIntoInbox(*package, assets); },
                    [&](const std::string& assets) { EXPECT_LE(installed(assets).size(), 1u); }});
}

TEST(PackageCrash, RemovalNeverLeavesHalfAPackage) {
    const auto package = TestPackage().build();
    // The package may still be there or be gone already, so the repeated removal can meet a pin
    // that no longer exists. Its result is not looked at.
    tryEveryMoment({[&](const std::string& assets) { PackageStore_StageIntoInbox(*package, assets); },
                    [&](const std::string& assets) { PackageStore_RemovePackage(assets, package->manifest.pin); },
                    [&](const std::string& assets) { EXPECT_LE(installed(assets).size(), 1u); }});
}

TEST(PackageCrash, ReplacementKeepsOneRevision) {
    TestPackage old, fresh;
    // The same UUID makes both revisions of one package, and the version tells them apart.
    old.uuid = fresh.uuid = g_builtinPackage.uuid;
    fresh.version = "2.0.0";
    fresh.add("sca", "original/sca.sca", "notes").add("picture", "metadata/picture.ctp", "picture").add("presentation", "metadata/zantro-source.json", "{}");
    const std::string text = fresh.text(), pin = fresh.pin();
    // The global is changed for this test only, and the last line puts this copy back. text and
    // pin live until then, so the global may refer to them.
    const BuiltinPackage shipped = g_builtinPackage;
    g_builtinPackage.manifest = text;
    g_builtinPackage.pin = pin;
    g_builtinPackage.presentation = "{}";
    const auto prepare = [&](const std::string& assets) {
        fs::create_directories(assets + "/tracks/malgrim-vortex");
        old.writeTo(assets + "/tracks/packages");
        // Each input of the new revision is saved under the file name that the built-in package
        // lists for the same role. A role found on one side only is passed over.
        for (const PackageInput& input : fresh.inputs())
            for (const BuiltinPackage::Input& file : g_builtinPackage.inputs)
                if (file.role == input.role)
                    std::ofstream(assets + "/tracks/malgrim-vortex/" + std::string(file.fileName), std::ios::binary)
                        .write(reinterpret_cast<const char*>(input.data.data()), static_cast<std::streamsize>(input.data.size()));
    };
    tryEveryMoment({prepare, [](const std::string& assets) { CustomPackage_EnsureBuiltins(assets); },
                    [](const std::string& assets) { EXPECT_GE(installed(assets).size(), 1u); }});
    g_builtinPackage = shipped;
}

TEST(PackageCrash, MusicIsTheOldOrTheNew) {
    const TestPackage source;
    const std::string pin = source.pin();
    const std::vector<u8> old(10, 1), fresh(20, 2);
    const auto publish = [&](const std::string& assets, const std::vector<u8>& music, i32 id) {
        // The last argument is the hash of the old music in both publishes. When the work is
        // repeated, the new music may already be in place, and the result is then ignored.
        return PackageStore_PublishRestoredMusic(assets + "/" + pin, pin, music, Sha256_Hex(music), id, Sha256_Hex(old));
    };
    tryEveryMoment({[&](const std::string& assets) {
                        source.writeTo(assets);
                        ASSERT_EQ(publish(assets, old, 1), MusicPublishing::Published);
                    },
                    [&](const std::string& assets) { publish(assets, fresh, 2); },
                    [&](const std::string& assets) {
                        const PackageMusic music = PackageMusic_ReadCompanion(assets + "/" + pin, pin);
                        // Archive and id must belong together: the new archive with id 1 would be
                        // a half finished replacement.
                        EXPECT_TRUE((music.archive == old && music.mediaId == 1) || (music.archive == fresh && music.mediaId == 2));
                    }});
}
