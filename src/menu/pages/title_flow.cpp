#include "menu/pages/title_flow.h"

#include "core/dev_race.h"
#include "core/dev_switches.h"
#include "core/files.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/world/kart/racers.h"
#include "game/world/scene/podium.h"
#include "menu/pages/room_link_prompt.h"
#include "menu/pages/setup_wizard.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/track_list.h"
#include "states/records.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Seats = 8, UsualLaps = 3, Characters = 16;

// ---- developer races

constexpr u32 RacerUnlocks = 0xFE0, ScrapbookUnlock = 0x20;

void applyUnlocks(GameGlobals& g, GameState& game) {
    const int unlocks = DevEnv_Number("VEK_DEV_UNLOCKS", 0);
    if (unlocks > 0) g.progress.unlockBits[0] |= RacerUnlocks;
    if (unlocks > 0 && unlocks != 1) g.progress.unlockBits[1] |= ScrapbookUnlock;
    game.gameMode2 |= u32(DevEnv_Number("VEK_DEV_CHEATS", 0));
}

void seatCharacter(GameGlobals& g) {
    for (i32 seat = 0; seat < Seats; ++seat) g.characterIds[seat] = i16(seat);
    const int racer = DevEnv_Number("VEK_DEV_RACER", -1);
    Racer_SetPlayerPick(0, racer);
    int character = DevEnv_Number("VEK_DEV_CHARACTER", 0);
    if (character <= 0 && racer >= 0 && racer < Racers_Count()) character = Racer_BaseCharacter(racer);
    if (character <= 0 || character >= Characters) return;
    i16* const other = std::find(std::begin(g.characterIds), std::end(g.characterIds), i16(character));
    if (other != std::end(g.characterIds)) *other = g.characterIds[0];
    g.characterIds[0] = i16(character);
}

void setLaps(GameState& game, i32 laps) {
    if (laps > 0) game.lapCount = i8(std::min(laps, 127));
}

i32 setUpCup(DevRaceSettings& dev, GameState& game) {
    game.gameMode |= GameMode::Cup | GameMode::Adventure;
    game.cupId = dev.nextCup < dev.cups.size() ? dev.cups[dev.nextCup++] : 0;
    game.cupRaceIndex = 0;
    setLaps(game, dev.laps ? dev.laps : UsualLaps);
    std::fill(std::begin(game.cupPoints), std::end(game.cupPoints), 0);
    dev.podiumPending = true;
    return TrackList_GemCupLevel(game.cupId, 0);
}

// The hub in which the saved game was left.
i32 hubOfProfile(const GameGlobals& g) {
    const i32 hub = g.adventure.hubLevel;
    return hub >= Level::PrismHollow && hub <= Level::IronspireKeep ? hub : i32(Level::DriftwoodShore);
}

i32 setUpAdventure(const DevRaceSettings& dev, GameState& game) {
    const bool hasRace = dev.race >= 0, loaded = dev.profile >= 0 && SlotsSave_LoadProfile(u32(dev.profile));
    if (dev.profile >= 0 && !loaded) NativeLog_Print("[VEK Dev] VEK_DEV_PROFILE: no valid save in memcards/slot0\n");
    if (!hasRace && !loaded) return -1;
    game.gameMode |= GameMode::Adventure | (hasRace && (dev.race & ReverseRace) ? GameMode::Relic : 0);
    setLaps(game, dev.laps ? dev.laps : UsualLaps);
    const int prize = DevEnv_Number("VEK_DEV_PRIZE", 0);
    if (prize && hasRace) return Podium_LevelAfterWin(prize, dev.race);
    if (hasRace) Globals().adventure.rewardBits[RewardBit::Hint0 / 32] |= 1u << RewardBit::Hint0 % 32;  // no words of welcome
    return hasRace ? dev.race & ~ReverseRace : hubOfProfile(Globals());
}

void loadGhost(GameGlobals& g, const char* path) {
    const auto bytes = path && *path ? File_ReadWhole(path, GhostTapeSize) : std::nullopt;
    if (bytes && bytes->size() == GhostTapeSize) {
        std::memcpy(static_cast<void*>(g.ghostLoadBuffer.get()), bytes->data(), GhostTapeSize);
        Game().savedGhostLoaded = 1;
        g.characterIds[1] = g.ghostLoadBuffer->character;
    } else if (path) {
        NativeLog_Print("[VEK Dev] could not read ghost %s\n", path);
    }
}

i32 setUpTimeTrial(const DevRaceSettings& dev, GameGlobals& g, GameState& game) {
    game.gameMode |= GameMode::TimeTrial;
    setLaps(game, dev.laps ? dev.laps : UsualLaps);
    game.chosenLevel = i16(dev.race);
    Ghost_PrepareBuffer();
    loadGhost(g, dev.ghostIn);
    return dev.race;
}

void requestRace(GameGlobals& g, GameState& game, i32 level) {
    game.chosenLevel = i16(level);
    g.pendingModeClear |= GameMode::MenuScene;
    ApLevel_RequestLoad(level);
}

bool titleIsOver(const GameGlobals& g) {
    const bool hasShow = std::any_of(std::begin(g.titleInstances), std::end(g.titleInstances), [](const Ptr<Instance>& i) { return bool(i); });
    return g.titleReady || !hasShow || g.mainMenuScreen || (g.controllers && g.controllers->all.pressed);
}

void beginWithRacers(GameGlobals& g, GameState& game) {
    applyUnlocks(g, game);
    seatCharacter(g);
    game.playerCount2 = u8(DevEnv_Players());
    game.gameMode |= DevEnv_CharacterSelect() == 2 ? GameMode::TimeTrial : GameMode::Arcade;
    g.mainMenuScreen = MenuPage::CharacterSelect;
}

// ---- demo

bool anybodyPresses(const GameGlobals& g) { return g.controllers && g.controllers->all.held; }

void waitForDemo(GameState& game) {
    constexpr i32 Wait = 900;
    if (anybodyPresses(Globals()) || !MainMenu_IsResting())
        game.idleCountdown = fps60Mode ? 2 * Wait : Wait;
    else if (game.idleCountdown > 0 && --game.idleCountdown == 0)
        Title_StartDemo(game);
}
}  // namespace

i32 DevRace_Setup(GameState& game) {
    DevRaceSettings& dev = DevEnv_RaceSettings();
    GameGlobals& g = Globals();
    applyUnlocks(g, game);
    seatCharacter(g);
    game.demoMode = 0;
    game.playerCount2 = u8(dev.players);
    if (dev.players > 1) {
        if (dev.players == 2 && DevEnv_Number("VEK_DEV_ARCADE", 0)) game.gameMode |= GameMode::Arcade;
        setLaps(game, dev.laps);
        return dev.race;
    }
    if (dev.cupMode) return setUpCup(dev, game);
    if (dev.adventure) return setUpAdventure(dev, game);
    if (dev.timeTrial) return setUpTimeTrial(dev, g, game);
    game.gameMode |= GameMode::Arcade;
    setLaps(game, dev.laps);
    return dev.race;
}

void Title_StartDemo(GameState& game) {
    constexpr i32 DemoFrames = 1800;
    static constexpr i32 Tracks[] = {3, 6, 4, 14, 9, 2, 8, 0};
    static i32 demos;
    GameGlobals& g = Globals();
    game.demoMode = 1;
    game.demoFramesLeft = fps60Mode ? 2 * DemoFrames : DemoFrames;
    game.playerCount2 = 1;
    game.gameMode |= GameMode::Arcade;
    for (i32 seat = 0; seat < Seats; ++seat) g.characterIds[seat] = i16((demos + seat) % Seats);
    const i32 chosen = Dev_DemoLevel();
    requestRace(g, game, chosen >= 0 ? chosen : Tracks[demos % i32(std::size(Tracks))]);
    ++demos;
}

void Title_Frame(GameState& game) {
    GameGlobals& g = Globals();
    if (g.loadStep != LoadStep::None) return;
    if (game.levelId == Level::Logo) return ApLevel_RequestLoad(Level::MainMenu);
    static bool raced;
    if ((DevEnv_Race() >= 0 || DevEnv_RaceSettings().profile >= 0) && !raced) {
        if (!g.saveChecked) return;  // the card is still being read
        raced = true;
        if (const i32 level = DevRace_Setup(game); level >= 0) return requestRace(g, game, level);
    }
    static bool showedRacers;
    if (DevEnv_CharacterSelect() && g.saveChecked && !std::exchange(showedRacers, true)) beginWithRacers(g, game);
    if (!g.activeMenu && titleIsOver(g)) {
        if (SetupWizard_ShouldStart())
            SetupWizard_Open(MainMenu_Open);
        else
            MainMenu_Open();
    } else if (g.activeMenu && RoomLinkPrompt_IsDue()) {
        RoomLinkPrompt_Open(MainMenu_Open);
    }
    waitForDemo(game);
}
