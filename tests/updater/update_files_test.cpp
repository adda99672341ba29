/*
 * Checks the rules by which the updater accepts tags, offers versions and maps paths, mostly with
 * tables of inputs and expected answers. Nothing here installs an update. The folders for assets
 * and the runtime are settings shared by the whole process, so the test that changes them sets
 * them at its start and clears them at its end.
 */
#include "updater/update_files.h"

#include <gtest/gtest.h>

TEST(UpdateFiles, KnowsReleaseTags) {
    // The numbers may have up to six digits here: 123456 passes, while 1234567 in the list below
    // is refused.
    for (const char* tag : {"v1.2.3", "v123456.0.1", "v1.21.2"}) EXPECT_TRUE(UpdateFiles_IsReleaseTag(tag)) << tag;
    for (const char* text : {"", "v", "V1.2.3", "1.2.3", "v1.2", "v1.2.3.4", "v1.2.3-rc1", "v1..3", "v1.2.3.", "v1234567.0.0", "v1.2.3 "})
        EXPECT_FALSE(UpdateFiles_IsReleaseTag(text)) << text;
}

TEST(UpdateFiles, OffersOnlyWhatIsNewer) {
    const struct {
        const char *tag, *build, *declined;
        bool isOffered;
    } cases[] = {
        {"v1.21.2", "1.21.2-beta.1", "", true}, {"v1.21.2", "1.21.2", "", false},          {"v1.21.2", "v1.21.1", "", true},
        {"v1.21.2", "1.21.1.9", "", true},      {"v1.21.2", "1.21.2.1", "", false},        {"v1.9.0", "1.10.0", "", false},
        {"v1.21.2", "1.2.3-", "", false},       {"v1.21.2", "1.2.3-a b", "", false},       {"v1.21.2", "1.2.3.4-rc", "", false},
        {"v1.21.2", "1.2", "", false},          {"v1.21.2", "99999999999.0.0", "", false}, {"v1.22.0", "1.0.0", "v1.22.0", false},
        {"v1.22.1", "1.0.0", "v1.22.0", true},  {"v1.22.0", "1.0.0", "rubbish", true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(UpdateFiles_ShouldOffer(c.tag, c.build, c.declined), c.isOffered) << c.tag << " on " << c.build << " without " << c.declined;
}

TEST(UpdateFiles, AllowsOnlyItsOwnPaths) {
    const struct {
        const char* path;
        // The two answers differ for the runtime: single files may come from an archive, but a
        // plan names only "solo-runtime/", with the slash at its end.
        bool isSafe, isPlanned;
    } cases[] = {
        {"vek_native_ap", true, true},
        {"vek_native_ap.exe", true, true},
        {"vek.apworld", true, true},
        {"assets/tracks/malgrim-vortex/level.lev", true, true},
        {"assets/tracks/malgrim-vortex/more/level.lev", false, false},
        {"assets/tracks/malgrim-vortex/", false, false},
        {"assets/shaders/kart.glsl", false, false},
        {"solo-runtime/python/lib/os.py", true, false},  // an update's plan lists the folder as a whole, not its files
        {"solo-runtime/", false, true},
        {"solo-runtime/../vek.cfg", false, false},
        {"solo-runtime/./a", false, false},
        {"solo-runtime//a", false, false},
        {"solo-runtime/c:a", false, false},
        {"solo-runtime/a\\b", false, false},
        {"solo-runtime/a\nb", false, false},
        {"/vek.apworld", false, false},
        {"", false, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(UpdateFiles_IsSafeRelativePath(c.path), c.isSafe) << c.path;
        EXPECT_EQ(UpdateFiles_IsPlanPath(c.path), c.isPlanned) << c.path;
    }
    // The path is safe by the table above, yet it is refused for this kind of archive.
    EXPECT_FALSE(UpdateFiles_IsAllowedPath("vek_native_ap.exe", ArchiveKind::TarGz));
}

TEST(UpdateFiles, FindsThePlaceOfEveryPath) {
    UpdateFiles_SetAssetsRoot("");  // an earlier test of the game may have set another folder
    UpdateFiles_SetRuntimeRoot("");
    // The file is named "kart" on purpose: "vek_native_ap" must lead to the running program,
    // whatever the player has called it.
    const std::string program = "/games/vek/kart";
    EXPECT_EQ(UpdateFiles_TargetForPlanPath(program, "vek_native_ap"), program);
    EXPECT_EQ(UpdateFiles_TargetForPlanPath(program, "vek.apworld"), "/games/vek/vek.apworld");
    EXPECT_EQ(UpdateFiles_TargetForPlanPath(program, "solo-runtime/"), "/games/vek/solo-runtime");
    // For the runtime, the ending goes on the top folder and not on the file, so the staged files
    // form a complete folder of their own. The program gets the ending on its own name.
    EXPECT_EQ(UpdateFiles_StagedPath(program, "solo-runtime/a/b"), "/games/vek/solo-runtime.update/a/b");
    EXPECT_EQ(UpdateFiles_StagedPath(program, "vek_native_ap"), "/games/vek/kart.update");
    // A program directly in the root folder must not give "//vek.apworld".
    EXPECT_EQ(UpdateFiles_ResolveTarget("/kart", "vek.apworld"), "/vek.apworld");

    // Slashes at the end of either folder must not show up in the results. The program itself
    // stays where it is, whichever folders are set.
    UpdateFiles_SetAssetsRoot("/data/assets//");
    UpdateFiles_SetRuntimeRoot("/data/");
    EXPECT_EQ(UpdateFiles_ResolveTarget(program, "assets"), "/data/assets");
    EXPECT_EQ(UpdateFiles_ResolveTarget(program, "assets/tracks/x"), "/data/assets/tracks/x");
    EXPECT_EQ(UpdateFiles_TargetForPlanPath(program, "vek.apworld"), "/data/vek.apworld");
    EXPECT_EQ(UpdateFiles_StagedPath(program, "solo-runtime/a"), "/data/solo-runtime.update/a");
    EXPECT_EQ(UpdateFiles_TargetForPlanPath(program, "vek_native_ap"), program);
    UpdateFiles_SetAssetsRoot("");
    UpdateFiles_SetRuntimeRoot("");
}
