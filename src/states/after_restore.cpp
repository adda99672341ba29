// What follows when a saved state has taken the place of the running game: each step of the table brings one thing into step that the image lacks.
#include "states/state_image.h"

#include "core/ids/game_mode.h"
#include "core/log.h"
#include "game/asks/multiworld.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_setup.h"
#include "game/engine/loading/movie.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/xa.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/race/recording_identity.h"
#include "game/world/robot/robot.h"
#include "psx/console_space.h"
#include "states/asks.h"
#include "states/race_recording.h"
#include "states/records.h"

#include <algorithm>

namespace {
// Much is counted, drawn and kept for each player, and a state may come from a stranger.
void boundPlayers(GameState& game) {
    for (u8* const players : {&game.playerCount, &game.playerCount2}) *players = std::clamp<u8>(*players, 1, 4);
}

// Recorded lanes lie outside the image, so a restored race may have the paths of another load.
void relinkLanes(GameState& game) {
    const auto isOutside = [](const auto& path) { return path && path.raw >= ConsoleBase + MainMemorySize; };
    if (std::none_of(std::begin(Globals().navHeader), std::end(Globals().navHeader), isOutside)) return;
    if (!game.level || !game.level->lanes) return ApLog_Print("[AP NAVREC] restore: no recorded lap and no level data; leaving nav pointers as restored\n");
    Robot_BindLanes(game.level);
    Nav_RestoreBotsToLanes();
    ApLog_Print("[AP NAVREC] restore: no usable recording, nav pointers rebuilt from the level\n");
}

void relinkViewLists(GameState& game) {
    if (Globals().loadStep != ids::LoadStep::None) return;  // the level that comes will have its own
    Level_AllocDriverBitLists(game);
    for (RaceCamera& camera : game.cameras) std::fill(std::begin(camera.visSource), std::end(camera.visSource), 0);
}

void loadVoices(GameState&) { RacerVoices_LoadIntoSoundRam(); }
void followSound(GameState&) {
    Sound_ReadSongsAgain();
    Sound_ApplySettings();  // how loud it is belongs to the player, not to that moment
    Xa_OnStateRestored();
    Movie_OnStateRestored();
}
void identifyRace(GameState& game) { Race_ComputeRecordingIdentity(game); }

constexpr void (*Steps[])(GameState& game) = {
    boundPlayers,                // before anybody counts them
    relinkLanes,                 // recorded lanes lie outside the image
    relinkViewLists,             // what each camera sees is worked out anew
    loadVoices,                  // a racer may have come since
    followSound,                 // songs, streams and the player's own volumes are not in the image
    identifyRace,                // its recorded paths are found by it
    Recording_FollowState,       // the recording that is watched lies outside
    Records_FollowState,         // best times lie on the disk
    Multiworld_OnStateRestored,  // its features keep pointers into the game
    Menus_FollowState,           // the program's own pages lie outside
};
}  // namespace

void SaveState_FollowUp() {
    for (const auto step : Steps) step(Game());
}
