/*
 * Decides where a finished race leads and records what it has earned. RaceExit_IsConfirmed shows
 * the prompt and reports the button press; RaceExit_Leave then picks the way by mode: next race of
 * a cup, hub, same track again, or a menu. Rewards are stored on the way out, before the next
 * level is requested. `exitChosen` in the HUD block is the shared latch: RaceExit_Leave sets it,
 * and from then on both functions do nothing.
 */
#include "game/draw/hud/race_exit.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "game/asks/checks.h"
#include "game/draw/font.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/text/game_text.h"
#include "game/engine/transition.h"
#include "game/world/scene/podium.h"
#include "menu/game_menu.h"
#include "menu/pages/ghost_list_screen.h"
#include "menu/screens/track_list.h"
#include "states/records.h"

#include <algorithm>
#include <vector>

using namespace ids;

namespace {
bool isArcadeCup(const GameState& game) { return game.gameMode2 & GameMode2::ArcadeCup; }
// The arcade flag wins: with both flags set, the cup counts as an arcade cup.
bool isGemCup(const GameState& game) { return !isArcadeCup(game) && (game.gameMode & GameMode::Cup); }

void toMenu(MenuPage::Type page) {
    Globals().mainMenuScreen = page;
    ApLevel_RequestLoad(Level::MainMenu);
}

// ---- the menu after single races

void restart(GameMenu* menu) {
    GameMenu_Close(menu);
    Transition_CoverIfOpen();
    Globals().loadStep = LoadStep::RestartRequested;
}

// Goes by the text of the row, not its index, because the row for saving a ghost is there only at
// times and shifts those below it. Any text without a case, such as Text::PauseQuit, leads to the
// main page.
void onRow(GameMenu* menu) {
    if (menu->phase != 0 || menu->currentRow < 0) return;
    switch (menu->rows[menu->currentRow].text) {
    case ClientText::Restart: return restart(menu);
    case Text::NameSave: return GhostListScreen_OpenToSave();
    case Text::SelectCharacter: return toMenu(MenuPage::CharacterSelect);
    case ClientText::SelectTrack: return toMenu(MenuPage::TrackSelect);
    default: return toMenu(MenuPage::Main);
    }
}

// ---- cups

bool isLastRace(const GameState& game) { return game.cupRaceIndex + 1 >= RacesOfCup; }
// A tie for the most points counts as leading.
bool leadsCup(const GameState& game) { return game.cupPoints[0] >= *std::max_element(std::begin(game.cupPoints), std::end(game.cupPoints)); }

// A cup that is won opens its part of the next difficulty.
void winCup(const GameState& game) {
    constexpr i32 Players = 1, PaceStep = 80, CupsOfDifficulty = 4;
    if (game.playerCount != Players || !leadsCup(game)) return;
    const i32 difficulty = std::clamp(game.difficulty / PaceStep - 1, 0, 2);
    Globals().progress.unlockBits[0] |= 1u << (UnlockBit::ArcadeCups0 + CupsOfDifficulty * difficulty + (game.cupId & 3));
}

void nextRaceOfCup(GameState& game) {
    if (!isLastRace(game)) return ApLevel_RequestLoad(TrackList_CupLevel(game.cupId, ++game.cupRaceIndex));
    winCup(game);
    toMenu(MenuPage::Main);
}

// ---- adventure

bool takeReward(const GameState& game) {  // false when the player has it already
    const i32 bit = RaceExit_RewardBit(game);
    if (bit < 0 || !ApCheck_IsRewardOpen(bit)) return false;
    u32& word = Globals().adventure.rewardBits[bit / 32];
    const bool isNew = !(word >> (bit % 32) & 1);
    word |= 1u << (bit % 32);
    ApCheck_TryUnlockRewardBit(bit);
    return isNew;
}

i32 prizeOf(const GameState& game) {
    constexpr i32 HubBosses = 4;
    if (isGemCup(game)) return Model::Gem;
    if (game.gameMode & GameMode::BossRace) return game.bossId < HubBosses ? Model::Key : Model::HudSize;  // nothing to hold: the adventure is won
    return game.gameMode2 & GameMode2::TokenRace ? Model::Token : Model::Trophy;
}

// The `&&` keeps a lost race from storing a reward. Only a new prize leads by way of the podium; a
// repeated win goes straight to the hub.
void backToHub(const GameState& game, bool won) {
    const bool isNew = won && takeReward(game);
    const i32 hub = Globals().adventure.hubLevel;
    ApLevel_RequestLoad(isNew ? Podium_LevelAfterWin(prizeOf(game), hub) : hub);
}

// A lost race loads its own track again.
void leaveAdventureRace(const GameState& game) {
    if (!RaceExit_IsWon(game)) return ApLevel_RequestLoad(game.levelId);
    backToHub(game, true);
}

void nextRaceOfGemCup(GameState& game) {
    if (!isLastRace(game)) return ApLevel_RequestLoad(TrackList_GemCupLevel(game.cupId, ++game.cupRaceIndex));
    // The flag is only marked for clearing. RaceExit_IsWon, RaceExit_RewardBit and prizeOf still
    // have to see the Cup bit in `gameMode` to treat this as a gem cup.
    Globals().pendingModeClear |= GameMode::Cup;
    backToHub(game, RaceExit_IsWon(game));
}
}  // namespace

// A gem cup can be won only after its last race, and by points; elsewhere rank 0 decides. Without
// a first driver the result is false.
bool RaceExit_IsWon(const GameState& game) {
    const Driver* const racer = game.drivers[0];
    return racer && (isGemCup(game) ? isLastRace(game) && leadsCup(game) : racer->rank == 0);
}

// The kind of race is tested before the track, since a cup or boss race has its own bit whatever
// track it is on. Bosses 0 to 3 belong to hubs, 4 is the final boss and higher ids the final
// challenge. Only levels 0 to 15 have a trophy or token.
i32 RaceExit_RewardBit(const GameState& game) {
    constexpr i32 TrophyTracks = 16, HubBosses = 4;
    if (isGemCup(game)) return RewardBit::GemCup0 + game.cupId;
    if (game.gameMode & GameMode::BossRace)
        return game.bossId < HubBosses ? RewardBit::HubBoss0 + game.bossId : game.bossId == HubBosses ? RewardBit::FinalBoss : RewardBit::FinalChallenge;
    if (game.levelId < 0 || game.levelId >= TrophyTracks) return -1;
    return (game.gameMode2 & GameMode2::TokenRace ? RewardBit::Token0 : RewardBit::Trophy0) + game.levelId;
}

bool RaceExit_IsConfirmed(i32 x, i32 y) {
    GameGlobals& g = Globals();
    // While an exit is under way or a menu is open, the prompt isn't drawn either.
    if (Hud_Block().exitChosen || g.activeMenu || g.loadStep != LoadStep::None) return false;
    Font_DrawString(Text_LookupString(ClientText::Continue), x, y, Font::Big,
                    TextColour::AlignCentre | (Hud_Blinks(8) ? TextColour::White : TextColour::Orange));
    if (!(g.tapped & PadBit::MenuConfirm)) return false;
    // Uses up the press, so that a menu opened next doesn't take it as a choice.
    GameMenu_ClearInput();
    return true;
}

void RaceExit_OpenMenu(GameState& game) {
    constexpr u32 Flags = MenuFlag::CentreX | MenuFlag::CentreY | MenuFlag::OverScene | MenuFlag::AnyPlayer | MenuFlag::NoBack;
    std::vector<u16> rows = {ClientText::Restart, ClientText::SelectTrack, Text::SelectCharacter, Text::PauseQuit};
    // Goes in second, right below the row to restart.
    if ((game.gameMode & GameMode::TimeTrial) && Ghost_WaitsForPlace()) rows.insert(rows.begin() + 1, Text::NameSave);
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = Flags, .onEvent = onRow}, rows));
    game.endOfRaceCountdown = 0;
}

// The latch is set before branching, so a second call can't advance the cup twice. RaceHud_Begin
// clears it for the next race. Gem cups come before the Adventure test, or one that carries both
// flags would be left like a single race.
void RaceExit_Leave(GameState& game) {
    u32& chosen = Hud_Block().exitChosen;
    if (chosen) return;
    chosen = 1;
    if (isArcadeCup(game)) return nextRaceOfCup(game);
    if (isGemCup(game)) return nextRaceOfGemCup(game);
    if (game.gameMode & GameMode::Adventure) return leaveAdventureRace(game);
    RaceExit_OpenMenu(game);
}
