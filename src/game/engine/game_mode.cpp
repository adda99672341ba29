/*
 * Sorts the mode bits of the game into a kind of race, or tells whether the 200CC class applies.
 * `GameMode_Classify` works only on the values it is given, so the running game and the load log
 * can ask with different player counts. The other checks read the game state themselves. They all
 * test masks of bits that rule a kind out, so a newly added mode bit passes unnoticed until it is
 * put into the masks it should block.
 */
#include "game/engine/game_mode.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "core/table.h"
#include "game/asks/recording.h"
#include "game/engine/game_globals.h"

#include <cstdio>

using namespace ids;

namespace {
constexpr u32 NoArcade = GameMode::Cup | GameMode::Adventure | GameMode::Hub | GameMode::TimeTrial | GameMode::Battle;
constexpr u32 NoTimeTrial = GameMode::Cup | GameMode::Adventure | GameMode::Hub | GameMode::Relic | GameMode::Crystal | GameMode::Arcade | GameMode::Battle;
constexpr u32 NoRelic = NoArcade | GameMode::Arcade | GameMode::Crystal;
// A changed mode bit stops the build here, before it can change how modes are sorted.
static_assert(NoArcade == 0x101A0020u && NoTimeTrial == 0x1C580020u && NoRelic == 0x185A0020u);

i32 arcadeUnless(u32 excluded) { return excluded ? ModeKind::None : ModeKind::Arcade; }
}  // namespace

i32 GameMode_Classify(u32 gameMode, u32 gameMode2, i32 players) {
    if (players < 1 || players > 4 || (gameMode2 & GameMode2::ArcadeCup)) return ModeKind::None;
    const bool alone = players == 1;
    // One player with both the relic and the arcade bit gets no relic race, since `NoRelic`
    // contains the arcade bit, but can still be sorted as arcade further down.
    if (gameMode & GameMode::Relic) {
        if (!alone) return arcadeUnless(gameMode & NoArcade);
        if (!(gameMode & NoRelic)) return ModeKind::RelicRace;
    } else if (!alone && !(gameMode & GameMode::Arcade)) {
        return arcadeUnless(gameMode & NoArcade);
    }
    if ((gameMode & GameMode::Arcade) && !(gameMode & NoArcade)) return ModeKind::Arcade;
    // Several players get here only with the arcade bit set, so a time trial is always for one
    // player.
    const bool timeTrial = (gameMode & GameMode::TimeTrial) && (alone || !(gameMode & GameMode::Arcade));
    return timeTrial && !(gameMode & NoTimeTrial) ? ModeKind::TimeTrial : ModeKind::None;
}

i32 GameMode_ClassifyCurrent() { return GameMode_Classify(Game().gameMode, Game().gameMode2, Game().playerCount); }

// Unlike `GameMode_Classify`, this doesn't look at the relic, crystal and hub bits. With both the
// arcade and the time trial bit set, the switch ends in `default`.
i32 GameMode_SingleRaceKind() {
    const GameState& game = Game();
    if ((game.gameMode & (GameMode::Cup | GameMode::Adventure | GameMode::Battle)) || (game.gameMode2 & GameMode2::ArcadeCup)) return ModeKind::None;
    switch (game.gameMode & (GameMode::Arcade | GameMode::TimeTrial)) {
    case GameMode::Arcade: return ModeKind::Arcade;
    case GameMode::TimeTrial: return ModeKind::TimeTrial;
    case 0: return game.playerCount > 1 ? ModeKind::Arcade : ModeKind::None;
    default: return ModeKind::None;
    }
}

namespace {
constexpr u32 NoPlainRace = GameMode::BossRace | GameMode::Cutscene | GameMode::Cup | GameMode::Crystal | GameMode::Relic | GameMode::Hub |
                            GameMode::Adventure | GameMode::MenuScene | GameMode::Battle;
constexpr u32 TrialKinds =
    GameMode::BossRace | GameMode::Cup | GameMode::Crystal | GameMode::Relic | GameMode::TimeTrial | GameMode::Adventure | GameMode::Hub | GameMode::Battle;
static_assert(NoPlainRace == 0xBC182020u && TrialKinds == 0x9C1A0020u);
// Demos and watched recordings run in the classic speed class.
bool isFastClass() { return g_settings.speedClass == 1 && !Game().demoMode && !Viewer_IsActive(); }
}  // namespace

// The time trial bit isn't in `NoPlainRace`, so a time trial passes, too.
bool Game_IsPlainRaceMode() { return isFastClass() && !(Game().gameMode & NoPlainRace); }
// `TrialKinds` contains the time trial bit itself, so the comparison demands that this bit is set
// and the other seven are clear.
bool Game_IsTimeTrialRace() { return isFastClass() && (Game().gameMode & TrialKinds) == GameMode::TimeTrial; }

void LoadTrace_FormatStart(char (&out)[160]) {
    // The kind is used as the index, so the names must stand in the order of the ModeKind values.
    static constexpr auto Names = Table_Of<const char*>({"another mode", "Arcade", "Time Trial", "Relic Race"});
    const GameState& game = Game();
    std::snprintf(out, sizeof out, "load start gameMode1=%08x gameMode2=%08x players %d next %d -> %s", game.gameMode, game.gameMode2, game.playerCount2,
                  game.levelId, Names[GameMode_Classify(game.gameMode, game.gameMode2, game.playerCount2)]);
}
