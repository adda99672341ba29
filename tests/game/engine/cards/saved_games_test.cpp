// Saved games and ghosts on the game's memory card.
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/memory_card.h"
#include "game/engine/cards/save_crc.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/sound/sound.h"
#include "psx/memcard/card_files.h"
#include "solo/save_room.h"
#include "states/ghost_catalogue.h"
#include "states/race_recording.h"
#include "states/records.h"
#include "states/replay_cards.h"
#include "states/viewer.h"
#include "tests/support/console_static.h"
#include "tests/support/fresh_game.h"
#include "tests/support/mounts.h"
#include "tests/support/work_folder.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace ids;

namespace {
constexpr const char* SlotsFile = "memcards/slot0/BASCUS-90817-SLOTS";

// Plays frames as the game loop would: the counter goes up, then the card code does one step.
// Requests are answered over several frames, so a result may be read only after enough of them.
void run(int frames = 8) {
    while (frames-- > 0) {
        ++Globals().frameCounter;
        MemCard_Update();
    }
}

// Acts as a restart of the program. The game's state is made anew while the files stay, so what a
// test finds afterwards has been read from the disk.
void startProgram() {
    const FreshGame game;
    MemCard_Start();
    run();
}

// Makes this the adventure being played, in memory only. The other fields are cleared, and a name
// that is too long is cut by snprintf.
void play(const char* name, i16 character, u32 rewards = 0) {
    AdventureProfile& profile = Progress_Adventure();
    profile = {};
    std::snprintf(profile.name, sizeof profile.name, "%s", name);
    profile.character = character;
    profile.rewardBits[0] = rewards;
}

// Saves the played adventure in the given place and waits for the end. False means either that the
// request was refused or that the writing failed. Tests that need to tell these apart call
// SlotsSave_StoreProfile themselves.
bool store(u32 profile) {
    if (!SlotsSave_StoreProfile(profile)) return false;
    run();
    return Globals().saveStored && Globals().memcardReady;
}

// Lists the four places in one string. A negative character marks an empty place and gives a dash,
// and a name is followed by a space, so ANNA in place 1 alone gives "-ANNA --".
std::string names() {
    std::string text;
    for (const AdventureProfile& profile : g_savedGames->profile) text += profile.character < 0 ? "-" : std::string(profile.name) + ' ';
    return text;
}

// Gives each test a folder of its own and a started program. The paths in the tests are relative
// to that folder. The destructor resets the card folder and the save room, which are shared by the
// whole program.
class CardFlow : public testing::Test {
protected:
    CardFlow() { startProgram(); }
    ~CardFlow() override {
        MemCard_SetFolderOverride("");
        SaveRoom_Open("");
    }
    // As a member it exists before the constructor's body starts the program, and it goes away
    // only after the destructor's body has run.
    WorkFolder folder;
};

// Makes the smallest tape that the tests need: the whole block is cleared, then the marker,
// length, character and time are set.
GhostTape* makeTape(i16 character, i32 time) {
    GhostTape* const tape = static_cast<GhostTape*>(AllocMem(GhostTapeSize));
    std::memset(static_cast<void*>(tape), 0, GhostTapeSize);
    tape->marker = -4;
    tape->length = 100;
    tape->character = character;
    tape->raceTime = time;
    return tape;
}

// Stores a ghost through the same steps as the game: the tape is put in place first, then the name
// is built, then the store begins. The last parameter is the row of the list to replace, or -1 to
// add a new ghost.
bool storeGhost(i32 track, i16 character, i32 time, i32 instead = -1) {
    Globals().ghostSaveRecord = makeTape(character, time);
    MemCard_BuildGhostName(0, track, character, time);
    if (!MemCardFlow_StoreGhost(instead)) return false;
    run();
    return Globals().saveStored;
}
}  // namespace

TEST_F(CardFlow, ARequestIsAnsweredTwoFramesLater) {
    auto& data = Console_Static<u8[4]>();
    MemCard_SetOperation(CardCode::Load, 0x10, "BASCUS-90817GAAAAAA", nullptr, data, sizeof data);
    MemCard_SetBusy();
    MemCard_DriverUpdate();
    // The first update only takes the request up. The second one gives the result, here Missing
    // because the card is empty.
    EXPECT_TRUE(MemCard_OperationDone(CardResult::Busy));
    MemCard_DriverUpdate();
    EXPECT_TRUE(MemCard_OperationDone(CardResult::Missing));
}

// Requests to the card may come from a stranger's saved state.
TEST_F(CardFlow, AForeignRequestSpoilsNeitherProfilesNorOtherFiles) {
    play("ANNA", 3);
    ASSERT_TRUE(store(1));
    WorkFolder::write("diary", "mine");
    const auto profiles = File_ReadWhole(SlotsFile, 1 << 16);
    auto& data = Console_Static<u8[64]>();
    // One name is that of the profiles' own file, the other leads out of the card's folder.
    // Storing, deleting and loading must fail for both and leave the two files unchanged.
    for (const char* const name : {"BASCUS-90817-SLOTS", "../../diary"})
        for (const CardCode code : {CardCode::Store, CardCode::Delete, CardCode::Load}) {
            MemCard_SetOperation(code, 0, name, nullptr, data, sizeof data);
            MemCard_SetBusy();
            for (int frame = 0; frame < 2; ++frame) MemCard_DriverUpdate();
            EXPECT_TRUE(MemCard_OperationDone(CardResult::Failed)) << name << ' ' << int(code);
        }
    EXPECT_EQ(File_ReadWhole(SlotsFile, 1 << 16), profiles);
    EXPECT_EQ(File_ReadWhole("diary", 16), (std::vector<u8>{'m', 'i', 'n', 'e'}));

    CardState& card = Card_State();  // as if the game had just found an empty card
    // The last and the expected operation agree, so the result below is taken as the answer to
    // opening the card. A missing save would normally lead to a new one with defaults, but the
    // adventure in memory must survive this.
    card.last = card.expected = {CardCode::Open, 0};
    card.result = CardResult::Missing;
    card.flags = 0;
    Globals().memcardStage = CardStage::Start;
    Globals().saveDefaultsSet = 0;
    run();
    EXPECT_EQ(names(), "-ANNA --");
}

TEST_F(CardFlow, NoFrameWaitsForTheDisk) {
    Audio_SetQueuedMode(false);  // as in a usual game: in queued mode, which fast runs use, a save waits for the disk
    play("ANNA", 3);
    ASSERT_TRUE(SlotsSave_StoreProfile(1));
    // Three frames are too few to be sure that the first store is over, so the second request
    // comes while it may still be under way. It must be accepted, and both adventures must be in
    // the file in the end.
    run(3);
    play("BORIS", 4);
    ASSERT_TRUE(SlotsSave_StoreProfile(2)) << "while the first is being written";
    for (int frame = 0; frame < 20; ++frame) {
        run(1);
        MemCard_Finish();
    }
    EXPECT_TRUE(Globals().saveStored && Globals().memcardReady);
    EXPECT_TRUE(File_IsRegular(SlotsFile));
    startProgram();
    EXPECT_EQ(names(), "-ANNA BORIS -");
}

TEST_F(CardFlow, ProfilesAreFoundAgainAfterARestart) {
    EXPECT_EQ(Globals().memcardStage, CardStage::NoSave);
    EXPECT_EQ(SlotsSave_FormatSummary(1), "Empty");
    play("ANNA", 3, 1u << RewardBit::Trophy0);
    ASSERT_TRUE(store(1));
    play("BORIS", 4);
    ASSERT_TRUE(store(3));
    // Records, volume, stereo and vibration don't belong to an adventure. They are changed after
    // the last profile was stored, so that only MemCardFlow_StoreSlots can have saved them.
    Progress_Records().track[5].normal.bestLap.time = 12345;
    Sound_SetChannelVolume(EffectChannel, 99);
    Sound_SetStereo(1);
    Game().gameMode |= GameMode::MutePad0;
    ASSERT_TRUE(MemCardFlow_StoreSlots());
    run();

    startProgram();
    EXPECT_EQ(Globals().memcardStage, CardStage::Ready);
    EXPECT_EQ(names(), "-ANNA -BORIS ");
    EXPECT_EQ(Progress_Records().track[5].normal.bestLap.time, 12345);
    EXPECT_EQ(Sound_GetChannelVolume(EffectChannel), 99);
    EXPECT_EQ(Sound_GetStereo(), 1);
    EXPECT_TRUE(Game().gameMode & GameMode::MutePad0) << "without vibration";
    // The one trophy given above counts as 2 percent.
    EXPECT_EQ(SlotsSave_FormatSummary(1), "ANNA 2%");
    ASSERT_TRUE(SlotsSave_LoadProfile(1));
    EXPECT_EQ(Globals().characterIds[0], 3);
    EXPECT_EQ(Game().completion.trophies, 1);
    EXPECT_STREQ(Game().profileName, "ANNA");
    EXPECT_EQ(SlotsSave_PlayedProfile(), 1);
    // Spoils the copy in memory only. Since the file still has ANNA, her return shows that it was
    // read again.
    g_savedGames->profile[1].character = -1;
    MemCardFlow_ReadNow();
    EXPECT_EQ(names(), "-ANNA -BORIS ") << "the card is read again";
    // Place 0 is empty, so there is nothing to load.
    EXPECT_FALSE(SlotsSave_LoadProfile(0));
}

TEST_F(CardFlow, NumbersOfAForeignFileLeadNowhere) {
    play("ANNA", 3);
    Progress_Adventure().character = 3000;
    Progress_Adventure().hubLevel = -7;
    // Fills the name to its last byte without a terminator. After loading it must be one character
    // shorter, so that reading it as a string ends inside the field.
    std::memset(Progress_Adventure().name, 'X', sizeof Progress_Adventure().name);
    Progress_Records().track[17].relic.time[4].character = -2;
    // The bad numbers are written as they are and a restart follows. So it is the reading that
    // must replace them: characters 3000 and -2 become 0, and hub -7 becomes a real level.
    ASSERT_TRUE(store(2));
    startProgram();
    ASSERT_TRUE(SlotsSave_LoadProfile(2));
    EXPECT_EQ(Progress_Adventure().character, 0);
    EXPECT_EQ(Progress_Adventure().hubLevel, Level::DriftwoodShore);
    EXPECT_EQ(std::strlen(Progress_Adventure().name), sizeof Progress_Adventure().name - 1);
    EXPECT_EQ(Progress_Records().track[17].relic.time[4].character, 0);
}

TEST_F(CardFlow, TheFileHasTheConsolesForm) {
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    const std::string file = WorkFolder::read(SlotsFile);
    // A header of 256 bytes and then the data.
    ASSERT_EQ(file.size(), 256u + 5760u);
    // The start of a PlayStation save: the letters SC, the kind of icon, and the number of blocks,
    // here one.
    EXPECT_EQ(file.substr(0, 4), "SC\x11\x01");
    EXPECT_EQ(file.substr(4, 2), "\x82\x75") << "a wide V";
    // The title has 64 bytes from offset 4 on, so offset 66 is its last two-byte character.
    EXPECT_EQ(file.substr(66, 2), "\x81\x40") << "wide spaces up to its end";
    // The length is given because the text contains a zero byte, at which a plain string would
    // end.
    EXPECT_EQ(file.substr(256, 4), std::string("\xEE\xFF\x00\x16", 4));
    EXPECT_EQ(file.substr(256 + 4 + 24, 4), "ANNA");
    u32 crc = 0;  // CRC-16 with the polynomial 0x1021; with the stored checksum at the end, the result must be 0
    for (const char c : file.substr(256)) {
        crc ^= u32(u8(c)) << 8;
        // The top bit decides whether the polynomial is applied after the shift. The mask is
        // needed because the variable has 32 bits and the checksum only 16.
        for (int i = 0; i < 8; ++i) crc = (crc & 0x8000 ? crc << 1 ^ 0x1021 : crc << 1) & 0xFFFF;
    }
    EXPECT_EQ(crc, 0u);
}

TEST_F(CardFlow, UnlockedThingsComeFromTheConsoleAndFromOlderVersions) {
    constexpr std::size_t Colours = 96, LastColour = 126, Data = 256, Words = Data + offsetof(SaveRecord, records);
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    const std::string own = WorkFolder::read(SlotsFile);
    std::string older = own, consoles = own;
    // The writer of a file is told by its header. In an older one the last colour of the icon's
    // palette is zero, while the console's header differs from this program's in everything from
    // the palette on.
    older.replace(LastColour, 2, 2, '\0');
    consoles.replace(Colours, Data - Colours, Data - Colours, 'x');
    // Each case has three words as they lie in the file and the two unlock words expected from
    // them. For the console and this version these are the second and third word. In an older file
    // the words are joined in pairs: 0x40 | 0x101E = 0x105E, and 0x101E | 0x20 gives 0x3E with bit
    // 0x1000 left out.
    const struct {
        const char* writer;
        std::string file;
        u32 words[3], unlocked[2];
    } cases[] = {{"the console", consoles, {7, 0x1020, 0x20}, {0x1020, 0x20}},
                 {"this version", own, {7, 0x1020, 0x20}, {0x1020, 0x20}},
                 {"an older version", older, {0x1FE0, 0x20, 0}, {0x1FE0, 0x20}},
                 {"an older version, after the console", older, {0x40, 0x101E, 0x20}, {0x105E, 0x3E}},
                 {"an older version, after the console, where only one racer was won", older, {0, 0x20, 0}, {0x20, 0x20}}};
    for (auto& [writer, file, words, unlocked] : cases) {
        std::string changed = file;
        std::memcpy(changed.data() + Words, words, sizeof words);
        // The changed words need a new checksum, or the file would count as damaged. It covers the
        // data without the header.
        SaveCrc_Seal({reinterpret_cast<u8*>(changed.data()) + Data, changed.size() - Data});
        WorkFolder::write(SlotsFile, changed);
        // The second start reads the file that this program stored after the first one. The
        // unlocks must be the same again, so a converted file must not be converted twice.
        for (int start = 0; start < 2; ++start) {
            startProgram();
            EXPECT_EQ(std::vector(Progress_Records().unlockBits, std::end(Progress_Records().unlockBits)), std::vector(unlocked, std::end(unlocked)))
                << writer << start;
            EXPECT_TRUE(store(0));
        }
    }
}

TEST_F(CardFlow, AFailedStoreKeepsEverythingAndTheNextOneWorks) {
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    std::filesystem::rename("memcards", "away");
    // A link to a folder that doesn't exist stands for an unplugged drive. The path is there, but
    // nothing can be written through it.
    std::filesystem::create_symlink("unplugged/memcards", "memcards");
    play("BORIS", 4);
    EXPECT_FALSE(store(1));
    // BORIS stays in memory although his store failed, so a later store can still save him
    // together with ANNA.
    EXPECT_EQ(names(), "ANNA BORIS --");
    std::filesystem::remove("memcards");
    std::filesystem::rename("away", "memcards");
    EXPECT_TRUE(store(1));
    startProgram();
    EXPECT_EQ(names(), "ANNA BORIS --");
}

TEST_F(CardFlow, ADriveThatWasMissingAtTheStartKeepsItsAdventures) {
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    std::filesystem::rename("memcards", "away");
    std::filesystem::create_symlink("unplugged/memcards", "memcards");
    // This start finds no card, so the program knows nothing about ANNA when BORIS begins to play.
    startProgram();
    play("BORIS", 4);
    EXPECT_FALSE(store(1));
    std::filesystem::remove("memcards");
    std::filesystem::rename("away", "memcards");
    // The file is back, but the program has not read it. It must be moved aside before the new one
    // takes its place, not overwritten.
    EXPECT_TRUE(store(1));
    const auto isAside = [](const auto& file) { return file.path().string().find(".damaged-") != std::string::npos; };
    EXPECT_EQ(std::ranges::count_if(std::filesystem::recursive_directory_iterator("memcards"), isAside), 1) << "ANNA is still there";
}

TEST_F(CardFlow, ARefusedSaveStaysWhenItsPlaceIsChosenForANewAdventure) {
    ASSERT_TRUE(SaveRoom_Open("rooms"));
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    SlotsSave_Room().selectedProfile = 0;
    std::filesystem::rename("memcards", "away");
    std::filesystem::create_symlink("unplugged/memcards", "memcards");
    EXPECT_FALSE(store(0));
    SlotsSave_Room().boundProfile = 0;
    // The result says only that the store was begun. The drive is still missing, and ANNA must
    // keep her place in memory.
    EXPECT_TRUE(MemCardFlow_StoreSlots());  // as a changed volume does
    run();
    EXPECT_EQ(names(), "ANNA ---");
    SlotsSave_Room() = {};
    std::filesystem::remove("memcards");
    std::filesystem::rename("away", "memcards");
}

TEST_F(CardFlow, ProfilesAreCopiedAndDeletedOrStayAsTheyWere) {
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    play("BORIS", 4);
    ASSERT_TRUE(store(1));
    SaveRoomRecord room{SaveRoomKind::Hosted, "host:1", "Anna", "", "", "", ""};
    // Ties place 0 to an online room, to see that a copied adventure takes this record along.
    ASSERT_TRUE(SaveRoom_Open("rooms") && SaveRoom_UpdateSlotRecord(0, room));
    ASSERT_TRUE(SlotsSave_CopyProfile(0, 2));
    run();
    EXPECT_EQ(SaveRoom_SummaryText(2), "Online: Anna, host:1") << "the copy plays there, too";
    // A place can't be copied onto itself.
    EXPECT_FALSE(SlotsSave_CopyProfile(1, 1));
    ASSERT_TRUE(SlotsSave_DeleteProfile(1));
    run();
    startProgram();
    EXPECT_EQ(names(), "ANNA -ANNA -");

    std::filesystem::rename("memcards", "away");
    std::filesystem::create_symlink("unplugged/memcards", "memcards");
    // The plus signs turn the two lambdas into plain function pointers, because the list in the
    // loop needs elements of one type.
    for (const auto change : {+[] { return SlotsSave_DeleteProfile(0); }, +[] { return SlotsSave_CopyProfile(0, 1); }}) {
        // Both changes are accepted and fail only when the file is written. The places in memory
        // must then look as they did before.
        ASSERT_TRUE(change());
        run();
        EXPECT_FALSE(Globals().saveStored);
        EXPECT_EQ(names(), "ANNA -ANNA -");
    }
    std::filesystem::remove("memcards");
    std::filesystem::rename("away", "memcards");
}

TEST_F(CardFlow, AGhostIsDeletedAlone) {
    ASSERT_TRUE(storeGhost(2, 1, 50000));
    ASSERT_TRUE(storeGhost(2, 3, 60000));
    // Fills the list of ghosts for this track. The numbers given to MemCardFlow_DeleteGhost are
    // rows of this list.
    GhostCatalogue_SelectTrack(2);
    ASSERT_EQ(Card_State().listedCount, 2);
    // The ghost in row 0 is recognised by its time, since its row could change when the other is
    // deleted.
    const i32 left = Card_State().listed[0].time;
    char name[20];
    MemCard_GhostFileName(name, Card_State().listed[1]);
    const std::string recording = std::string("replays/slot0/") + name + ".rpl";
    std::filesystem::create_directories("replays/slot0");
    WorkFolder::write(recording, "its race");
    // The list has two rows, 0 and 1, so row 2 is refused.
    EXPECT_FALSE(MemCardFlow_DeleteGhost(2));
    ASSERT_TRUE(MemCardFlow_DeleteGhost(1));
    run();
    EXPECT_TRUE(Globals().saveStored);
    // The recording of the race belongs to the ghost of the same name and must go with it.
    EXPECT_FALSE(std::filesystem::exists(recording));
    EXPECT_EQ(Card_State().listed[0].time, left);
    GhostCatalogue_SelectTrack(2);
    ASSERT_EQ(Card_State().listedCount, 1);
    EXPECT_EQ(Card_State().listed[0].time, left);
}

TEST_F(CardFlow, AGhostKeepsItsRecordingWhenAStateFromItsStoringIsLoaded) {
    Replay_ArmRecorder();
    g_viewer.frames = {{0, 128, 128, 32}};
    Globals().ghostSaveRecord = makeTape(3, 60000);
    MemCard_BuildGhostName(0, 2, 3, 60000);
    ASSERT_TRUE(MemCardFlow_StoreGhost(-1));
    // One frame only, so that the state below is taken while the ghost is still being stored.
    run(1);
    auto& memory = reinterpret_cast<GameStatics&>(Globals());
    const auto state = std::make_unique<GameStatics>(memory);
    run();
    const std::string ghost = Card_State().ghostName;
    ASSERT_TRUE(Recording_ProbeRate(ghost));
    // Loads the old state after the store is complete. The game now believes that it is still
    // storing, while the ghost and its recording are already on the disk.
    std::memcpy(static_cast<void*>(&memory), state.get(), sizeof memory);
    Recording_FollowState(Game());
    // Makes sure that the state really comes from the middle of the store. Otherwise the test
    // would pass without trying anything.
    ASSERT_FALSE(Globals().memcardReady);
    // The store is carried out a second time. It must succeed and must not remove the recording
    // that already belongs to this ghost.
    run();
    EXPECT_TRUE(Globals().saveStored);
    EXPECT_TRUE(Recording_ProbeRate(ghost));
}

TEST_F(CardFlow, ADamagedFileIsToldAndKept) {
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    std::string file = WorkFolder::read(SlotsFile);
    // Overwrites everything from byte 1000 on but keeps the size and the header, so the damage
    // shows only in the data. The word used can be searched for later.
    for (std::size_t i = 1000; i < file.size(); ++i) file[i] = "PRIVATE "[i % 8];
    WorkFolder::write(SlotsFile, file);
    startProgram();
    EXPECT_EQ(Globals().memcardStage, CardStage::Error);
    EXPECT_EQ(names(), "----");
    play("BORIS", 4);
    // The mount lasts until the end of this block, and then the file can be moved again. Where
    // such a mount can't be made, this part is skipped.
    if (const TestMount held = TestMount::unmovable(SlotsFile)) {
        EXPECT_FALSE(store(2)) << "it can't be moved aside";
        EXPECT_TRUE(Globals().memcardReady);
        EXPECT_EQ(WorkFolder::read(SlotsFile), file);
    }
    ASSERT_TRUE(store(2));
    EXPECT_EQ(WorkFolder::read(SlotsFile).find("PRIVATE"), std::string::npos) << "a link may have led to another file of the player, who sends saves to others";
    startProgram();
    EXPECT_EQ(names(), "--BORIS -");
    int kept = 0;
    // Counts files that have the mark in their name and still hold the damaged bytes. Exactly one
    // must exist, so the old file was renamed and not changed.
    for (const auto& entry : std::filesystem::directory_iterator("memcards/slot0"))
        kept += entry.path().string().find(".damaged") != std::string::npos && WorkFolder::read(entry.path().string()) == file;
    EXPECT_EQ(kept, 1);
}

// The run plays on copies of the cards. Its progress is then stored on the player's own cards.
TEST_F(CardFlow, ARecordedRunNeverReplacesAdventuresThatItDidntBeginWith) {
    namespace fs = std::filesystem;
    // Static, so that the lambdas can use them without a capture. Only lambdas without captures
    // convert to the function pointers in the table.
    static constexpr const char *Real = "elsewhere/BASCUS-90817-SLOTS", *Newer = "newer";
    const auto swap = [] { fs::copy_file(Newer, SlotsFile, fs::copy_options::overwrite_existing); };
    const auto nothing = [] {};
    const struct {
        const char* name;
        void (*before)();  // what happens to the player's file before the recording
        void (*during)();
        const char* after;  // names of the adventures, - for an empty place; null: no recording begins
        bool isKept;        // the player's old file is kept under another name
    } cases[] = {
        {"unchanged", nothing, nothing, "ANNA BORIS --", false},
        {"behind a link", [] { fs::rename(SlotsFile, Real), fs::create_symlink(fs::absolute(Real), SlotsFile); }, nothing, "ANNA BORIS --", false},
        {"damaged", [] { fs::resize_file(SlotsFile, 5000); }, nothing, "-BORIS --", true},
        {"too large", [] { fs::resize_file(SlotsFile, LargestCardFile + 1); }, nothing, nullptr, false},
        {"on a missing disk", [] { fs::rename("memcards", "disk"), fs::create_symlink("gone", "memcards"); }, nothing, nullptr, false},
        {"changed by another computer", nothing, swap, "ANNA BORIS --", true},
        {"brought by another computer", [] { fs::remove(SlotsFile); }, swap, "-BORIS --", true},
    };
    play("CLARA", 5);
    ASSERT_TRUE(store(3));
    // CLARA's file plays the part of a card written by another computer. It is made before the
    // loop, which removes the cards in every round.
    fs::copy_file(SlotsFile, Newer);
    for (const auto& [name, before, during, after, isKept] : cases) {
        SCOPED_TRACE(name);
        fs::remove_all("memcards");
        fs::remove_all("elsewhere");
        fs::create_directory("elsewhere");
        startProgram();
        play("ANNA", 3);
        ASSERT_TRUE(store(0));
        before();
        // A second start, so that the program begins with the file as the case has left it.
        startProgram();
        ASSERT_EQ(Replay_PrepareMemcardSandbox("seed", "recording"), after != nullptr);
        if (!after) continue;
        play("BORIS", 4);
        // Goes to the run's copy of the card. The player's own file stays as it was until the
        // sandbox is released.
        ASSERT_TRUE(store(1));
        during();
        // What the player's file holds just before the progress is brought over. If it is not what
        // the run began with, exactly these bytes must be found under another name afterwards.
        const std::string own = WorkFolder::read(SlotsFile);
        Replay_ReleaseMemcardSandbox();
        ASSERT_TRUE(MemCardFlow_StoreSlots());
        // Waits for the writing to end, because the folder is searched next.
        MemCard_FinishAll();
        int kept = 0;
        for (const auto& entry : fs::directory_iterator("memcards/slot0"))
            kept += entry.path().string().find(".damaged") != std::string::npos && WorkFolder::read(entry.path().string()) == own;
        EXPECT_EQ(kept, isKept);
        startProgram();
        EXPECT_EQ(names(), after);
    }
}

TEST_F(CardFlow, GhostsAreStoredListedAndReplaced) {
    // Eight ghosts with times from 100000 to 100007, one more than the list shows. The last one is
    // the slowest and has to be left out of the list, but its file stays on the card.
    for (int i = 0; i < 8; ++i) ASSERT_TRUE(storeGhost(17, 2, 100000 + i)) << i;
    ASSERT_TRUE(storeGhost(3, 5, 90000));
    GhostCatalogue_SelectTrack(17);
    EXPECT_EQ(Card_State().listedCount, 7) << "as many as the screen has rows";
    for (const GhostEntry& ghost : Card_State().listed) EXPECT_LT(ghost.time, 100007) << "the slowest is the one too many";
    // The files of all tracks: eight of track 17 and one of track 3.
    EXPECT_EQ(MemCard_ListGhosts(0).size(), 9u);
    GhostCatalogue_SelectTrack(3);
    ASSERT_EQ(Card_State().listedCount, 1);
    EXPECT_EQ(Card_State().listed[0].time, 90000);

    Globals().ghostInsertIndex = 0;
    // Replaces row 0. The list keeps one row and the card nine files, so the old ghost was removed
    // when the new one came.
    ASSERT_TRUE(storeGhost(3, 5, 80000, 0));
    EXPECT_EQ(Card_State().listedCount, 1);
    EXPECT_EQ(Card_State().listed[0].time, 80000);
    EXPECT_EQ(MemCard_ListGhosts(0).size(), 9u);
}

TEST_F(CardFlow, AFailedGhostHarmsNoProfileAndNoOtherGhost) {
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    ASSERT_TRUE(storeGhost(3, 5, 90000) && storeGhost(3, 5, 95000));
    GhostCatalogue_SelectTrack(3);
    const std::string damaged = "memcards/slot0/" + MemCard_ListGhosts(0)[0];
    WorkFolder::write(damaged, "damaged");
    std::filesystem::rename("memcards", "away");
    std::filesystem::create_symlink("unplugged/memcards", "memcards");
    // Tries to replace row 1 while the drive is missing. The new ghost can't be written, so the
    // old one must not be deleted.
    EXPECT_FALSE(storeGhost(3, 5, 80000, 1));
    std::filesystem::remove("memcards");
    std::filesystem::rename("away", "memcards");
    EXPECT_EQ(MemCard_ListGhosts(0).size(), 2u) << "the old ghost goes only when the new one is safe";
    EXPECT_EQ(names(), "ANNA ---");
    // A failed ghost must not block the card for later stores.
    EXPECT_TRUE(store(1));
}

// VEK_TEST_KILLS sets the number of kills.
TEST_F(CardFlow, AProgramKilledAtAnyMomentLeavesAWholeFile) {
    const char* const wanted = std::getenv("VEK_TEST_KILLS");
    const int kills = wanted ? std::atoi(wanted) : 25;
    // The fixed seed gives the same series of delays in each run.
    std::mt19937 random(14);
    play("ANNA", 3);
    ASSERT_TRUE(store(0));
    int half = 0;
    for (int i = 0; i < kills; ++i) {
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        // The child stores without end until it is killed, so it can't reach the checks below.
        if (child == 0)
            for (u32 word = 1;; ++word) {
                play("BORIS", 4, word);
                // The same number goes into the first and the last word checked. If they differ
                // after the kill, the file is a mixture of two stores.
                Progress_Adventure().rewardBits[5] = word;
                store(1);
            }
        // Waits up to 4 milliseconds, so that the kill hits a different moment of the store each
        // time.
        usleep(random() % 4000);
        kill(child, SIGKILL);
        // The child must be gone before the file is read, and waiting for it also frees its
        // process entry.
        waitpid(child, nullptr, 0);
        startProgram();
        ASSERT_EQ(Globals().memcardStage, CardStage::Ready) << i;
        const AdventureProfile* const profiles = g_savedGames->profile;
        ASSERT_STREQ(profiles[0].name, "ANNA") << i;
        ASSERT_EQ(profiles[1].rewardBits[0], profiles[1].rewardBits[5]) << i;
        // A temporary file that is left over shows that the child was killed in the middle of
        // writing. The count tells whether the test hit such moments at all.
        half += std::filesystem::exists(std::string(SlotsFile) + ".tmp");
    }
    RecordProperty("killed while writing", half);
    if (wanted) std::printf("%d of %d were killed while they wrote\n", half, kills);
}
