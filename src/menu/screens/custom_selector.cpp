#include "menu/screens/custom_selector.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "game/engine/game_globals.h"
#include "menu/menu_sound.h"
#include "menu/screens/main_menu.h"
#include "tracks/runtime/active_track.h"

using namespace ids;

static constexpr const char* Kinds[] = {"", "arcade", "time trial", "relic race"};

bool CustomSelector_Start(PackageHolder package, i32 modeKind, std::string& refusal) {
    GameState& game = Game();
    ActiveTrack_Clear();  // of a race that never began
    if (!ActiveTrack_Set(std::move(package), CustomTrackHost, modeKind, &refusal)) return false;
    if (modeKind == ModeKind::RelicRace) game.gameMode = (game.gameMode & ~(GameMode::Arcade | GameMode::TimeTrial)) | GameMode::Relic;
    game.lapCount = i8(ActiveTrack_Laps());
    MainMenu_StartRace(CustomTrackHost);
    ActiveTrack_SetLaps(game.lapCount);  // a developer may want others
    ApLog_Print("[CustomSelector] custom track %d (bytes via group %d) mode=%s players=%d difficulty=%d laps=%d\n", ReportedLevelCustom, CustomTrackHost,
                Kinds[modeKind], game.playerCount2, game.difficulty, game.lapCount);
    Menu_Play(Sound::MenuChoose);
    return true;
}
