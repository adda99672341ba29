/*
 * Steers the music of a race through a small state machine whose state is game.race.musicStage. In
 * each update nextStage looks at laps, clock and mode flags, raises the sound events that belong
 * to a change, and returns the stage to store. RaceMusic_Update then keeps the race song going
 * from stage Race to ToTheFlag and sets its volume. The end of the race leads from an earlier
 * stage straight to Result, which plays one tune and ends in Over.
 */
#include "game/world/race/race_music.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/sound.h"
#include "game/asks/records.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/lap_times.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sound_state.h"
#include "game/engine/sound/xa.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/race_result.h"

#include <algorithm>

using namespace ids;

namespace {
namespace Stage {  // value of RunningRace::musicStage
// The values must stay in this order, since the code compares them with < and >= to tell whether
// the song should play and whether the result is still to come.
constexpr i16 Begin = 0, Countdown = 1, Race = 2, LastLapNear = 3, LastLapTune = 4, ToTheFlag = 5, Result = 6, Over = 7;
}

constexpr i32 OneLapFade = 20;

bool hasRaceMusic(const GameState& game) {
    return game.overlayIndex == Overlay::Race && game.levelId <= Level::CellarWorks && !(game.gameMode & GameMode::NoHudMask);
}

// Looks at four seats at most and skips empty ones; without a player the answer is false.
template <class Test> bool anyPlayer(const GameState& game, Test&& test) {
    for (i32 seat = 0; seat < std::min<i32>(game.playerCount, 4); ++seat)
        if (const Driver* const driver = game.drivers[seat]; driver && test(*driver)) return true;
    return false;
}

bool comesToLastLap(const GameState& game) {
    constexpr i32 Near = 9000;  // world units left to the finish line
    // lapIndex counts from 0. In a race of three laps a player with index 1 and 8999 units to go
    // is near, and so is one with index 2, who is already in the last lap.
    return anyPlayer(game, [&](const Driver& d) { return d.lapIndex >= game.lapCount - 1 || (d.lapIndex == game.lapCount - 2 && d.distanceToFinish < Near); });
}
bool isInLastLap(const GameState& game) {
    return anyPlayer(game, [&](const Driver& d) { return d.lapIndex >= game.lapCount - 1; });
}

// A battle or a race of one lap has no last lap to announce, so it skips the stages in between and
// goes straight to ToTheFlag.
i16 startSong(const GameState& game) {
    Xa_FadeOut();  // ends the fanfare of the title card
    Xa_HandleEvent(AudioEvent::VoicesOn);
    return game.lapCount > 1 && !(game.gameMode & GameMode::Battle) ? Stage::Race : Stage::ToTheFlag;
}

i16 announceLastLap() {
    Xa_HandleEvent(AudioEvent::VoicesOff);  // the tune needs the sound stream of the racers' voices
    Xa_HandleEvent(AudioEvent::FinalLap);
    return Stage::LastLapTune;
}

i16 waitForTune(const GameState& game) {
    constexpr i32 TuneTicks = 226 * 32;
    const bool over = anyPlayer(game, [&](const Driver& d) {
        i32 begin = 0;
        // The sum of the finished laps is the time at which the current lap began. After laps of
        // 3000 and 3200 ticks it is 6200, and the tune counts as over once the race clock reaches
        // 6200 + 7232 = 13432.
        for (i32 lap = 0; lap < d.lapIndex; ++lap) begin += LapTimes_Get(lap, d.driverId);
        return d.lapIndex >= game.lapCount - 1 && game.raceClock - begin >= TuneTicks;
    });
    if (!over) return Stage::LastLapTune;
    Xa_HandleEvent(AudioEvent::FullVolume);
    return Stage::ToTheFlag;
}

i16 resultTrack(const GameState& game) {
    constexpr i16 Tunes = XaExtra::ResultAllTracks - XaExtra::ResultFirst;
    // Several result bits can be set at once, so the more special tunes are tested first.
    if (game.race.recordsResult & RecordResult::Target) return XaExtra::ResultRecord;
    if ((game.race.recordsResult & RecordResult::FirstGhost) && Records_AllTracksHaveFlag(TrialStep::FirstGhost)) return XaExtra::ResultAllTracks;
    // The counter lives in the sound state and goes up with each such result; its remainder steps
    // through the tunes from ResultFirst and begins again after the one before ResultAllTracks.
    if (game.race.recordsResult & RecordResult::Any) return i16(XaExtra::ResultFirst + Sound_State().recordTune++ % Tunes);
    // Crystal challenges and relic races aren't decided by rank, so the rules of RaceResult_IsWon
    // apply. Otherwise one player in first place is enough for the winning tune.
    const bool isAlone = Race_IsCrystalChallenge(game) || Race_IsRelicRace(game);
    const bool won = isAlone ? RaceResult_IsWon(game) : anyPlayer(game, [](const Driver& d) { return d.rank == 0; });
    return i16(won ? XaMusic::Result4 : XaMusic::Result4 + 1);
}

i16 playResult(const GameState& game) {
    Xa_HandleEvent(AudioEvent::RaceEnd);
    // The track number is stored before the ResultTrack event is raised. Returning Over keeps the
    // tune from being started again in the next frame.
    Sound_State().xaEventTrack = resultTrack(game);
    Xa_HandleEvent(AudioEvent::ResultTrack);
    return Stage::Over;
}

i16 nextStage(const GameState& game) {
    const i16 stage = game.race.musicStage;
    // Tested before the switch, so a race can end during any earlier stage, even while the tune of
    // the last lap plays. The limit keeps Result and Over from being entered a second time.
    if (stage < Stage::Result && (game.gameMode & GameMode::RaceOver)) return Stage::Result;
    switch (stage) {
    case Stage::Begin: Music_StopCurrent(); return Stage::Countdown;
    case Stage::Countdown: return game.gameMode & GameMode::StartIntro ? stage : startSong(game);
    case Stage::Race: return comesToLastLap(game) ? Stage::LastLapNear : stage;
    case Stage::LastLapNear: return isInLastLap(game) ? announceLastLap() : stage;
    case Stage::LastLapTune: return waitForTune(game);
    case Stage::Result: return playResult(game);
    default: return stage;
    }
}
}  // namespace

void RaceMusic_Update(GameState& game) {
    const bool ends = Globals().loadStep < LoadStep::None;  // the song fades out, since another level or a restart was asked for
    // Leaving here keeps musicStage as it is, so no event is raised while a load is pending.
    if (!hasRaceMusic(game) || ends) return;
    i16& stage = game.race.musicStage;
    stage = nextStage(game);
    if (stage < Stage::Race || stage >= Stage::Result) return;
    Music_PlayRaceSong(0);  // the song changes when a mask comes or goes, and begins at full volume
    const bool isOneLap = game.lapCount <= 1 && !(game.gameMode & GameMode::Battle);
    // The volume is lowered after the song has been asked for, since a song that starts anew would
    // otherwise be loud.
    if (isOneLap) Music_SetQuietVolume(OneLapFade);
    if (stage == Stage::LastLapTune) Music_SetQuietVolume();
}
