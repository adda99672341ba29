#include "states/quick_save.h"

#include "core/dev_race.h"
#include "core/dev_switches.h"
#include "core/files.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/job.h"
#include "core/log.h"
#include "game/asks/recording.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/world/race/race_kind.h"
#include "psx/pad/pad_port.h"
#include "psx/spu/audio.h"
#include "psx/spu/spu_audit.h"
#include "states/asks.h"
#include "states/chunk_file.h"
#include "states/race_recording.h"
#include "states/replay.h"
#include "states/state_image.h"

#include <SDL3/SDL_timer.h>
#include <cstring>
#include <ctime>
#include <utility>

using namespace ids;

namespace {
// Describes where a quick state was saved, for example in which race or hub. In the file this record follows the image of the game. Since a record could be
// forged, `isOfRace` makes it again from the image.
struct RaceIdentity {
    u64 reference, location;
    char magic[4];
    u32 level, players;
    i32 laps;
    u32 isDemo, mode, mode2, contentSlot, cup[2];
    u32 requestKind, isMultiworld, words[5];
    char key[65], track[4][65];
    u8 session[7];  // number of this run of the program, for states that another run can't load; else 0
};
static_assert(sizeof(RaceIdentity) == 416 && offsetof(RaceIdentity, requestKind) == 56 && offsetof(RaceIdentity, session) == 409);
constexpr char Magic[4] = {'Q', 'S', 'I', '1'};
constexpr std::size_t FileBytes = SaveStateBytes + sizeof(RaceIdentity);
constexpr i32 NoticeFrames = 180;
constexpr const char* NotWritten = "STATE NOT SAVED: DISK ERROR";

struct {
    std::string savePath;  // file for the quick state that has to be saved; empty: no save is requested
    bool load;
    std::vector<u8> buffer;  // contents of a state's file: the image of the game, then a RaceIdentity
    Job<bool> writer;        // writes `buffer`, which must not change until this job has ended
    std::string writing;
    const char* notice;
    i32 noticeFrames, trackNoticeFrames;
} s;

std::string usualPath() {
    const char* const chosen = DevEnv_Value("VEK_DEV_STATE_FILE");
    return chosen ? chosen : "debug/states/quick.vekstates";
}

u64 sessionNumber() {
    static const u64 number = [] {
        const u64 us = SDL_GetTicksNS() / 1000;
        return u64(u32(us) | 1) | u64(u32(Plat_ProcessId()) ^ u32(us >> 32)) << 32;
    }();
    return number;
}

void addEntry(RaceIdentity& identity) {
    RaceEntryIdentity entry;
    RaceEntry_WriteIdentity(entry);
    identity.reference = entry.reference;
    identity.location = entry.location;
    identity.requestKind = entry.requestKind;
    identity.isMultiworld = entry.isMultiworld;
    std::memcpy(identity.words, entry.words, sizeof identity.words);
    std::memcpy(identity.key, entry.key, sizeof identity.key);
    std::memcpy(identity.track, entry.track, sizeof identity.track);
}

// Notes the adventure or the watched recording, so that a state isn't loaded into a different one.
void addOwner(RaceIdentity& identity) {
    const GameState& game = Game();
    const u32 scene = game.gameMode & (GameMode::Adventure | GameMode::MenuScene);
    char(&key)[sizeof identity.key] = identity.key;
    if (key[0]) return;
    if (game.levelId == Level::Garage)
        std::snprintf(key, sizeof key, "%d %d", SlotsSave_Room().selectedProfile, Adventure_PlaceOfNew());
    else if (scene == GameMode::Adventure)
        std::snprintf(key, sizeof key, "%d %.18s", SlotsSave_PlayedProfile(), Progress_Adventure().name);
    else if (!scene && Viewer_IsActive())
        std::snprintf(key, sizeof key, "%s", Recording_Selected().c_str());
}

bool buildIdentity(RaceIdentity& identity) {
    constexpr u32 RaceModes = GameMode::BossRace | GameMode::Cutscene | GameMode::Cup | GameMode::Crystal | GameMode::Relic | GameMode::Hub |
                              GameMode::Adventure | GameMode::Arcade | GameMode::TimeTrial | GameMode::MenuScene | GameMode::Battle;
    static_assert(RaceModes == 0xBC5A2020u);
    constexpr u32 RaceModes2 = GameMode2::TokenRace | GameMode2::ArcadeCup | GameMode2::CreditsScene;
    static_assert(RaceModes2 == 0x98u);
    constexpr u32 FastClass = 1u << 30, Watched = 1u << 31;  // additional bits of `identity.mode2`, which the game doesn't use in `gameMode2`
    const GameState& game = Game();
    if (Globals().loadStep != LoadStep::None) return false;
    identity = {};
    addEntry(identity);
    addOwner(identity);
    std::memcpy(identity.magic, Magic, sizeof Magic);
    identity.level = u32(game.levelId);
    identity.players = u32(game.playerCount);
    identity.laps = i8(game.lapCount);
    identity.isDemo = game.demoMode != 0;
    identity.mode = game.gameMode & (RaceModes | (game.gameMode & GameMode::Battle ? GameMode::BattleLimits : 0));
    identity.mode2 = (game.gameMode2 & RaceModes2) | (Game_IsPlainRaceMode() ? FastClass : 0) | (Viewer_IsActive() ? Watched : 0);
    if (game.gameMode & GameMode::BossRace) identity.contentSlot = RaceEntry_ContentSlot();
    if (Race_IsCup(game)) identity.cup[0] = u32(game.cupId), identity.cup[1] = u32(game.cupRaceIndex);
    if (ActiveTrack_IsFillRace()) {
        const u64 session = sessionNumber();
        std::memcpy(identity.session, &session, sizeof identity.session);
    }
    return true;
}

void show(const char* notice) {
    s.notice = notice;
    s.noticeFrames = NoticeFrames;
}

// The player must know about a failed save, since a quick load could bring back an older state.
void failSave(const char* notice, const std::string& why) {
    show(notice);
    NativeLog_Print("[VEK State] %s\n", why.c_str());
}

void writeBuffer(const std::string& path) {
    s.writing = path;
    const auto write = [path] { return ChunkFile_WriteSingle(path, s.buffer, 0, 0); };
    if (!s.writer.start(write)) failSave(NotWritten, "failed to write quick state: " + path);
}

// A job writes the file, since this would take too long for a frame.
void save(const std::string& path) {
    RaceIdentity identity;
    if (!buildIdentity(identity)) return failSave("STATE NOT SAVED: LEVEL LOADING", "quick save unavailable during level transitions");
    if (CustomLoad_IsMixed()) return failSave("STATE NOT SAVED: MIXED TRACK", "quick save unavailable for a mixed track load");
    if (!Dir_Create("debug/states")) return failSave(NotWritten, "failed to create quick state directory: debug/states");
    s.buffer.resize(FileBytes);
    if (!SaveState_Capture(s.buffer)) return failSave("STATE NOT SAVED", "failed to capture quick state");
    std::memcpy(s.buffer.data() + SaveStateBytes, &identity, sizeof identity);
    writeBuffer(path);
}

void tellOfWrittenState() {
    const auto result = s.writer.take();
    if (!result) return;
    if (!result->value.value_or(false)) return failSave(NotWritten, "failed to write quick state: " + s.writing);
    NativeLog_Print("[VEK State] saved quick state: %s\n", s.writing.c_str());
}

bool refuse(const char* notice, const char* why) {
    show(notice);
    NativeLog_Print("[VEK State] restore refused: %s\n", why);
    return false;
}

bool isSame(const RaceIdentity& a, const RaceIdentity& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

bool isOfRace(const RaceIdentity& running) {  // checks the image itself, since the record after the image may be forged
    RaceIdentity race;
    bool isKnown = false;
    SaveState_Ask(std::span(s.buffer).first(SaveStateBytes), [&] { isKnown = buildIdentity(race); });
    return isKnown && isSame(race, running);
}

bool load(const std::string& path) {
    RaceIdentity running, saved;
    ChunkInfo info;
    if (!buildIdentity(running)) return refuse("STATE NOT LOADED: LEVEL LOADING", "level transition in progress");
    if (CustomLoad_IsMixed()) return refuse("STATE NOT LOADED: MIXED TRACK", "mixed track load");
    s.buffer.resize(FileBytes);
    if (!File_IsRegular(path)) return refuse("STATE NOT LOADED: NONE SAVED", "there is no quick state");
    if (!ChunkFile_ReadFile(path, s.buffer, &info)) return refuse("STATE NOT LOADED: UNREADABLE", "missing, damaged or older quick state");
    std::memcpy(&saved, s.buffer.data() + SaveStateBytes, sizeof saved);
    if (std::memcmp(saved.magic, Magic, sizeof Magic) != 0) return refuse("STATE NOT LOADED: UNREADABLE", "quick state has no recognized race identity");
    const bool isFillRace = ActiveTrack_IsFillRace();
    if (isFillRace && std::memcmp(saved.session, running.session, sizeof saved.session) != 0)
        return refuse("STATE NOT LOADED: OTHER SESSION", "a fill race requires its original client session");
    const Bytes image = Bytes(s.buffer).first(SaveStateBytes);
    const bool isSound = SaveState_Validate(image);
    if (!isSame(saved, running) || (isSound && !isOfRace(running))) return refuse("STATE NOT LOADED: OTHER RACE", "quick state belongs to a different race");

    s.noticeFrames = 0;
    const PlayedAdventure own = Progress_Played();
    const bool isLoaded = isSound && SaveState_Restore(image, isFillRace);
    if (isLoaded) MemCardFlow_KeepRecords();
    // A state from outside the adventure must not bring back an old or another player's adventure.
    if (isLoaded && !(running.mode & GameMode::Adventure)) Progress_Played() = own;
    if (!Replay_IsPlaying()) Pad_ClearOverride();  // a state that was saved during playback contains the playback's buttons
    s.trackNoticeFrames = SaveState_TakeTrackNotice() ? NoticeFrames : 0;
    if (isLoaded) {
        NativeLog_Print("[VEK State] loaded quick state checksum=0x%08x: %s\n", info.hash, path.c_str());
        return true;
    }
    NativeLog_Print("[VEK State] failed to restore quick state: %s\n", path.c_str());
    // `QuickState_DrawNotice` has a notice of its own for another custom track
    if (!s.trackNoticeFrames) show("STATE NOT LOADED: UNREADABLE");
    return false;
}

void loadAsked() {
    if (!load(usualPath())) return;
    if (const std::string copy = Replay_NoteLoad(); !copy.empty()) writeBuffer(copy);
}

// While a recorded run plays, its quick loads are repeated, and the player can't load other states.
void loadNoted() {
    const std::string noted = Replay_NotedLoad();
    s.load = false;
    if (noted.empty()) return;
    while (s.writer.isRunning()) SDL_Delay(1);
    load(noted);
}

bool requestSaveTo(const std::string& path) {
    if (!s.savePath.empty()) return false;
    s.savePath = path;
    return true;
}
}  // namespace

void QuickState_Finish() {
    s.writer.wait();
    tellOfWrittenState();
    if (!s.savePath.empty()) NativeLog_Print("[VEK State] quick save given up, the program ends: %s\n", std::exchange(s.savePath, {}).c_str());
}

bool QuickState_RequestSave() { return requestSaveTo(usualPath()); }
bool QuickState_RequestLoad() { return !std::exchange(s.load, true); }

void QuickState_RunRequests() {
    if (Replay_IsPlaying()) loadNoted();
    tellOfWrittenState();
    // Recorded and fast runs must not depend on the disk's speed, so the game waits for the file.
    if (Audio_IsQueuedMode()) {
        s.writer.wait();
        tellOfWrittenState();
    }
    if (!s.writer.isIdle()) return;
    if (!s.savePath.empty()) save(std::exchange(s.savePath, {}));
    if (s.writer.isIdle() && std::exchange(s.load, false)) loadAsked();
}

void QuickState_DrawNotice(u32 colour) {
    constexpr i32 Middle = 256, Top = 96;
    if (Globals().loadStep >= LoadStep::Begin) return;  // while a level loads, the font's textures may be missing
    const char* const notice = s.noticeFrames > 0 ? s.notice : s.trackNoticeFrames > 0 ? "STATE NOT LOADED: OTHER TRACK" : nullptr;
    for (i32* const frames : {&s.noticeFrames, &s.trackNoticeFrames}) *frames -= *frames > 0;
    if (notice) Menu_DrawTextBox(notice, Middle, Top, 0, Font::Small, colour | TextColour::AlignCentre, BoxStyle::Opaque);
}

static std::string s_captureFolder = ".";
const char* Capture_Folder() { return s_captureFolder.c_str(); }

static bool makeCaptureFolder() {
    constexpr int MostTries = 99;
    char name[32];
    const std::time_t now = std::time(nullptr);
    if (!Dir_Create("debug/captures") || !std::strftime(name, sizeof name, "%Y%m%d-%H%M%S", std::localtime(&now))) return false;
    const std::string first = Path_Join("debug/captures", name);
    s_captureFolder = first;
    for (int i = 2; !Plat_MakeDir(s_captureFolder); ++i) {
        if (i > MostTries) return false;
        s_captureFolder = first + '-' + std::to_string(i);
    }
    return true;
}

void Capture_RequestQuickSave() {
    if (!makeCaptureFolder()) return NativeLog_Print("[VEK Dev] can't make a folder for the capture: %s\n", s_captureFolder.c_str());
    DevSwitches& dev = Dev_Switches();
    dev.captureFrame = dev.frameCounter;
    SpuAudit_DumpFrame(Capture_Folder(), dev.captureFrame);
    if (requestSaveTo(s_captureFolder + "/state.vekstates")) NativeLog_Print("[VEK State] quick save requested\n");
}
