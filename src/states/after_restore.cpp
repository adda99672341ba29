// Steps after a saved state has replaced the running game.
#include "states/state_image.h"

#include "core/ids/game_mode.h"
#include "core/log.h"
#include "game/asks/multiworld.h"
#include "game/draw/figures.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_setup.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/loading/movie.h"
#include "game/engine/loading/reloc_map.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/sound_state.h"
#include "game/engine/sound/xa.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/race/recording_identity.h"
#include "game/world/robot/robot.h"
#include "psx/console_space.h"
#include "psx/gte/precise_camera.h"
#include "states/asks.h"
#include "states/race_recording.h"
#include "states/records.h"

#include <algorithm>

namespace {
// A state from a stranger may contain any number of players, but many arrays have four places.
void boundPlayers(GameState& game) {
    for (u8* const players : {&game.playerCount, &game.playerCount2}) *players = std::clamp<u8>(*players, 1, 4);
}

// Recorded lanes are not part of a state, so karts on such lanes get the level's own, if there are any.
void relinkLanes(GameState& game) {
    const auto isOutside = [](const auto& path) { return path && path.raw >= ConsoleBase + MainMemorySize; };
    if (std::none_of(std::begin(Globals().navHeader), std::end(Globals().navHeader), isOutside)) return;
    if (!game.level || !game.level->lanes) return ApLog_Print("[AP NAVREC] restore: no recorded lap and no level data; leaving nav pointers as restored\n");
    Robot_BindLanes(game.level);
    Nav_RestoreBotsToLanes();
    ApLog_Print("[AP NAVREC] restore: no usable recording, nav pointers rebuilt from the level\n");
}

void relinkViewLists(GameState& game) {
    if (Globals().loadStep != ids::LoadStep::None) return;  // a level is being loaded, which creates lists of its own
    Level_AllocDriverBitLists(game);
    for (RaceCamera& camera : game.cameras) std::fill(std::begin(camera.visSource), std::end(camera.visSource), 0);
}

void forgetPointers(GameState&) { RelocMap_Forget(); }
void forgetPlaces(GameState&) { PreciseObject_ForgetAll(); }
void readPointersOfNextHub(GameState&) { LoadQueue_ReadBufferAgain(); }
void loadVoices(GameState&) { RacerVoices_LoadIntoSoundRam(); }
void followSound(GameState&) {
    Sound_ReadSongsAgain();
    Sound_ApplySettings();                               // volumes are the player's settings, not part of the state
    Sound_SetAmbientMode(Sound_State().ambientKind, 0);  // ends the sample sound of the sound page, which is closed by now
    Xa_OnStateRestored();
    Movie_OnStateRestored();
}
void showFigures(GameState& game) { Figures_RestorePicture(game); }
void identifyRace(GameState& game) { Race_ComputeRecordingIdentity(game); }

constexpr void (*Steps[])(GameState& game) = {
    boundPlayers,  // must run before the number of players is used
    relinkLanes,
    relinkViewLists,        // the lists of what each camera sees are computed again
    forgetPointers,         // at the place of a restored level, another one may have been loaded since
    forgetPlaces,           // where a kart was, the state may have another object
    readPointersOfNextHub,  // while a hub is being loaded, the list of its pointers is not part of the state
    loadVoices,             // the restored race may have other racers, with other voices
    followSound,            // the songs' data is not part of the state
    showFigures,            // the picture of the racers on the podium is not part of the state
    identifyRace,           // the identity by which a race finds its recorded lanes is not part of the state
    Recording_FollowState,  // recordings of races are not part of the state
    Records_FollowState,    // the files with best times may be newer than the state
    Multiworld_OnStateRestored,
    Menus_FollowState,  // the program's own menu pages are not part of the state
};
}  // namespace

void SaveState_FollowUp() {
    for (const auto step : Steps) step(Game());
}
