/*
 * Turns the developer's VEK_DEV switches into a race that is ready to load. `DevRace_Setup`
 * applies the unlocks, fills the seats, looks up a row of `Modes` and lets that row's `setUp`
 * function add the mode flags and return the level. The order counts: laps and seats are set
 * first, so that a custom track, a boss or a ghost can replace them afterwards. `DevRace_Frame`
 * carries out two requests that have to wait for a running level, each at most once.
 * `DevRace_BeginWithRacers` does the same groundwork but leaves the rest to the character select.
 */
#include "menu/dev_races.h"

#include "ap/content/hub_travel.h"
#include "core/dev_race.h"
#include "core/files.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/race_time.h"
#include "game/world/hub/hub_races.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/race/track_list.h"
#include "game/world/scene/podium.h"
#include "menu/menu_block.h"
#include "menu/screens/racer_picker.h"
#include "psx/disc/assets.h"
#include "states/records.h"
#include "tracks/runtime/active_track.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <string_view>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Seats = 8, UsualLaps = 3, Characters = 16;

// With VEK_DEV_UNLOCKS at 1 only the racer bits are set (0xFE0 is bits 5 to 11), with 2 or more
// the scrapbook bit as well. Bits are only added, so unlocks that are already in the records stay
// when the switch is 0.
void applyUnlocks(GameState& game) {
    constexpr u32 RacerUnlocks = 0xFE0, ScrapbookUnlock = 0x20;
    const int unlocks = DevEnv_Number("VEK_DEV_UNLOCKS", 0);
    if (unlocks > 0) Progress_Records().unlockBits[0] |= RacerUnlocks;
    if (unlocks > 0 && unlocks != 1) Progress_Records().unlockBits[1] |= ScrapbookUnlock;
    // Base 0 lets strtoul take 16, 0x10 and 020 for the same number. Text without a number gives 0
    // and adds no cheat.
    if (const char* const cheats = DevEnv_Value("VEK_DEV_CHEATS")) game.gameMode2 |= u32(std::strtoul(cheats, nullptr, 0));
}

void seat(GameGlobals& g, i32 place, i32 character) {  // if the character has a seat already, both racers change seats
    i16* const other = std::find(std::begin(g.characterIds), std::end(g.characterIds), i16(character));
    // Must come before the next line, which overwrites the character that moves out. With seats 0
    // to 7 in order, seating character 5 in place 0 leaves 5 in seat 0 and 0 in seat 5. Character
    // 12 has no seat yet, so it simply replaces 0.
    if (other != std::end(g.characterIds)) *other = g.characterIds[place];
    g.characterIds[place] = i16(character);
}

// Refills all eight seats before the switches are read, so characters from the last race don't
// linger.
void seatCharacter(GameGlobals& g) {
    for (i32 place = 0; place < Seats; ++place) g.characterIds[place] = i16(place);
    const int racer = DevEnv_Number("VEK_DEV_RACER", -1);
    Racer_SetPlayerPick(0, racer);
    int character = DevEnv_Number("VEK_DEV_CHARACTER", 0);
    // VEK_DEV_CHARACTER wins over the racer's base character. Its 0 counts as unset, which does no
    // harm without a racer, since seat 0 already holds character 0.
    if (character <= 0 && racer >= 0 && racer < Racers_Count()) character = Racer_BaseCharacter(racer);
    if (character > 0 && character < Characters) seat(g, 0, character);
    // Copies the first four seats, as many as `PlayersChoice` holds, so that the menus open with
    // the same characters.
    std::copy_n(g.characterIds, std::size(Menu_Choice().characters), Menu_Choice().characters);
}

void setLaps(GameState& game, i32 laps) {
    // `lapCount` has 8 bits with a sign: 200 laps would turn into -56 without the limit. With 0 or
    // less, the number in `game` stays.
    if (laps > 0) game.lapCount = i8(std::min(laps, 127));
}

i32 setUpGemCup(DevRaceSettings& dev, GameState& game) {
    game.gameMode |= GameMode::Cup | GameMode::Adventure;
    // Each setup takes the next cup from the list, and cup 0 once the list is used up. `nextCup`
    // lives in the shared settings, so it survives until the next call.
    HubRace_BeginCup(dev.nextCup < dev.cups.size() ? dev.cups[dev.nextCup++] : 0);
    dev.podiumPending = true;
    return TrackList_GemCupLevel(game.cupId, 0);
}

i32 setUpArcadeCup(DevRaceSettings&, GameState& game) {
    game.gameMode |= GameMode::Arcade;
    game.gameMode2 |= GameMode2::ArcadeCup;
    // A negative number starts the first cup, and one that is too large starts the last.
    HubRace_BeginCup(std::clamp(DevEnv_Number("VEK_DEV_CUPS", 0), 0, ArcadeCups - 1));
    return TrackList_CupLevel(game.cupId, 0);
}

i32 hubOfProfile() {
    const i32 hub = Progress_Adventure().hubLevel;
    // The hubs are compared as a range of level numbers, so their ids must stay next to each
    // other. A profile with another level there starts at Driftwood Shore.
    return hub >= Level::PrismHollow && hub <= Level::IronspireKeep ? hub : i32(Level::DriftwoodShore);
}

i32 setUpAdventure(DevRaceSettings& dev, GameState& game) {
    // The save is loaded first, because the reward bits and the hub further down are taken from
    // the loaded progress. If loading fails but a race is given, the race still starts.
    const bool hasRace = dev.race >= 0, loaded = dev.profile >= 0 && SlotsSave_LoadProfile(u32(dev.profile));
    if (dev.profile >= 0 && !loaded) NativeLog_Print("[VEK Dev] VEK_DEV_PROFILE: no valid save in memcards/slot0\n");
    if (!hasRace && !loaded) return -1;
    // `hasRace` has to be tested before the bit: an unset race is negative, and -1 has every bit
    // set, `ReverseRace` too. The bit asks for a relic race and is taken off again before the
    // level is returned.
    game.gameMode |= GameMode::Adventure | (hasRace && (dev.race & ReverseRace) ? GameMode::Relic : 0);
    const int prize = DevEnv_Number("VEK_DEV_PRIZE", 0);
    if (prize && hasRace) return Podium_LevelAfterWin(prize, dev.race);
    if (hasRace) WordBits_Set(Progress_Adventure().rewardBits, RewardBit::Hint0);  // the welcome hint counts as heard
    return hasRace ? dev.race & ~ReverseRace : hubOfProfile();
}

// The race against the boss whose home track is `dev.race`.
i32 setUpBossRace(DevRaceSettings& dev, GameState& game) {
    const auto home = std::find(LevelOfBoss.begin(), LevelOfBoss.end(), dev.race);
    if (home == LevelOfBoss.end()) {
        NativeLog_Print("[VEK Dev] VEK_DEV_RACE: no boss races on level %d\n", dev.race);
        return -1;
    }
    game.gameMode |= GameMode::Adventure | GameMode::BossRace;
    // The place in `LevelOfBoss` is the boss's id and also the index into `CharacterOfBoss`, so
    // both tables must keep the same order.
    game.bossId = i32(home - LevelOfBoss.begin());
    // If the player has picked the boss's own character, the swap in `seat` gives the player the
    // character from seat 1.
    seat(Globals(), 1, i32(num(CharacterOfBoss[std::size_t(game.bossId)])));
    return dev.race;
}

// `unset`: seconds if VEK_DEV_LIMIT isn't set
i32 limitTicks(i32 unset) { return DevEnv_Number("VEK_DEV_LIMIT", unset) * TicksPerSecond; }

i32 setUpCrystals(DevRaceSettings& dev, GameState& game) {
    constexpr i32 Seconds = 180;
    game.gameMode |= GameMode::Adventure | GameMode::Crystal;
    game.timeLimit = limitTicks(Seconds);
    return dev.race;
}

// VEK_DEV_LIMIT counts seconds, points or lives, depending on VEK_DEV_BATTLE.
i32 setUpBattle(DevRaceSettings& dev, GameState& game) {
    constexpr i32 Seconds = 180, Few = 3;
    const char* const kind = DevEnv_Value("VEK_DEV_BATTLE");
    // An unset or unknown kind gives a battle for points, to 3 by default. "time" keeps the points
    // flag too, but sets the target to 0 and uses the limit as seconds.
    const bool timed = kind && !std::strcmp(kind, "time"), lives = kind && !std::strcmp(kind, "lives");
    game.gameMode |= GameMode::Battle | (lives ? GameMode::BattleLives : GameMode::BattlePoints) | (timed ? GameMode::BattleTimed : 0);
    game.battle.target = timed ? 0 : DevEnv_Number("VEK_DEV_LIMIT", Few);
    if (timed) game.timeLimit = limitTicks(Seconds);
    // Each player gets a team of their own.
    for (u8 player = 0; player < dev.players; ++player) game.battle.teams[player] = player;
    return dev.race;
}

bool activateTrack(const char* pin, GameState& game, i32 modeKind) {
    if (!pin || !*pin) return false;
    std::string refusal;
    PackageHolder package = PackageFolder_LoadVerified(PackageStore_PackageFolder(Assets_GetDir(), pin), pin, &refusal);
    // The old track goes even if the new package could not be loaded, so a refused pin doesn't
    // leave the last custom track running.
    ActiveTrack_Clear();
    if (!package || !ActiveTrack_Set(std::move(package), CustomTrackHost, modeKind, &refusal)) {
        NativeLog_Print("[VEK Dev] custom track %s refused: %s\n", pin, refusal.c_str());
        return false;
    }
    // VEK_DEV_LAPS goes to the track first. `lapCount` is then read back from the track and
    // replaces the number that `setLaps` has stored.
    if (const int laps = DevEnv_RaceSettings().laps) ActiveTrack_SetLaps(laps);
    game.lapCount = i8(ActiveTrack_Laps());
    NativeLog_Print("[VEK Dev] custom track %s, %d laps\n", pin, ActiveTrack_Laps());
    return true;
}

void raceNextTrack(GameState& game) {
    static const char* pin = DevEnv_Value("VEK_DEV_CUSTOM_NEXT");
    static const int wait = DevEnv_Number("VEK_DEV_CUSTOM_NEXT_AT", 600);
    const i32 modeKind = GameMode_ClassifyCurrent();
    if (!pin || modeKind == ModeKind::None || game.overlayIndex != Overlay::Race || game.levelFrameCount < wait) return;
    // `exchange` empties `pin` before the track is tried, so the switch works once, and a refused
    // track isn't tried again in every frame.
    if (activateTrack(std::exchange(pin, nullptr), game, modeKind)) ApLevel_RequestLoad(CustomTrackHost);
}

void openRacerPicker(const GameState& game) {
    static bool isWanted = DevEnv_Number("VEK_DEV_HUB_PICKER", 0) != 0;
    const i32 wait = frames(60);
    // `isWanted` stays set until all conditions hold in the same frame, so the picker opens late
    // rather than not at all.
    if (!isWanted || game.levelFrameCount <= wait || !RacerPicker_MayOpen(game) || !HubTravel_Frame(game).ready) return;
    isWanted = false;
    RacerPicker_Open();
}

void loadGhost(GameGlobals& g, const char* path) {
    const auto bytes = path && *path ? File_ReadWhole(path, GhostTapeSize) : std::nullopt;
    // Only a tape of exactly GhostTapeSize bytes is taken, since the copy below reads that many.
    // Without a path nothing is logged.
    if (bytes && bytes->size() == GhostTapeSize) {
        std::memcpy(static_cast<void*>(g.ghostLoadBuffer.get()), bytes->data(), GhostTapeSize);
        Game().savedGhostLoaded = 1;
        // Written directly instead of through `seat`, so the ghost may have the same character as
        // the player.
        g.characterIds[1] = g.ghostLoadBuffer->character;
    } else if (path) {
        NativeLog_Print("[VEK Dev] could not read ghost %s\n", path);
    }
}

i32 setUpTimeTrial(DevRaceSettings& dev, GameState& game) {
    game.gameMode |= GameMode::TimeTrial;
    game.chosenLevel = i16(dev.race);
    activateTrack(dev.customTrack, game, ModeKind::TimeTrial);
    // Has to come before `loadGhost`, which writes through `ghostLoadBuffer`.
    Ghost_PrepareBuffer();
    loadGhost(Globals(), dev.ghostIn);
    return dev.race;
}

i32 setUpArcade(DevRaceSettings& dev, GameState& game) {
    // Two players get the arcade flag only with VEK_DEV_ARCADE. Without it, and with more players,
    // the race is a versus race.
    if (dev.players == 1 || (dev.players == 2 && DevEnv_Number("VEK_DEV_ARCADE", 0))) game.gameMode |= GameMode::Arcade;
    activateTrack(dev.customTrack, game, ModeKind::Arcade);
    return dev.race;
}

struct Mode {
    std::string_view name;  // value of VEK_DEV_MODE
    i32 (*setUp)(DevRaceSettings&, GameState&);
    i32 laps;  // laps on the game's own tracks if VEK_DEV_LAPS isn't set; 0: the game's usual number
};
// The row with the empty name must stay first, since `modeOf` falls back to Modes[0].
constexpr Mode Modes[] = {{"", setUpArcade, 0},
                          {"tt", setUpTimeTrial, UsualLaps},
                          {"arcadecup", setUpArcadeCup, UsualLaps},
                          {"adv", setUpAdventure, UsualLaps},
                          {"cup", setUpGemCup, UsualLaps},
                          {"boss", setUpBossRace, UsualLaps},
                          {"crystal", setUpCrystals, 0},
                          {"battle", setUpBattle, 0}};

const Mode& modeOf(const DevRaceSettings& dev) {
    const char* const asked = DevEnv_Value("VEK_DEV_MODE");
    // A mode that is asked for wins over the profile. A profile alone means adventure.
    const std::string_view name = asked ? asked : dev.profile >= 0 ? "adv" : "";
    for (const Mode& mode : Modes)
        if (mode.name == name && (dev.players == 1 || mode.setUp == setUpBattle || mode.setUp == setUpArcadeCup)) return mode;
    return Modes[0];  // an arcade or versus race, also for unknown names, and for several players in a mode for one player
}
}  // namespace

i32 DevRace_Setup(GameState& game) {
    DevRaceSettings& dev = DevEnv_RaceSettings();
    applyUnlocks(game);
    seatCharacter(Globals());
    game.demoMode = 0;
    game.playerCount2 = u8(dev.players);
    const Mode& mode = modeOf(dev);
    // 0 in `dev.laps` means unset: "tt" then gets 3 laps, while "battle" passes 0 on and leaves
    // `lapCount` alone.
    setLaps(game, dev.laps ? dev.laps : mode.laps);
    return mode.setUp(dev, game);
}

void DevRace_Frame(GameState& game) {
    // Both requests wait while a level loads or a menu is open, and are tested again in the next
    // frame.
    if (Globals().loadStep != LoadStep::None || Globals().activeMenu) return;
    raceNextTrack(game);
    openRacerPicker(game);
}

void DevRace_BeginWithRacers(GameState& game) {
    applyUnlocks(game);
    seatCharacter(Globals());
    game.playerCount2 = u8(DevEnv_Players());
    // Only 2 stands for time trial. Other values lead to the arcade mode.
    game.gameMode |= DevEnv_CharacterSelect() == 2 ? GameMode::TimeTrial : GameMode::Arcade;
    Globals().mainMenuScreen = MenuPage::CharacterSelect;
}
