#include "menu/unsaved_rewards.h"

#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/progress.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/race/race_result.h"
#include "game/world/race/race_rewards.h"
#include "solo/save_connection.h"
#include "states/replay.h"

#include <iterator>

using namespace ids;

namespace {
const AdventureProfile* savedAdventure(const GameState& game) {  // the running adventure as last saved; null: none
    const SaveRecord* const saved = g_savedGames;
    const i32 profile = SlotsSave_PlayedProfile();
    const bool isPlayed = (game.gameMode & GameMode::Adventure) && saved && u32(profile) < std::size(saved->profile);
    return isPlayed ? &saved->profile[profile] : nullptr;
}

bool hasMore(const AdventureProfile& one, const AdventureProfile& other) {
    for (i32 bit = 0; bit < RewardBit::Hint0; ++bit)
        if (WordBits_Has(one.rewardBits, bit) && !WordBits_Has(other.rewardBits, bit)) return true;
    return false;
}

bool playsInRoom() {  // true: the adventure belongs to a room, or a room is joined
    SaveRoomRecord room;
    SaveConnection_GetRoom(u32(SlotsSave_PlayedProfile()), room);
    return room.kind != SaveRoomKind::None || ApSession_IsSlotConnected();
}

// False for the last boss: the player must win that race again to see the ending.
bool isWonAndNotLeft(const GameState& game) {
    return (game.gameMode & GameMode::RaceOver) && !RaceResult_IsLeft() && RaceResult_IsWon(game) && RaceReward_Model(game) != Model::HudSize;
}

// True: rewards may be saved without a question.
bool mayKeepUnasked() {
    const i32 level = Globals().pendingModeArg;
    return level != Level::MainMenu && level != Level::Garage && !Replay_IsPlaying() && !playsInRoom();
}
}  // namespace

bool Adventure_HasUnsavedRewards(const GameState& game) {
    const AdventureProfile* const saved = savedAdventure(game);
    return saved && (MemCardFlow_HasFailed() || hasMore(Progress_Adventure(), *saved));
}

void Adventure_KeepAtEnd() {
    const GameState& game = Game();
    const AdventureProfile* const saved = savedAdventure(game);
    if (!saved || saved->character < 0 || !mayKeepUnasked()) return;
    if (isWonAndNotLeft(game)) RaceReward_Take(game);
    AdventureProfile& played = Progress_Adventure();
    // An older loaded state must not replace a save with more rewards.
    if (!Adventure_HasUnsavedRewards(game) || hasMore(*saved, played)) return;
    if (Adventure_CurrentHubIndex() >= 0) played.hubLevel = i16(game.levelId);
    SlotsSave_StoreProfile(u32(SlotsSave_PlayedProfile()));
}
