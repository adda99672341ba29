// Tests the jobs of the solo runtime, such as making seeds.
#include "solo/generate.h"
#include "solo/options.h"
#include "solo/rooms.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/runtime_scripts.h"
#include "solo/save_room.h"
#include "solo/track_list.h"
#include "tests/solo/solo_place.h"

using nlohmann::json;

class SoloJobs : public SoloPlace {
protected:
    // The job is started while the argument is evaluated, and finish() gets the result of that
    // start. EXPECT_EQ doesn't end the function, so the caller's comparison shows the failure text
    // even if the state is wrong.
    static std::string failureOf(bool isStarted) {
        EXPECT_EQ(finish(isStarted), SoloJobState::Failed);
        return Solo_GetJobFailureText();
    }
    // Runs a new List job in each call and looks the title up in its result. The reference points
    // into the list of that job, so tests copy the entry or its path before they start another
    // one.
    static const SoloFileEntry& file(const std::string& title) {
        EXPECT_EQ(finish(Solo_RunListCommand()), SoloJobState::Done) << Solo_GetJobFailureText();
        for (const SoloFileEntry& one : Solo_GetFiles())
            if (one.title == title) return one;
        // A title that isn't found fails the test, but the function must still return a reference,
        // so it hands out the first file.
        ADD_FAILURE() << title;
        return Solo_GetFiles().front();
    }
};

// Takes the runtime apart step by step. Each step leaves the earlier damage in place, so the
// checks also fix which loss is told first.
TEST_F(SoloJobs, MissingFilesOfTheRuntimeAreTold) {
    EXPECT_EQ(CheckSoloRuntimeFiles(), "");
    std::filesystem::remove("vek.apworld");
    EXPECT_EQ(CheckSoloRuntimeFiles(), SoloFailureText("runtime", "vek.apworld is missing"));
    // vek.apworld is still missing here, yet the text speaks of Python: the interpreter has
    // priority over that file.
    setenv("VEK_SOLO_PYTHON", "nowhere", 1);
    EXPECT_TRUE(CheckSoloRuntimeFiles().starts_with("Python is missing"));
    std::filesystem::remove("solo-runtime/vek_solo.py");
    EXPECT_TRUE(CheckSoloRuntimeFiles().starts_with("Python and vek_solo.py are missing"));
    // A start must be refused, not end in a failed job, while files are missing.
    EXPECT_FALSE(Solo_RunListCommand());
    // std::filesystem::remove deletes a folder only if it's empty, so vek_solo.py has to be gone
    // before this line.
    std::filesystem::remove("solo-runtime");
    EXPECT_TRUE(CheckSoloRuntimeFiles().starts_with("The solo-runtime folder is missing"));
}

TEST_F(SoloJobs, EveryFailureHasItsSentence) {
    const std::string damaged = "Solo runtime is damaged. Reinstall or update the client.";
    // The part behind "error=" is a code, then "=" and a message. The unknown code "nope" shows
    // its message if it has one, and a general sentence if not. For the known codes here the
    // game's own sentence is shown: "no room" behind "fill" doesn't appear in it.
    const std::pair<const char*, std::string> cases[] = {{"list:crash", damaged},
                                                         {"list:rubbish", damaged},
                                                         {"list:error=start=", damaged},
                                                         {"list:error=fill=no room", SoloFailureText("generate", "")},
                                                         {"list:error=foreign=", "Another program is using the solo port."},
                                                         {"list:error=nope=", "The solo runtime refused this."},
                                                         {"list:error=nope=In its own words.", "In its own words."}};
    for (const auto& [how, text] : cases) {
        misbehave(how);
        EXPECT_EQ(failureOf(Solo_RunListCommand()), text) << how;
    }
    misbehave("list:hang");
    // The hanging command ends by the limit of 500. Both starts run the same command "list", so
    // the different sentences come from the job kind alone.
    EXPECT_EQ(failureOf(SoloJob_Start(JobKind::List, {"list"}, 500)), damaged);
    EXPECT_EQ(failureOf(SoloJob_Start(JobKind::Generate, {"list"}, 500)), "Generation took too long. Try fewer custom tracks or a smaller preset.");
    // The folder keeps its content under another name, and a link takes its place. The files are
    // still reachable through "solo", so the refusal is about the link itself.
    std::filesystem::rename("solo", "elsewhere");
    std::filesystem::create_directory_symlink("elsewhere", "solo");
    EXPECT_EQ(failureOf(Solo_RunListCommand()), "The solo folder is a link. Make it a normal folder inside the client folder.");
}

// Folders from other people may contain links, and the runtime would read or overwrite the files behind them.
TEST_F(SoloJobs, TheRuntimeNeverMeetsALink) {
    const std::string preset = file("Quick game").path;
    WorkFolder::write("home/profile", "mine");
    // Puts a link at the given place, expects a seed to fail because of it, and removes it again.
    // The target is read from the folder of the link: from solo/tmp, "../../home/profile" leads to
    // home/profile, while a link in solo-runtime needs "../home/profile".
    const auto refuses = [&](const std::string& link, const std::string& target = "../../home/profile") {
        // create_symlink fails if something has the name already, as the real vek.apworld does in
        // a later call.
        std::filesystem::remove(link);
        std::filesystem::create_symlink(target, link);
        const std::string shown = failureOf(SoloGenerate_Generate({.yaml = preset}));
        // Cuts the text before " is a link" and asks whether the link's path begins with the rest.
        // So the text may name either the link or a folder above it, such as solo/tmp when that
        // folder can't be listed.
        EXPECT_TRUE(link.starts_with(shown.substr(0, shown.find(" is a link or can't be read. Remove it.")))) << shown;
        // Each case must fail by its own link, so none may be left for the next one.
        std::filesystem::remove(link);
    };
    refuses("solo/tmp/vek.apworld.tmp");
    refuses("solo/tmp/\xff.yaml");                                           // the name isn't UTF-8
    std::filesystem::permissions("solo/tmp", std::filesystem::perms(0300));  // the folder can be entered, but only root can list it
    refuses("solo/tmp/vek.apworld.tmp");
    // Gives the right to list the folder back, as the later jobs need it.
    std::filesystem::permissions("solo/tmp", std::filesystem::perms(0700));
    // No job has written through the links to the file behind them.
    EXPECT_EQ(WorkFolder::read("home/profile"), "mine");
    std::filesystem::create_directory("solo-runtime/python");
    // This link stays until the end of the test. The next two refusals must name their own links
    // instead, and the last job must succeed in spite of it.
    std::filesystem::create_symlink("/usr/bin/python3", "solo-runtime/python/python3");  // a player may have made this link
    refuses("solo-runtime/quick.yaml", "../home/profile");
    refuses("vek.apworld", "home/profile");  // the runtime copies this file into the folder `solo`, which players may send to others
    // The second call above has removed vek.apworld, so the place is free for a new link. A link
    // to home/profile was refused there; one to a file that is itself called vek.apworld is
    // accepted.
    WorkFolder::write("home/vek.apworld", "world");
    std::filesystem::create_symlink("home/vek.apworld", "vek.apworld");
    EXPECT_EQ(finish(SoloGenerate_Generate({.yaml = preset})), SoloJobState::Done) << "one file for several programs";
}

TEST_F(SoloJobs, TheRuntimeRunsNoCachedCodeThatOthersHaveSent) {
    // Fetched before the cache file is planted, so this List job can't be disturbed by it.
    const std::string preset = file("Quick game").path;
    WorkFolder::write("sent.py", "raise SystemExit('sent')");
    // Compiles sent.py to the place where Python looks for the cached form of vek_solo.py. With
    // UNCHECKED_HASH Python loads such a file without comparing it to the source. An import that
    // used it would end in SystemExit('sent') and the job would fail.
    const std::string script = "import importlib.util as u, py_compile as p; "
                               "p.compile('sent.py', u.cache_from_source('solo-runtime/vek_solo.py'), invalidation_mode=p.PycInvalidationMode.UNCHECKED_HASH)";
    // Without this check the test could pass although nothing was planted. The script uses only
    // single quotes inside, because the shell gets it in double quotes.
    ASSERT_EQ(std::system(("/usr/bin/python3 -c \"" + script + '"').c_str()), 0);
    EXPECT_EQ(finish(SoloGenerate_Generate({.yaml = preset})), SoloJobState::Done) << Solo_GetJobFailureText();
}

TEST_F(SoloJobs, OneRunsAtATimeAndCanBeStopped) {
    // Keeps the first job running, so the next starts meet a busy runtime.
    misbehave("list:hang");
    EXPECT_TRUE(Solo_RunListCommand());
    // Starting the command that already runs counts as success; a different one is refused, as the
    // next line shows.
    EXPECT_TRUE(Solo_RunListCommand()) << "it is the same";
    EXPECT_FALSE(Solo_DescribeOptions(""));
    SoloJob_Cancel();
    // A cancelled job leaves no failure behind: the state is None and not Failed.
    EXPECT_EQ(Solo_GetJobState(), SoloJobState::None);
}

TEST_F(SoloJobs, ALongListShowsTheNewestRooms) {
    // Replaces the runtime by a script that prints 6000 rooms as one line of about 2 MB: 5999
    // rooms of some 350 characters each and a first one whose label has 100000.
    WorkFolder::write("solo-runtime/vek_solo.py", "import json\n"
                                                  "rooms = [{'room_id': f'{i:016x}', 'preset': 'W' * (300 if i else 100000)} for i in range(6000)]\n"
                                                  "print(json.dumps({'event': 'result', 'rooms': rooms}))\n");
    ASSERT_EQ(finish(Solo_RunListCommand()), SoloJobState::Done) << Solo_GetJobFailureText();
    ASSERT_EQ(Solo_GetRooms().size(), 1000u);
    // The label of 100000 characters is cut to 500, and the room itself is kept.
    EXPECT_EQ(Solo_GetRooms()[0].label.size(), 500u);
    // The ids count up in hexadecimal, and 3e7 is 999. So the first 1000 rooms of the answer are
    // kept, in their order.
    EXPECT_EQ(Solo_GetRooms()[999].roomId, "00000000000003e7");
}

TEST_F(SoloJobs, ASeedIsMadeListedAndDeleted) {
    const SoloFileEntry preset = file("Quick game");
    // The seed below is made with options, and these come from the answer to this job.
    ASSERT_EQ(finish(Solo_DescribeOptions(preset.path)), SoloJobState::Done) << Solo_GetJobFailureText();
    // The name begins with a hyphen, which a command line could take for a switch. It must arrive
    // unchanged as the name of the slot.
    ASSERT_EQ(finish(SoloGenerate_Generate({.yaml = preset.path, .preset = preset.id, .name = "-Ann", .withOptions = true})), SoloJobState::Done)
        << Solo_GetJobFailureText();
    // A copy, because the List jobs below run before the last use of the id.
    const std::string room = Solo_GetLastRoomId();
    ASSERT_EQ(finish(Solo_RunListCommand()), SoloJobState::Done);
    ASSERT_TRUE(Solo_FindRoom(room));
    EXPECT_EQ(Solo_FindRoom(room)->slot, "-Ann");
    EXPECT_EQ(Solo_FindRoom(room)->label, "quick");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator("solo"), {}), 5) << "four folders and the log; nothing is left of the job";

    SaveRoom_SetRoomsFolder(Solo_SoloPath("rooms"));
    ASSERT_TRUE(SaveRoom_Open("memcards"));
    // Without options, copy() takes the folder and the files directly in it, but not the content
    // of its subfolders. Two folders then hold files of the same room.
    std::filesystem::copy("solo/rooms/" + room, "solo/rooms/sent");
    // In the first pass the copy exists and deleting must be refused; at its end the copy is
    // removed, so in the second pass the same call must succeed.
    for (const bool hasCopy : {true, false}) {
        // Lists again in each pass, so that the rooms known to the game match the folders on the
        // disk.
        ASSERT_EQ(finish(Solo_RunListCommand()), SoloJobState::Done);
        EXPECT_NE(SoloRoom_Delete(room), hasCopy) << "the player may mean the copy that somebody has sent";
        std::filesystem::remove_all("solo/rooms/sent");
    }
    SaveRoom_Open("");
}

TEST_F(SoloJobs, TheOptionToBlameIsNamed) {
    const SoloFileEntry preset = file("Quick game");
    ASSERT_EQ(finish(Solo_DescribeOptions(preset.path)), SoloJobState::Done);
    // Needs the described options from the job above. This single step is all that differs from
    // the default choices, so the failure can be blamed on this option.
    SoloOptions_Step(Solo_FindOption("impossible"), 1);
    EXPECT_EQ(failureOf(SoloGenerate_Generate({.yaml = preset.path, .withOptions = true})), SoloFailureText("fill", ""));
    EXPECT_EQ(Solo_GetJobFailureOption(), "impossible");
}

TEST_F(SoloJobs, SavedFilesCanBeReadByEveryReader) {
    // Each part has a meaning in YAML or needs care in it: the quotes, the colon with a space, and
    // " #", which begins a comment in unquoted text. The last four bytes are one character outside
    // the 16-bit range of Unicode.
    const std::string name = "O'Brien: \"the 1st\" #1 \xF0\x9F\x8F\x81";
    const SoloFileEntry preset = file("Quick game");
    ASSERT_EQ(finish(SoloGenerate_ListTracks(preset.path)), SoloJobState::Done) << Solo_GetJobFailureText();
    ASSERT_EQ(Solo_GetTrackCount(), 1);
    // The first step sets the track to "in_pool"; the second one, further down, sets it to
    // "own_pad".
    SoloPublish_CycleStart(0);
    ASSERT_EQ(finish(SoloGenerate_ExportRoomYaml({.yaml = preset.path, .preset = preset.id, .name = name})), SoloJobState::Done) << Solo_GetJobFailureText();
    const json one = readYaml(SoloPublish_LastYamlPath());
    ASSERT_EQ(one.size(), 1u);
    EXPECT_EQ(one[0]["name"], name);
    EXPECT_EQ(one[0]["Velocity Edge Karts"]["malgrim_vortex_track"], "in_pool");
    EXPECT_TRUE(one[0].contains("requires"));

    // Copied, as the next job changes the last path. The file also serves as input for the first
    // player, so a saved file must be readable by the runtime too.
    const std::string first = SoloPublish_LastYamlPath();
    SoloPublish_CycleStart(0);
    // Unquoted, the second name would be read as a list entry that holds a mapping.
    ASSERT_EQ(finish(SoloGenerate_StartPlayersJob(true, {{name, first}, {"- b: c", preset.path}}, true)), SoloJobState::Done) << Solo_GetJobFailureText();
    const json two = readYaml(SoloPublish_LastYamlPath());
    // The result holds one element for each player, in the order in which they were given.
    ASSERT_EQ(two.size(), 2u);
    EXPECT_EQ(two[1]["name"], "- b: c");
    EXPECT_EQ(two[1]["Velocity Edge Karts"]["malgrim_vortex_track"], "own_pad");
    // A new export gets a file of its own and leaves the earlier one as it was.
    EXPECT_NE(SoloPublish_LastYamlPath(), first);
}

TEST_F(SoloJobs, PlayersNeedNamesOfTheirOwn) {
    const std::string yaml = file("Quick game").path;
    // A single player is refused before a job starts. The two cases below have enough players and
    // fail by a doubled name and by a YAML that doesn't exist.
    EXPECT_FALSE(SoloGenerate_StartPlayersJob(false, {{"a", yaml}}, false));
    EXPECT_EQ(failureOf(SoloGenerate_StartPlayersJob(false, {{"a", yaml}, {"a", yaml}}, false)), "Enter a different name and choose a YAML for every player.");
    EXPECT_EQ(failureOf(SoloGenerate_StartPlayersJob(false, {{"a", yaml}, {"b", "none"}}, false)), "Could not open the selected YAML.");
}

TEST_F(SoloJobs, WhatCanNotBeWrittenIsTold) {
    const json overlay = {{"groups", {{{"label", "All"}, {"options", {"x"}}}}}, {"rules", {{{"option", "x"}, {"forced", std::string(5000, 'x')}}}}};
    // Has the shape of an answer to a Describe job, so the test gets options without running one.
    SoloOptions_Replace({{"options", {{{"name", "x"}, {"kind", "toggle"}}}}, {"overlay", overlay}});
    // Must be written before the next line, after which the jobs can't save anything.
    WorkFolder::write("a.yaml", "name: a");
    Plat_Isolate({});  // as if the game's folder were write-protected
    EXPECT_EQ(failureOf(SoloGenerate_Generate({.yaml = "a.yaml", .withOptions = true})),
              "Could not save the selected options. Check free space and folder permissions.");
    EXPECT_EQ(failureOf(SoloGenerate_StartPlayersJob(false, {{"a", "a.yaml"}, {"b", "a.yaml"}}, false)),
              "Could not save the player settings. Check free space and folder permissions.");
    // Here the text passes on the cause: it names the file and, behind the colon, the folder that
    // could not be created.
    EXPECT_EQ(failureOf(SoloGenerate_ExportReadyYaml()), "Could not write solo/pairs/mode-pairs.json: solo/pairs could not be created");
}

// `lev`: SHA-256 of the track's level file.
static json installedTrack(const std::string& key, std::string_view lev) {
    // nlohmann::json turns a list of pairs that each begin with a string into an object, and other
    // lists into arrays. So this is an array of two objects. Only the digest of the level varies
    // between tracks; that of the "vrm" file is the same for all of them.
    const json files = {{{"role", "lev"}, {"sha256", lev}, {"bytes", 1}}, {{"role", "vrm"}, {"sha256", std::string(64, '2')}, {"bytes", 2}}};
    return {{"id", "package/" + key + "/1.0.0"},
            {"content_id", key},
            {"display_name", "Track " + key},
            {"revision", "1.0.0"},
            {"files", files},
            {"capabilities", {{"arcade", true}}},
            {"locator", {{"source_url", "https://tracks.invalid/1"}}}};
}

TEST_F(SoloJobs, FilesOfAKilledProgramGoAfterADay) {
    const std::string left = "solo/options-7-1.json", young = "solo/options-8-1.json";
    for (const std::string& file : {left, young}) WorkFolder::write(file, "{}");
    // 25 hours is just over the limit of a day; the other file has been written a moment ago.
    std::filesystem::last_write_time(left, std::filesystem::file_time_type::clock::now() - std::chrono::hours(25));
    std::string path;
    // Writing a new file is what clears the old one away: both checks below come before
    // SoloJob_CleanupFiles is called.
    EXPECT_TRUE(SoloJob_WriteJsonFile("{}", "options", JobFile::Options, path));
    EXPECT_FALSE(std::filesystem::exists(left));
    EXPECT_TRUE(std::filesystem::exists(young)) << "another program may use it";
    // Removes the file that this program has written itself, whatever its age.
    SoloJob_CleanupFiles();
    EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(SoloJobs, HiddenTracksAreNeverOffered) {
    EXPECT_EQ(failureOf(SoloGenerate_ExportReadyYaml()), "No Ready tracks with a public source can be exported.");
    // The track is hidden by the digest of its level file; its key and title are ordinary. One of
    // the listed digests is enough for the test.
    WorkFolder::write("solo/tracks/hidden__1.0.0.json", installedTrack("hidden", SoloHiddenTrackDigests[3]).dump());
    WorkFolder::write("solo/tracks/bay__1.0.0.json", installedTrack("bay", std::string(64, '1')).dump());
    json timeTrial = installedTrack("alone", std::string(64, '3'));
    // Can be played in time trial but in neither arcade nor relic mode. So it is listed, yet the
    // export below leaves it out.
    timeTrial["capabilities"] = {{"arcade", false}, {"relic", false}, {"time_trial", true}, {"weapon_crates", 4}};
    WorkFolder::write("solo/tracks/alone__1.0.0.json", timeTrial.dump());
    ASSERT_EQ(finish(SoloGenerate_ListTracks("")), SoloJobState::Done) << Solo_GetJobFailureText();
    // Malgrim Vortex, which is always first, then "Track alone" and "Track bay". The hidden one is
    // missing.
    ASSERT_EQ(Solo_GetTrackCount(), 3);
    EXPECT_EQ(Solo_GetTrackEntry(2)->displayName, "Track bay");
    ASSERT_EQ(finish(SoloGenerate_ExportReadyYaml()), SoloJobState::Done) << Solo_GetJobFailureText();
    const json tracks = readYaml(SoloPublish_LastYamlPath())[0]["Velocity Edge Karts"]["custom_tracks"];
    ASSERT_EQ(tracks.size(), 1u) << "the other can't be raced in an adventure";
    EXPECT_EQ(tracks[0]["track_key"], "bay");
}

TEST_F(SoloJobs, FilesOfOlderReleasesAreRepaired) {
    // Stands for a custom entry with the key of the built-in Malgrim Vortex. The export must drop
    // it together with the places that mention its title.
    const json relic = {{{"role", "lev"}, {"sha256", std::string(64, 'c')}}, {{"role", "vrm"}, {"sha256", std::string(64, 'd')}}};
    const json section = {{"custom_tracks", {{{"track_key", "malgrim-vortex"}, {"display_name", "Old Vortex"}, {"files", relic}}}},
                          {"required_entries", {"Old Vortex", "Crystal Bay"}},
                          {"track_modes", {{"Old Vortex", "relic"}}}};
    // JSON is also valid YAML, so the test can write the player's file with dump().
    WorkFolder::write("old.yaml", json{{"name", "Ann"}, {"Velocity Edge Karts", section}}.dump());
    ASSERT_EQ(finish(SoloGenerate_ExportRoomYaml({.yaml = "old.yaml"})), SoloJobState::Done) << Solo_GetJobFailureText();
    const json saved = readYaml(SoloPublish_LastYamlPath())[0]["Velocity Edge Karts"];
    // Its only entry was dropped, and the empty list goes too.
    EXPECT_FALSE(saved.contains("custom_tracks"));
    EXPECT_EQ(saved["required_entries"], json({"Crystal Bay"}));
    // The section itself must still be there, as reading a constant json by [] needs an existing
    // key.
    EXPECT_FALSE(saved["track_modes"].contains("Old Vortex"));
}

TEST(SoloEvents, PlayersAreTakenAllOrNone) {
    // 3.0 is a floating-point number and not an integer, so the count is read as -1, but the
    // player is still accepted.
    const json ann = {{"name", "Ann"}, {"slot_id", 1}, {"checks_done", 3.0}}, bob = {{"name", "Bob"}, {"slot_id", 2}, {"goal", true}};
    ASSERT_EQ(SoloJob_ReadPlayers({ann, bob}).size(), 2u);
    EXPECT_EQ(SoloJob_ReadPlayers({ann, bob})[0].checksDone, -1);
    EXPECT_TRUE(SoloJob_ReadPlayers({ann, bob})[1].goal);
    // In order: the same player twice, an empty name, a slot_id that is a boolean, no players, and
    // five entries with repeats. In the second case Ann alone would be valid, but one bad entry
    // empties the whole result.
    const json wrong[] = {{ann, ann}, {ann, {{"name", ""}, {"slot_id", 2}}}, {{{"name", "Ann"}, {"slot_id", true}}}, json::array(), {ann, bob, ann, bob, ann}};
    for (const json& players : wrong) EXPECT_TRUE(SoloJob_ReadPlayers(players).empty()) << players;
}

TEST(SoloEvents, InvalidLinesAreNoEvents) {
    // Runs from text that isn't JSON, through JSON that isn't an object and an event that isn't a
    // string, to "ready" events with port 0 or an empty seed name.
    for (const char* const line : {"", "{", "null", "[]", "Traceback", R"({"event":7})", R"({"event":"ready","port":0,"seed_name":"a","slot":"b"})",
                                   R"({"event":"ready","port":38301,"seed_name":"","slot":"b"})"})
        EXPECT_EQ(Solo_ParseEvent(line).kind, SoloEventKind::None) << line;
    // Differs from the two refused "ready" lines only in the port or the seed name, so those
    // values were the reason for refusing them.
    EXPECT_EQ(Solo_ParseEvent(R"({"event":"ready","port":38301,"seed_name":"a","slot":"b"})").kind, SoloEventKind::Ready);
}
