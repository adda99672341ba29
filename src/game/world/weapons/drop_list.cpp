#include "game/world/weapons/drop_list.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/game_globals.h"
#include "game/world/race/track_names.h"
#include "game/world/weapons/weapon_objects.h"

#include <cstring>

using namespace ids;

static i32 placesFor(const GameState& game) {
    if (game.gameMode & GameMode::Crystal) return 40;
    if (!(game.gameMode & GameMode::BossRace)) return 10;
    const i32 track = ApCup_BossTrackOr(CustomTrack_LevelIdOrCustom());  // a seed may have him race elsewhere
    return track == LevelOfBoss[int(BossId::ScalySal)] ? 3 : track == LevelOfBoss[int(BossId::LoonyLope)] ? 7 : 10;
}

void HomingList_Reset(GameState& game) {
    std::memset(static_cast<void*>(&Drops()), 0, sizeof(DropList));
    std::memset(static_cast<void*>(&Race_Progress()), 0, sizeof(RaceProgress));
    Globals().currentShooter = nullptr;
    List_PushItems(Drops().free, Drops().node, sizeof(DropNode), u32(placesFor(game)));
}
