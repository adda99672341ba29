// A game folder for tests of Play Solo, with a script in place of the solo runtime.
#pragma once
#include "psx/disc/assets.h"
#include "solo/options.h"
#include "solo/runtime_job.h"
#include "solo/track_list.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

class SoloPlace : public testing::Test {
protected:
    WorkFolder folder;

    SoloPlace() {
        Solo_ShutdownAll();  // earlier tests may have left tracks to publish
        Paths_SetFolderTrimmed(folder.path().string());
        std::filesystem::create_directory("solo-runtime");
        std::filesystem::copy_file(Places_Source("tests/solo/runtime/vek_solo.py"), "solo-runtime/vek_solo.py");
        WorkFolder::write("vek.apworld", "world");
        setenv("VEK_SOLO_PYTHON", "/usr/bin/python3", 1);
        setenv("VEK_TEST_ROOM", Places_Program("vek_room").c_str(), 1);
    }
    ~SoloPlace() {
        Solo_ShutdownAll();
        SoloJob_Dismiss();
        SoloOptions_Replace({{"options", nlohmann::json::array()}});  // the options would outlive the test
        Solo_ClearTrackList();
        Paths_SetFolderTrimmed(".");
        for (const char* const name : {"VEK_SOLO_PYTHON", "VEK_TEST_ROOM", "VEK_TEST_RUNTIME"}) unsetenv(name);
    }

    // the top of tests/solo/runtime/vek_solo.py lists the values of `how`
    static void misbehave(const std::string& how) { setenv("VEK_TEST_RUNTIME", how.c_str(), 1); }

    template <class Done> static bool wait(Done done) {
        return Wait_Until([&] {
            Solo_Pump();
            return done();
        });
    }
    // reads the file by Python's YAML module, not by the program's own code
    static nlohmann::json readYaml(const std::string& path) {
        const std::string script = "import json,sys,yaml; json.dump(list(yaml.safe_load_all(open(sys.argv[1], encoding='utf-8'))), open('yaml.json', 'w'))";
        EXPECT_EQ(std::system(("/usr/bin/python3 -c \"" + script + "\" '" + path + "'").c_str()), 0);
        return nlohmann::json::parse(WorkFolder::read("yaml.json"));
    }
    static SoloJobState finish(bool isStarted) {
        EXPECT_TRUE(isStarted);
        EXPECT_TRUE(wait([] { return Solo_GetJobState() != SoloJobState::Running; }));
        return Solo_GetJobState();
    }
};
