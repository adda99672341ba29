/*
 * Decides which times of a finished time trial or relic race are records, enters them into the
 * table in use and stores the table and the ghost. `Records_SelectStore` makes the central choice:
 * if it returns a folder, records go to files there, otherwise to the memory card.
 * `Records_SelectCurrentTable` must have set the table before a race ends; then
 * `Records_OnRaceFinish` places the times, inserts them, keeps the ghost and saves. The bits in
 * `recordsResult` carry the outcome from step to step and on to the naming of the entries. Files
 * are written by two background jobs, which are finished before the same files are loaded again.
 */
#include "states/records.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "core/notice.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/records.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/lap_times.h"
#include "game/engine/mempack.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/racer_voice.h"
#include "game/engine/static_blocks.h"
#include "game/world/kart/custom_racers.h"
#include "states/ghost_catalogue.h"
#include "states/ghost_recorder.h"
#include "states/race_recording.h"
#include "states/run_folders.h"
#include "states/viewer.h"
#include "states/write_behind.h"

#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
constexpr i32 Tracks = 18, Ranks = 5;
constexpr const char *RetailFolder = "records", *CustomFolder = "custom-records";

// Time to beat on each track, in seconds.
constexpr i32 TargetSeconds[Tracks] = {115, 118, 124, 108, 136, 142, 128, 150, 133, 165, 158, 172, 147, 181, 112, 176, 205, 242};

// Best times of the fast class with three laps.
struct {
    // Filled on demand by `Records_RetailTableForTrack`. `hasRetail` says whether a track's table
    // has been read since it was last dropped.
    RecordTable retail[Tracks];
    bool hasRetail[Tracks];
} s;
// best times of the current race; unused if the times are on the memory card
RecordTable& current() { return StaticBlock_As<RecordTable, static_blocks::Times>(); }

// Times and ghosts have separate jobs, so loading one kind doesn't wait for the other. Call
// `finish` before reading a file that its job may still be writing.
WriteBehind s_times, s_ghost;

// The level that is raced or, in the main menu, the level that was chosen there.
i32 trackOfRace() { return Game().levelId == Level::MainMenu ? Game().chosenLevel : Game().levelId; }
bool hasUsualLaps() { return Game().lapCount == 3; }  // the memory card only has records for three laps
// In the main menu the race hasn't begun, so the number of players is taken from `playerCount2`
// there. Demos never count as time trials.
bool isTimeTrial() {
    const GameState& game = Game();
    const i32 players = game.levelId == Level::MainMenu ? game.playerCount2 : game.playerCount;
    return !game.demoMode && GameMode_Classify(game.gameMode, game.gameMode2, players) == ModeKind::TimeTrial;
}

// ---- conversion between table and file

RecordEntry* entriesOf(RecordTable& table) { return &table.bestLap; }
// `entriesOf` treats the table as a plain array: the best lap, then the five ranks, in the same
// order as `TimesList`. The size check makes sure that nothing else is in the table.
static_assert(sizeof(RecordTable) == std::tuple_size_v<TimesList> * sizeof(RecordEntry));

// Begins with the default table and replaces the entries that the game can use. A missing or
// invalid file therefore gives defaults, and one bad entry in a valid file doesn't spoil the
// others.
RecordTable readTable(const std::string& folder, const RecordKey& key) {
    constexpr u32 LastCharacter = 15;
    RecordTable table;
    Records_InitDefaultTable(table);
    // A save that is still being written must be complete, or the old times would be read back.
    s_times.finish();
    const auto times = BestTimes_ReadFile(folder, key);
    if (!times) return table;
    for (std::size_t i = 0; i < times->size(); ++i) {
        const TimesEntry& saved = (*times)[i];
        // The file format allows characters up to 65535 and any 32-bit time. This check keeps the
        // casts below from changing a value.
        if (saved.character > LastCharacter || saved.time > u32(LongestRaceTime)) continue;
        RecordEntry& entry = entriesOf(table)[i];
        entry.time = i32(saved.time);
        entry.character = i16(saved.character);
        std::snprintf(entry.name, sizeof entry.name, "%s", saved.name.c_str());
    }
    NativeLog_Print("[Records] best times loaded from %s\n", folder.c_str());
    return table;
}

// Makes a full copy, so that a background job can write it while the table goes on changing.
// `strnlen` keeps within a name that fills its field without a terminating zero.
TimesList listOf(RecordTable& table) {
    TimesList times;
    for (std::size_t i = 0; i < times.size(); ++i) {
        const RecordEntry& entry = entriesOf(table)[i];
        times[i] = {u32(entry.time), u32(entry.character), std::string(entry.name, strnlen(entry.name, sizeof entry.name))};
    }
    return times;
}

// ---- new records and ghosts

const Driver* player() { return Game().drivers[0]; }

i32 timeOf(const Driver& driver, bool bonus) { return bonus ? Time_Counted(driver) : driver.raceTime; }

// `best` falls with each faster lap, so the fastest one remains. With a record of 9600 and laps of
// 9500, 9700 and 9400, `newBestLap` becomes 9500 and then 9400. A lap that only equals the record
// doesn't count.
void placeLaps(const RecordTable& table) {
    GameState& game = Game();
    i32 best = table.bestLap.time;
    for (i32 lap = 0; lap < game.lapCount; ++lap) {
        const i32 time = LapTimes_Get(lap, 0);
        if (time <= 0 || time >= best) continue;
        game.race.newBestLap = best = time;
        game.race.recordsResult |= RecordResult::Any | RecordResult::RaceTime | RecordResult::BestLap;
    }
}

// Notes which goal of the track this time trial has reached, if any. The goals come one after another: a target time, the first ghost and the second ghost.
void climbLadder(i32 time) {
    GameState& game = Game();
    // `Records_PlaceNewTime` doesn't clear this bit, so placing the times again can't climb a
    // second step with the same race.
    if (game.race.recordsResult & RecordResult::LadderDone) return;
    game.race.recordsResult |= RecordResult::LadderDone;
    const i32 track = trackOfRace();
    // Races whose records are in files have no goals.
    if (RecordKey key; Records_SelectStore(key) || track < 0 || track >= Tracks) return;
    u32& flags = Progress_Records().track[track].flags;
    // One race reaches at most one goal. If the target isn't reached yet, beating the first ghost
    // doesn't count as such, and the time is compared with the target instead. For the first track
    // that is 115 * 960 = 110400 ticks, and the time must be below it.
    const bool beatGhost = game.race.ghostTime > 0 && time < game.race.ghostTime;
    if (beatGhost && game.race.secondGhost) {  // the flags don't show which ghost it was: after a quick load, they may be newer than the race
        flags |= TrialStep::SecondGhost;
        game.race.recordsResult |= RecordResult::RaceTime | RecordResult::SecondGhost;
    } else if ((flags & TrialStep::Target) && beatGhost) {
        flags |= TrialStep::FirstGhost;
        game.race.recordsResult |= RecordResult::RaceTime | RecordResult::FirstGhost;
    } else if (time < TargetSeconds[track] * TicksPerSecond) {
        flags |= TrialStep::Target;
        game.race.recordsResult |= RecordResult::RaceTime | RecordResult::Target;
    }
    constexpr i32 FirstGhostsRacer = num(CharacterId::Tickard) - num(CharacterId::Dapperton);
    // Looks at the flags of all tracks rather than at the step just made, so an unlock that is
    // still missing for earlier flags is made up for here.
    if (Records_AllTracksHaveFlag(TrialStep::FirstGhost)) WordBits_Set(Progress_Records().unlockBits, UnlockBit::Racer0 + FirstGhostsRacer);
    if (Records_AllTracksHaveFlag(TrialStep::SecondGhost)) WordBits_Set(Progress_Records().unlockBits, UnlockBit::TrialAll2);
}

// The name is the profile's if there is one, then the custom racer's, then the character's name
// from the game's texts. Without loaded texts it can end up empty.
void nameEntry(RecordEntry& entry) {
    const Ptr<Ptr<const char>> texts = Globals().strings;
    const char* const custom = Racer_SecondName(Kart_RacerSlotForDriver(0));
    const char* const racer = custom ? custom : texts ? texts[Text::CharacterName0 + Globals().characterIds[0]].get() : nullptr;
    std::snprintf(entry.name, sizeof entry.name, "%s", Game().profileName[0] ? Game().profileName : racer ? racer : "");
}

// The name is provisional: `Records_NameNewEntries` replaces it when the player has entered one.
void write(RecordEntry& entry, i32 time) {
    entry.time = time;
    entry.character = Globals().characterIds[0];
    nameEntry(entry);
}

bool isCustomTrial() { return ActiveTrack_IsActiveFor(trackOfRace(), ModeKind::TimeTrial); }
// True for races with three laps on the game's own tracks. Their ghosts are on the memory card, but those of the fast class are in files. The class isn't
// checked here, so callers also ask `Records_SelectStore`.
bool belongsOnCard() { return !isCustomTrial() && hasUsualLaps(); }

// `row` is the listed ghost to replace, or -1 to store a new one.
bool storeOnCard(const GhostTape& tape, i32 row) {
    MemCard_BuildGhostName(0, trackOfRace(), tape.character, tape.raceTime);
    Globals().ghostInsertIndex = 0;
    return MemCardFlow_StoreGhost(row);
}

// If the track has no free row for a ghost, nothing is stored, and the player can choose a ghost to replace.
bool storeOnCard(const GhostTape& tape) {
    if (!belongsOnCard()) return false;
    // Selecting the track comes first, because the count read below must belong to this track's
    // list.
    GhostCatalogue_SelectTrack(trackOfRace());
    const CardState& card = Card_State();
    return card.listedCount < i16(std::size(card.listed)) && storeOnCard(tape, -1);
}

// Loads the ghost chosen in the list or, without a valid choice, the fastest one. `buffer` must
// have room for `GhostTapeSize` bytes, not only for the struct.
bool loadFromCard(GhostTape& buffer) {
    char name[20];
    GhostCatalogue_SelectTrack(trackOfRace());
    const CardState& card = Card_State();
    const auto* const end = card.listed + card.listedCount;
    const i32 chosen = Globals().ghostLoadIndex;
    const bool isChosen = chosen >= 0 && chosen < card.listedCount;
    const auto* const ghost =
        isChosen ? card.listed + chosen : std::min_element(card.listed, end, [](const GhostEntry& a, const GhostEntry& b) { return a.time < b.time; });
    // With an empty list the search returns `end`, which must not be dereferenced.
    if (ghost == end || !hasUsualLaps()) return false;
    MemCard_GhostFileName(name, *ghost);
    return MemCard_LoadSave(0, name, {reinterpret_cast<u8*>(&buffer), GhostTapeSize}) == CardResult::Done && Ghost_IsWhole(buffer);
}

// Ends the recording, stores the ghost if it beat the loaded one, and makes it the next opponent.
// A tape that isn't whole is neither stored nor offered for a place.
void keepGhost() {
    GameState& game = Game();
    GameGlobals& g = Globals();
    Ghost_EndRecording();
    // Null unless a ghost was loaded. It points into the load buffer that is overwritten below, so
    // the times must be compared before the copy.
    const GhostTape* const rival = game.savedGhostLoaded ? g.ghostLoadBuffer.get() : nullptr;
    g.ghostSaveRecord = Ghost_Recorder().tape;
    Ghost_Recorder().waitsForPlace = false;
    if (!Ghost_Recorder().tape || !Ghost_IsWhole(*Ghost_Recorder().tape)) return;
    RecordKey key;
    // Set before the comparison with the rival, so a slower ghost isn't stored by itself, but the
    // player can still put it on the card with `Ghost_StoreInPlaceOf`.
    Ghost_Recorder().waitsForPlace = belongsOnCard() && !Records_SelectStore(key);
    // An equal time doesn't beat the loaded ghost.
    if (rival && rival->raceTime <= player()->raceTime) return;
    const bool stored = Records_SelectStore(key) ? Ghost_SaveCurrent(*Ghost_Recorder().tape) : storeOnCard(*Ghost_Recorder().tape);
    // A ghost that still waits for a place on the card becomes the opponent too, although it isn't
    // stored yet.
    if (!(stored || Ghost_Recorder().waitsForPlace) || !g.ghostLoadBuffer) return;
    std::memcpy(static_cast<void*>(g.ghostLoadBuffer.get()), Ghost_Recorder().tape.get(), GhostTapeSize);  // this ghost is the opponent after a restart
    game.savedGhostLoaded = 1;
    g.characterIds[1] = Ghost_Recorder().tape->character;
}
}  // namespace

void Records_Finish() {
    s_times.finish();
    s_ghost.finish();
    Recording_Finish();
}

// ---- stored records

std::optional<std::string> Records_SelectStore(RecordKey& key) {
    // The key is reset first and may be partly filled when the result is empty, so use it only
    // together with a folder.
    key = {};
    if (!isTimeTrial()) return {};
    const bool custom = isCustomTrial();
    // Custom tracks use files in both classes, with any lap count that the key allows. The game's
    // own tracks do so only when `Game_IsTimeTrialRace` is true, which is also what sets the key's
    // fast class below.
    if (custom ? !CustomTrack_InitRecordIdentity(key) : !Game_IsTimeTrialRace()) return {};
    key.laps = u32(Game().lapCount);
    key.fastClass = Game_IsTimeTrialRace();
    if (!custom) key.track = trackOfRace();
    return TrackKey_IsValid(key) ? std::optional(RunFolder(custom ? CustomFolder : RetailFolder)) : std::nullopt;
}

void Records_InitDefaultTable(RecordTable& table) {
    // 575040 / 960 = 599 seconds, or 9:59. The six entries get the characters 0 to 5, with 0 for
    // the best lap.
    constexpr i32 Time = 575040, Racers = 6;
    const Ptr<Ptr<const char>> texts = Globals().strings;
    for (i32 i = 0; i < i32(std::tuple_size_v<TimesList>); ++i) {
        const char* const name = texts ? texts[Text::CharacterName0 + i % Racers].get() : nullptr;
        RecordEntry& entry = entriesOf(table)[i];
        entry = {};
        entry.time = Time;
        entry.character = i16(i % Racers);
        std::snprintf(entry.name, sizeof entry.name, "%s", name ? name : "");
    }
}

// Gives one of three results: the shared table filled from a file, a table in the memory card's
// progress, or null if this race has no records. With null, placing and inserting do nothing.
RecordTable* Records_SelectCurrentTable() {
    RecordKey key;
    const i32 track = trackOfRace();
    RecordTable* table = nullptr;
    if (const auto folder = Records_SelectStore(key)) {
        current() = readTable(*folder, key);
        table = &current();
    } else if (track >= 0 && track < Tracks && hasUsualLaps() && CustomTrack_LevelIdOrCustom() != ReportedLevelCustom) {
        // Relic races have their own table for each track. They aren't time trials, so
        // `Records_SelectStore` never sends them to files.
        TrackRecords& records = Progress_Records().track[track];
        table = Game().gameMode & GameMode::Relic ? &records.relic : &records.normal;
    }
    Globals().currentRecords = table;
    return table;
}

// The reference points into the cache, so its contents change when the track is read again. A
// track without a file counts as read too and shows the defaults until the cache is dropped.
const RecordTable& Records_RetailTableForTrack(i32 track) {
    track = std::clamp(track, 0, Tracks - 1);
    if (!s.hasRetail[track]) s.retail[track] = readTable(RunFolder(RetailFolder), {{}, {}, {}, 3, track, 1});
    s.hasRetail[track] = true;
    return s.retail[track];
}

bool Records_AllTracksHaveFlag(u32 flag) {
    const auto& tracks = Progress_Records().track;
    return std::all_of(std::begin(tracks), std::end(tracks), [flag](const TrackRecords& track) { return track.flags & flag; });
}

// Takes the tables from the files again after the game's state was replaced. Otherwise the next
// save could write an older table over times that were stored since then.
void Records_FollowState(GameState&) {
    RecordKey key;
    std::fill(std::begin(s.hasRetail), std::end(s.hasRetail), false);
    GhostCatalogue_Invalidate();
    // The menu may show the list of ghosts. The chosen ghost is found by its row, so the list must be the card's present one.
    if (Game().levelId == Level::MainMenu) GhostCatalogue_SelectTrack(trackOfRace());
    if (const auto folder = Records_SelectStore(key)) current() = readTable(*folder, key);
}

// ---- a finished race

void Records_PlaceNewTime(bool bonus) {
    GameState& game = Game();
    game.race.newTimePlace = 0;
    // Clears only what this function works out anew. `Inserted` and `LadderDone` stay, so a
    // repeated call can't enter the race twice.
    game.race.recordsResult &= ~(RecordResult::Any | RecordResult::BestLap);
    const RecordTable* const table = Globals().currentRecords;
    const Driver* const driver = player();
    if (!table || !driver || g_viewer.active) return;
    const i32 time = timeOf(*driver, bonus);
    // The ranks are sorted, fastest first, and the search wants a strictly slower time, so an
    // equal time goes below the older entry. With 100, 200 and 300, a new 200 gets place 3.
    const auto* const slower = std::find_if(table->time, table->time + Ranks, [time](const RecordEntry& entry) { return entry.time > time; });
    if (slower != table->time + Ranks && driver->raceTime < LongestRaceTime) {  // in a lost relic race, time crates can shorten `time`
        game.race.newTimePlace = i8(slower - table->time + 1);
        game.race.recordsResult |= RecordResult::Any | RecordResult::RaceTime;
    }
    placeLaps(*table);
    if (game.gameMode & GameMode::TimeTrial) climbLadder(time);
}

void Records_InsertBestTime() {
    GameState& game = Game();
    RecordTable* const table = Globals().currentRecords;
    // The `Inserted` bit makes a second call harmless; without it, the same race would fill two
    // ranks.
    if (!table || !player() || g_viewer.active || (game.race.recordsResult & RecordResult::Inserted)) return;
    game.race.recordsResult |= RecordResult::Inserted;
    if (game.race.recordsResult & RecordResult::BestLap) write(table->bestLap, game.race.newBestLap);
    if (!game.race.newTimePlace) return;
    RecordEntry* const rank = table->time + game.race.newTimePlace - 1;
    // Moves the slower entries down by one, and the fifth drops out. For place 2, ranks 2 to 4
    // become 3 to 5; for place 5 nothing moves and the entry is overwritten.
    std::move_backward(rank, table->time + Ranks - 1, table->time + Ranks);
    // Must choose the same kind of time as `Records_PlaceNewTime` did, or the entry wouldn't fit
    // its place.
    write(*rank, timeOf(*player(), game.gameMode & GameMode::Relic));
}

// The `RaceTime` bit means that naming is still open; `Records_NameNewEntries` clears it. It is
// also set when only a goal of the track was reached, so a place or a best lap is required as
// well.
bool Records_WaitForName() {
    const GameState& game = Game();
    constexpr u32 New = RecordResult::Inserted | RecordResult::RaceTime;
    const bool isNamed = game.gameMode & GameMode::Adventure;  // records in an adventure get the adventure's name, so the player isn't asked for one
    return !isNamed && (game.race.recordsResult & New) == New && (game.race.newTimePlace || (game.race.recordsResult & RecordResult::BestLap));
}

// The race's own entry; null: the table doesn't have it. It lies below `newTimePlace` if faster times were driven since a loaded quick state was saved.
static RecordEntry* entryOfRace(RecordTable& table) {
    const GameState& game = Game();
    const i32 place = game.race.newTimePlace;
    if (place < 1 || place > Ranks || !player()) return nullptr;
    RecordEntry* const entry =
        std::ranges::find(table.time + place - 1, table.time + Ranks, timeOf(*player(), game.gameMode & GameMode::Relic), &RecordEntry::time);
    return entry == table.time + Ranks ? nullptr : entry;
}

void Records_NameNewEntries(const char* name) {
    GameState& game = Game();
    // Cleared before the check for null, so a null name ends the waiting and leaves the
    // provisional names.
    game.race.recordsResult &= ~RecordResult::RaceTime;
    if (!name) return;
    RecordTable* const table = Globals().currentRecords;
    if (!table || !(game.race.recordsResult & RecordResult::Inserted) || !(game.race.recordsResult & RecordResult::Any)) return;
    // `name` may be the profile's own buffer, and `snprintf` must not copy a buffer onto itself.
    if (name != game.profileName) std::snprintf(game.profileName, sizeof game.profileName, "%s", name);
    // After a quick load the table may hold a better lap than this race's. Comparing the times
    // keeps that entry from being renamed.
    if ((game.race.recordsResult & RecordResult::BestLap) && table->bestLap.time == game.race.newBestLap) nameEntry(table->bestLap);
    if (RecordEntry* const entry = entryOfRace(*table)) nameEntry(*entry);
    // The times were already saved at the finish with provisional names, so they are saved again.
    BestTimes_SaveCurrent();
}

bool BestTimes_SaveCurrent() {
    RecordKey key;
    const auto folder = Records_SelectStore(key);
    if (!folder) return MemCardFlow_StoreSlots();  // the memory card's file of adventures also contains best times
    // The cached table of this track is now out of date and is read again when it is next asked
    // for.
    if (key.track >= 0) s.hasRetail[key.track] = false;
    // The job gets copies of the folder, key and times, so it doesn't depend on the live table.
    return s_times.start([folder = *folder, key, times = listOf(current())] {
        const bool saved = BestTimes_WriteFile(folder, key, times);
        NativeLog_Print(saved ? "[Records] best times saved to %s\n" : "[Records] could not save best times to %s\n", folder.c_str());
        if (!saved) Notice_Print("[VEK] The best times could not be saved to %s\n", folder.c_str());
        return saved;
    });
}

// The order matters: inserting needs the places, and saving needs the inserted entries. Watched
// recordings and demos leave the records alone.
void Records_OnRaceFinish() {
    const u32 mode = Game().gameMode;
    if (!(mode & (GameMode::TimeTrial | GameMode::Relic)) || g_viewer.active || Game().demoMode || !player()) return;
    Records_PlaceNewTime(mode & GameMode::Relic);
    Records_InsertBestTime();
    if (mode & GameMode::TimeTrial) keepGhost();
    // Saving is also needed when only a goal was reached, since its flag is kept with the progress
    // on the memory card.
    if (Game().race.recordsResult & (RecordResult::Any | RecordResult::RaceTime | RecordResult::Target)) BestTimes_SaveCurrent();
}

// ---- ghosts

bool Ghost_IsWhole(const GhostTape& tape) {
    constexpr i16 Marker = -4, LastCharacter = 15;
    constexpr u32 MostStream = 15828;
    return tape.marker == Marker && tape.length > 0 && tape.length <= MostStream && tape.character >= 0 && tape.character <= LastCharacter && tape.raceTime > 0;
}

// `buffer` must be the start of `GhostTapeSize` bytes, because the input stream is copied behind
// the struct. If no valid file is found, the buffer isn't touched.
bool Ghost_LoadSaved(GhostTape& buffer) {
    RecordKey key;
    const auto folder = Records_SelectStore(key);
    s_ghost.finish();
    const std::vector<u8> tape = folder ? Ghost_ReadFile(*folder, key) : std::vector<u8>{};
    if (tape.empty()) return false;
    if (tape.size() >= sizeof buffer) std::copy(tape.begin(), tape.end(), reinterpret_cast<u8*>(&buffer));
    // The size must match exactly: the struct plus the stream length that it names. A shorter or
    // longer tape is refused, even if its file was valid.
    if (tape.size() >= sizeof buffer && Ghost_IsWhole(buffer) && buffer.length + sizeof buffer == tape.size()) {
        NativeLog_Print("[Records] saved ghost loaded (%d bytes)\n", int(tape.size()));
        return true;
    }
    buffer = {};
    NativeLog_Print("[Records] saved ghost refused: not a complete ghost\n");
    return false;
}

// Runs inside the ghost job and so reads the file directly, without `finish`. A tape that is too
// short leaves `saved` zeroed, which `Ghost_IsWhole` refuses.
static i32 timeOfSavedGhost(const std::string& folder, const RecordKey& key) {  // 0: there is no whole ghost
    GhostTape saved{};
    const std::vector<u8> tape = Ghost_ReadFile(folder, key);
    if (tape.size() >= sizeof saved) std::memcpy(&saved, tape.data(), sizeof saved);
    return Ghost_IsWhole(saved) ? saved.raceTime : 0;
}

bool Ghost_SaveCurrent(const GhostTape& tape) {
    RecordKey key;
    const auto folder = Records_SelectStore(key);
    if (!folder || !Ghost_IsWhole(tape)) return false;
    const u8* const bytes = reinterpret_cast<const u8*>(&tape);
    // Copies the struct and only the used part of the stream, which is the size that
    // `Ghost_LoadSaved` expects. The length was checked by `Ghost_IsWhole` above. The copy lets
    // the recorder reuse its tape while the job runs.
    return s_ghost.start([folder = *folder, key, time = tape.raceTime, bytes = std::vector<u8>(bytes, bytes + sizeof tape + tape.length)] {
        // The player may have beaten only an older ghost, since a quick load brings back the opponent of the saved race.
        if (const i32 best = timeOfSavedGhost(folder, key); best && best <= time) return true;
        const bool saved = Ghost_WriteFile(folder, key, bytes);
        NativeLog_Print(saved ? "[Records] ghost saved to %s\n" : "[Records] could not save the ghost to %s\n", folder.c_str());
        if (!saved) Notice_Print("[VEK] The ghost could not be saved to %s\n", folder.c_str());
        return saved;
    });
}

bool Ghost_WaitsForPlace() { return Ghost_Recorder().waitsForPlace; }

// Works only between the finish of a race on the card's tracks and `Ghost_OnStored`, which ends
// the waiting.
bool Ghost_StoreInPlaceOf(i32 row) {
    const Ptr<GhostTape> tape = Ghost_Recorder().tape;
    return Ghost_Recorder().waitsForPlace && tape && Ghost_IsWhole(*tape) && storeOnCard(*tape, row);
}

void Ghost_OnStored() { Ghost_Recorder().waitsForPlace = false; }

void Ghost_PrepareBuffer() {
    GameGlobals& g = Globals();
    MemPack_ClearHigh();  // frees the previous ghost: nothing else is at this end of the level memory
    g.ghostLoadBuffer = static_cast<GhostTape*>(AllocHighMem(i32(GhostTapeSize)));
    // Clears the whole buffer and not only the struct, so no inputs of an earlier ghost remain
    // behind it.
    std::memset(static_cast<void*>(g.ghostLoadBuffer.get()), 0, GhostTapeSize);
    RecordKey key;
    Ghost_Recorder().waitsForPlace = false;
    // Reset before the early return, so that a watched race doesn't keep the ghost of the race
    // before it.
    Game().savedGhostLoaded = 0;
    if (g_viewer.active) return;  // a recorded race is shown without a ghost
    Game().savedGhostLoaded = Records_SelectStore(key) ? Ghost_LoadSaved(*g.ghostLoadBuffer) : loadFromCard(*g.ghostLoadBuffer);
    // The ghost drives as the second racer, so its character must be set from the tape.
    if (Game().savedGhostLoaded) g.characterIds[1] = g.ghostLoadBuffer->character;
}
