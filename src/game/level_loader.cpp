/*
 * Loads a level as a chain of steps, of which Level_LoadStep runs one per call. A step returns the
 * number of the step to run next, or its own number to be called again while it waits for sound or
 * files. The chain frees the last level, derives the game modes from the new level's name, chooses
 * the code module, loads the driver models and the level file, binds icons, models and pools, and
 * finally switches drawing on. Loads report back through `Globals()`, where `loaderBusy` holds the
 * chain. A change between hubs skips the chain and uses Level_BindHub.
 */
#include "game/level_loader.h"

#include "core/fatal.h"
#include "core/ids/archive.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/custom_tracks.h"
#include "game/draw/figures.h"
#include "game/draw/pause_backdrop.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/plain_level.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/mempack.h"
#include "game/engine/ordering_buffers.h"
#include "game/engine/overlay.h"
#include "game/engine/race_entry.h"
#include "game/engine/sound/level_sound.h"
#include "game/engine/transition.h"
#include "game/engine/view/frame_buffers.h"
#include "game/engine/view/frame_submit.h"
#include "game/engine/view/player_views.h"
#include "game/level_start.h"
#include "game/world/race/race_births.h"
#include "game/world/race/race_models.h"
#include "game/world/scene/prize.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/frame_end.h"
#include "psx/gpu/widescreen.h"
#include "psx/vblank.h"
#include "renderer/vram.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string_view>
#include <utility>
#include <vector>

using namespace ids;

namespace {
constexpr const char* CustomLevelName = "custom";
// 1 << 20 is 1048576 bytes.
constexpr i32 SplitMemory = 1 << 20;  // size of each of the two level memories
constexpr u32 SceneModes = GameMode::SceneLevel;

bool isCustom() { return CustomTrack_LevelIdOrCustom() == ReportedLevelCustom; }
bool isScene(const GameState& game) { return (game.gameMode & SceneModes) || (game.gameMode2 & GameMode2::CreditsScene); }
// The garage has the mode of a menu too, but it runs the scene module and gets the full set of
// render flags, so it is left out here.
bool isMenu(const GameState& game) { return (game.gameMode & GameMode::MenuScene) && game.levelId != Level::Garage; }

// A wide window stretches each frame to its full width, so the boot picture has to be narrowed.
void narrowPicture(const DisplayBuffer& buffer) {
    const i16(&shown)[4] = buffer.display.display;
    // A factor of 2048 keeps the full width. With 1536, a picture 512 wide shrinks to 384 and gets
    // a bar of 64 on each side.
    const i32 width = shown[2], height = shown[3], narrow = width * Widescreen_Factor2048() / 2048, left = (width - narrow) / 2;
    // Both vectors start filled with 0, so what the loop below doesn't write stays black and forms
    // the bars.
    std::vector<u16> picture(std::size_t(width * height)), bars(picture.size());
    Vram_ReadRect(picture.data(), shown[0], shown[1], width, height);
    for (i32 y = 0; y < height; ++y)
        for (i32 x = 0; x < narrow; ++x) bars[std::size_t(y * width + left + x)] = picture[std::size_t(y * width + x * width / narrow)];
    Vram_LoadImage({shown[0], shown[1], shown[2], shown[3]}, bars.data());
}

void showLastBootPicture() {
    LoadQueue_LoadVramFile(nullptr, Archive::BootPicture1);
    Gpu_EndFrame();
    LoadQueue_LoadVramFile(nullptr, Archive::SharedVram);  // the boot picture has overwritten the shared images
    // Keeps the picture up until the opening sound has ended; the wait in the loop lets frames
    // pass meanwhile.
    while (LevelSound_PlaysOpening()) {
        VSync_Wait(0);
        Fps_TickHeld();
    }
    for (const DisplayBuffer& buffer : Game().displayBuffers) narrowPicture(buffer);
}

void rewindLevelMemory(GameGlobals& g, const GameState& game) {
    // True for the program's first level, if the intro isn't skipped: the last boot picture stays on the screen while this level loads.
    if (std::exchange(g.loadingScreen, 0)) {
        if (!g_settings.skipIntro) showLastBootPicture();
        // Without this the next frame would clear the background and wipe out the picture that
        // should stay while the level loads.
        for (DisplayBuffer& buffer : Game().displayBuffers) buffer.draw.clearBackground = 0;
    }
    // The last level may have left one of the split memories selected, but the bookmark belongs to
    // memory 0.
    MemPack_Select(0);
    // `levelName` still holds the name of the last level, because `begin` calls `nameLevel` only
    // later.
    g.levelIndexByName = i16(Level_IdByName(game.levelName));
    MemPack_RestoreBookmark(g.levelBookmark);
}

// After a custom track, loads the textures that all levels share, since the track may have overwritten them.
void restoreSharedTextures(const GameState& game) {
    // This also needs the old name, so it has to run before `nameLevel`.
    if (std::string_view(game.levelName) == CustomLevelName) LoadQueue_LoadVramFile(nullptr, Archive::SharedVram);
}

void nameLevel(GameState& game) {
    // As an unsigned number a negative id becomes huge, so one comparison catches both -1 and ids
    // beyond the table.
    if (u32(game.levelId) >= LevelCount) game.levelId = Level::MainMenu;
    const std::string_view name = isCustom() ? CustomLevelName : LevelTable[std::size_t(game.levelId)].file;
    // The length is passed along because a string_view needn't end with a zero; a name too long
    // for the field is cut.
    std::snprintf(game.levelName, sizeof game.levelName, "%.*s", int(name.size()), name.data());
}

// The second count is set as well, since `begin` takes the number of players for the next level
// from it.
void showOnePlayer(GameState& game) { game.playerCount = game.playerCount2 = 1; }

// The prefix of the file's name decides what kind of level this is. The flags of the last level
// are cleared first, so a name that matches no prefix, such as that of a custom track, is left
// without them and runs as a race.
void setModesByName(GameState& game) {
    constexpr u32 RaceKinds = GameMode::Relic | GameMode::Crystal | GameMode::Cup | GameMode::BossRace;
    game.gameMode &= ~(GameMode::Cutscene | GameMode::Hub | GameMode::RaceOver | GameMode::MenuScene);
    game.gameMode2 &= ~(GameMode2::SplitLevel | GameMode2::CreditsScene | GameMode2::CharSelectPending);
    const std::string_view name = game.levelName;
    const auto is = [&](std::string_view prefix) { return name.starts_with(prefix); };
    if (is("vek") || is("ending")) {
        game.gameMode |= GameMode::Cutscene;
    } else if (is("intro")) {
        game.gameMode |= GameMode::Cutscene;
        game.gameMode2 |= GameMode2::SplitLevel;
    } else if (is("screen")) {
        game.gameMode |= GameMode::MenuScene;
        game.demoMode = 0;  // a demo may have led to this menu
        // Keeps the number of players, which the menu's own count of 4 would otherwise overwrite.
        // `begin` restores it from here for the next level.
        game.playerCount2 = game.playerCount;
        game.playerCount = 4;
    } else if (is("garage")) {
        game.gameMode |= GameMode::MenuScene;
        game.playerCount2 = game.playerCount;
        game.playerCount = 1;
        Globals().mainMenuScreen = MenuPage::Garage;
    } else if (is("hub")) {
        showOnePlayer(game);
        game.gameMode = (game.gameMode | GameMode::Hub) & ~RaceKinds;  // removes the modes of the race from which the player returns to the hub
        game.gameMode2 &= ~GameMode2::TokenRace;
        game.gameMode2 |= GameMode2::SplitLevel;
    } else if (is("credit")) {
        showOnePlayer(game);
        game.gameMode |= GameMode::Cutscene;
        game.gameMode2 |= GameMode2::SplitLevel | GameMode2::CreditsScene;
    }
}

// Menus come first, so a time trial flag that is still set doesn't change their choice.
i32 driverModelsFor(const GameState& game) {
    if (game.gameMode & GameMode::MenuScene) return DriverModels::OnePlayer;
    return game.gameMode & (GameMode::TimeTrial | GameMode::Relic) ? i32(DriverModels::Duel) : game.playerCount;
}

void setUpViews(GameState& game) {
    PrimArena_UseLargeBuffers(game);
    OrderingBuffers_SetUp(game);
    PausePicture_SetUp();
    // A menu has four views, but each is set up as if for a single player and so covers the whole
    // screen.
    for (i32 i = 0; i < game.playerCount; ++i) View_SetupForPlayer(game.viewRecords[i], i, game.gameMode & GameMode::MenuScene ? 1 : game.playerCount);
    View_SetupForPlayer(game.hudView, 0, 1);
}

// The order matters: the steps that clean up after the last level need its name and its memory, so
// they come before `nameLevel` and the new bookmark. The modes follow from the new name, and the
// models and views in turn from the modes and the number of players.
i32 begin(GameState& game) {
    GameGlobals& g = Globals();
    LevelSound_BeginLoad();
    PauseBackdrop_Drop(game);  // puts back textures that the pause's picture replaced, before the level loads its own
    Race_Leave(game);
    rewindLevelMemory(g, game);
    restoreSharedTextures(game);
    game.stateFlags &= u8(~(StateFlag::HudShown | StateFlag::TitleCard));
    // Only the transition flag survives, so nothing else is drawn until `finish` sets the flags
    // anew.
    game.renderFlags &= RenderFlag::Transition;
    game.level = nullptr;
    g.levelHeader = nullptr;
    // A count of 0 becomes 1 and one above 4 becomes 4.
    game.playerCount = std::clamp<u8>(game.playerCount2, 1, 4);
    nameLevel(game);
    // Marks the end of what outlasts a level; the next `begin` frees everything allocated after
    // it.
    g.levelBookmark = MemPack_PushBookmark();
    Gpu_DrawSync();
    setModesByName(game);
    game.stateFlags = u8((game.stateFlags & ~StateFlag::HudShown) | StateFlag::FreshLevel);
    game.levelFreshlyLoaded = LevelStart::First;
    g.modelLoadType = driverModelsFor(game);
    setUpViews(game);
    // Scenes get their pools now, before the level memory is split and the level's file arrives.
    // For other levels `bindLevel` does it after the file has been loaded.
    if (isScene(game)) Pools_SetupForLevel(game);
    return LoadStep::ModelSet;
}

i32 chooseModelSet(GameState& game) {
    // Returning its own number makes the step run again until the stream has faded.
    if (LevelSound_StreamFades()) return LoadStep::ModelSet;
    const u32 mode = game.gameMode;
    // Several modes can be set at once, so the order of the tests decides: a crystal challenge
    // within the adventure counts as Crystal, not as adventure. An arcade cup without any of these
    // modes leaves the last kind in place.
    u8 kind = ModelSetKind::Other;
    if (mode & GameMode::Crystal)
        kind = ModelSetKind::Crystal;
    else if (mode & GameMode::TimeTrial)
        kind = ModelSetKind::TimeTrial;
    else if (mode & GameMode::Arcade)
        kind = ModelSetKind::ArcadeOrAdventure;
    else if (mode & GameMode::Relic)
        kind = ModelSetKind::Relic;
    else if (mode & GameMode::Adventure)
        kind = ModelSetKind::ArcadeOrAdventure;
    else if (game.gameMode2 & GameMode2::ArcadeCup)
        return LoadStep::PlayerData;
    if (kind != game.modelSetKind) {
        game.modelSetKind = kind;
        // No number of players matches this value (255 + 1 is 256), so `choosePlayers` is sure to
        // reset the module.
        game.overlayPlayers = 255;
    }
    return LoadStep::PlayerData;
}

i32 choosePlayers(GameState& game) {
    // `overlayPlayers` holds the number of players less one.
    if (game.playerCount != game.overlayPlayers + 1) {
        game.overlayPlayers = u8(game.playerCount - 1);
        game.overlayIndex = Overlay::None;
    }
    return LoadStep::Module;
}

// The first match wins. A set `sceneWord` therefore brings up the scene module even in a hub
// level.
i32 moduleOf(const GameState& game) {
    if (isMenu(game)) return Overlay::Menu;
    if (game.sceneWord) return Overlay::Scene;
    if (game.gameMode & GameMode::Hub) return Overlay::Hub;
    const bool scene = (game.gameMode & GameMode::Cutscene) || (game.gameMode2 & GameMode2::CreditsScene) || game.levelId == Level::Garage;
    return scene ? Overlay::Scene : Overlay::Race;
}

i32 chooseModule(GameState& game) {
    Overlay_Select(moduleOf(game));
    return LoadStep::Files;
}

// Ends the wait that `queueDrivers` began. Until then Level_LoadStep doesn't run `bindDrivers`.
void onDriverPack(LoadRequest* request) {
    Globals().driverPack = request->destination.as<DriverPack>();
    Globals().loaderBusy = 0;
}

i32 queueDrivers(GameState&) {
    GameGlobals& g = Globals();
    LevelSound_QuietSong();
    // Cleared so that `checkDriverModels` can tell a model that didn't arrive from one left over
    // from the last level.
    std::fill(std::begin(g.driverModels), std::end(g.driverModels), nullptr);
    g.driverPack = nullptr;
    // Set before the request is queued; otherwise a pack that arrives at once would clear the flag
    // first, and the chain would then wait forever.
    g.loaderBusy = 1;
    Race_QueueDriverModels(g.bigfile, g.modelLoadType, callback<onDriverPack>);
    return LoadStep::ModelTable;
}

// Also runs at a change of hubs, where the pack is still loaded. Clearing first removes the
// level's entries, and registering puts those of the pack back. Without a pack the tables stay
// empty.
void bindPack(GameState& game) {
    Models_Clear(game);
    Models_ClearIndex(game);
    const DriverPack* const pack = Globals().driverPack;
    if (!pack) return;
    Models_IndexIcons(game, Ptr<const DriverPack>(pack).as<LevelHeader>(), pack->icons);
    Models_RegisterPack(game, pack);
}

i32 bindDrivers(GameState& game) {
    bindPack(game);
    LevelSound_StopSong();
    return LoadStep::LevelFiles;
}

[[noreturn]] void stopWithoutModel(const char* title, const char* what, i32 character) {
    char message[96];
    std::snprintf(message, sizeof message, "%s model for character %d failed to load.", what, character);
    Native_Fatal(title, message);
}

// Stops the program with a message if a character that this race requires has no model. A boss
// character below 0 means that there is none; the boss's model is expected in slot 1, and those of
// the sideload list in slots from 0 on.
void checkDriverModels() {
    const GameGlobals& g = Globals();
    const RaceEntryState& entry = Race_EntryState();
    if (entry.bossModelCharacter >= 0 && !g.driverModels[1]) stopWithoutModel("VEK Native - Boss Opponent", "Boss opponent", entry.bossModelCharacter);
    for (i32 i = 0; i < entry.sideloadCount; ++i)
        if (!g.driverModels[i]) stopWithoutModel("VEK Native - Hit Character", "Required driver", entry.sideloadList[i]);
    for (i32 i = 0; i < entry.chaosExtraCount; ++i)
        if (!entry.chaosModelSlots[i]) stopWithoutModel("VEK Native - Chaos Final", "Chaos rival", entry.chaosExtraList[i]);
}

void lendMemory(i32 index, char* start, i32 size) {
    MemPack_Select(index);
    MemPack_Init(start, size);
}

// Makes the two level memories that hubs, the intro and the credits have. While a hub runs, the next hub can be loaded into the other memory.
void splitLevelMemory(GameState& game) {
    // One block of 2 MiB from the memory that is selected now. It lies behind the level's
    // bookmark, so the next `begin` frees both halves together.
    char* const start = static_cast<char*>(AllocMem(2 * SplitMemory));
    lendMemory(1, start, SplitMemory);
    lendMemory(2, start + SplitMemory, SplitMemory);
    // In a hub, variant 1 goes into memory 2 and variant 2 into memory 1. The intro and the
    // credits use memory 1.
    game.levelMemoryIndex = game.gameMode & GameMode::Hub ? i16(3 - Hub_VariantForLevel()) : i16(1);
    // -1 stands for no level; the code for the hubs' roads then finds no neighbour to change to.
    std::fill(std::begin(game.levelMemoryLevels), std::end(game.levelMemoryLevels), -1);
    game.levelMemoryLevels[game.levelMemoryIndex - 1] = i16(game.levelId);
    // Drops requests and pointers that belonged to the memories of an earlier level.
    Globals().hubPacks = {};
    MemPack_Select(game.levelMemoryIndex);
}

Archive::RaceFiles filesFor(const GameState& game) {
    // Tested before the number of players, because these modes have their own set of files.
    if (game.gameMode & (GameMode::TimeTrial | GameMode::Relic)) return Archive::RaceFiles::TimeTrial;
    return game.playerCount > 2 ? Archive::RaceFiles::FourPlayers : game.playerCount == 2 ? Archive::RaceFiles::TwoPlayers : Archive::RaceFiles::OnePlayer;
}

i32 queueLevel(GameState& game) {
    // Both have to be finished: the models are checked next, and the level's file is queued after
    // them.
    if (!Race_DriverModelsArrived() || !LoadQueue_IsIdle()) return LoadStep::LevelFiles;
    LevelSound_EndLoad();
    checkDriverModels();
    // Has to precede the request below, so that the level's file goes into the memory selected by
    // the split.
    if (game.gameMode2 & GameMode2::SplitLevel) splitLevelMemory(game);
    LoadQueue_AddLevel(Globals().bigfile, game.levelId, filesFor(game), "initial level PTR");
    return LoadStep::Bind;
}

// Wraps a single icon as a group of one, for effects of which a level has only the icon. The group
// points into `lone`, which must therefore stay in place as long as the group is in use.
IconGroup* groupOf(MadeIconGroups::Lone& lone, IconEntry* icon) {
    if (!icon) return nullptr;
    lone.icon = icon;
    lone.group = {};
    std::memcpy(lone.group.name, icon->name, sizeof lone.group.name);
    lone.group.count = 1;
    lone.group.icons = &lone.icon;
    return &lone.group;
}

void bindEffects(GameState& game) {
    const struct {
        Ptr<IconGroup>& group;
        const char* name;
    } groups[] = {{game.iconCircle, "circle"},
                  {game.iconClod, "clod"},
                  {game.iconDustpuff, "dustpuff"},
                  {game.iconSmokering, "smokering"},
                  {game.iconSparkle, "sparkle"}};
    MadeIconGroups::Lone* lone = Icon_MadeGroups().lone;
    for (const auto& [group, name] : groups) {
        group = IconGroup_FindByName(name);
        // Each missing group uses up one record, even if no icon is found either and the group
        // stays null. Up to five records can be needed.
        if (!group) group = groupOf(*lone++, Icon_FindByName(name));
    }
    const struct {
        Ptr<IconEntry>& light;
        const char* name;
    } lights[] = {
        {game.lightRedOff, "lightredoff"}, {game.lightRedOn, "lightredon"}, {game.lightGreenOff, "lightgreenoff"}, {game.lightGreenOn, "lightgreenon"}};
    for (const auto& [light, name] : lights) light = Icon_FindByName(name);
}

void bindModels(GameState& game) {
    Models_IndexIcons(game, game.level, game.level->icons);
    Models_RegisterLevel(game, game.level);
    // Comes after the icons have been indexed, since it looks them up by name.
    bindEffects(game);
}

i32 returnToMenu() {
    Game().sceneWord = 0;  // in case the missing level was to show a podium
    Prize_FreeHub();
    // Only requests the main menu; the returned step ends this chain, and the menu is loaded by a
    // new one.
    ApLevel_RequestLoad(Level::MainMenu);
    return LoadStep::ChangeRequested;
}

i32 bindLevel(GameState& game) {
    // The main menu can do without a file, as a plain level is made for it. That is why it can
    // serve as the way out when another level is missing.
    if (!Globals().levelHeader && game.levelId == Level::MainMenu) Globals().levelHeader = PlainLevel_Make();
    game.level = Globals().levelHeader;
    if (!game.level) return returnToMenu();
    CustomLoad_OnLevelLoaded(game.levelId);
    bindModels(game);
    Figures_Bind(game);
    if (!isScene(game)) Pools_SetupForLevel(game);
    return LoadStep::SoundBank;
}

i32 loadSoundBank(GameState& game) {
    // Selects the level's own half again, so that what follows in a split scene is allocated
    // there.
    if (isScene(game) && (game.gameMode2 & GameMode2::SplitLevel)) MemPack_Select(game.levelMemoryIndex);
    LevelSound_SelectBank(Race_SeatEnd(game));
    return LoadStep::Ready;
}

i32 finish(GameState& game) {
    // Waits until the stream no longer plays from the drive.
    if (LevelSound_StreamPlaysFromDrive()) return LoadStep::Ready;
    // Taken over into the new flags, so that a screen transition under way isn't cut off.
    const u32 transition = game.renderFlags & RenderFlag::Transition;
    if (isMenu(game)) {
        game.renderFlags = transition | RenderFlag::Instances;
        Transition_CoverIfOpen();
    } else if (game.gameMode2 & GameMode2::CreditsScene) {
        game.renderFlags = transition | RenderFlag::Instances;
    } else {
        game.renderFlags = (RenderFlag::All & ~RenderFlag::Transition) | transition;
    }
    game.stateFlags |= StateFlag::TitleCard;
    game.levelFrameCount = game.levelTicks = 0;
    game.resumeCountdown = frames(90);
    return LoadStep::Finished;
}

// The position in this table is the step's number, so the order has to match the values of
// LoadStep.
constexpr struct {
    const char* what;
    i32 (*run)(GameState&);
} Steps[] = {{"begins", begin},
             {"model set", chooseModelSet},
             {"players", choosePlayers},
             {"module", chooseModule},
             {"driver models", queueDrivers},
             {"model table", bindDrivers},
             {"level files", queueLevel},
             {"objects and pools", bindLevel},
             {"sound bank", loadSoundBank},
             {"ready", finish}};
}  // namespace

// `levelId` must already name the new hub. The tables are cleared and given the drivers' entries
// before the hub's own models and icons are added.
void Level_BindHub(GameState& game, LevelHeader* hub) {
    game.level = Globals().levelHeader = hub;
    nameLevel(game);
    bindPack(game);  // removes the models and icons of the last hub; those of the drivers stay
    bindModels(game);
}

// Compares only the beginning, so a text longer than the file's name still matches. The first
// match counts: a name that begins another one has to stand after it in the table. An unknown text
// gives 0, the same as the first level.
i32 Level_IdByName(const char* text) {
    const auto* const found =
        std::find_if(LevelTable.begin(), LevelTable.end(), [&](const LevelInfo& level) { return std::string_view(text).starts_with(level.file); });
    return found == LevelTable.end() ? 0 : i32(found - LevelTable.begin());
}

i32 Level_LoadStep(GameState& game, i32 step) {
    // A busy loader leaves the step as it is, so the caller can simply call again. Values outside
    // the table, such as those for a finished chain, are returned unchanged as well.
    if (Globals().loaderBusy || step < 0 || step >= i32(std::size(Steps))) return step;
    const i32 next = Steps[step].run(game);
    // Logs only when the chain moves on, since a waiting step would otherwise print a line at each
    // call.
    if (next != step) NativeLog_Print("[VEK] Level %d (%s), load step %d: %s\n", game.levelId, game.levelName, step, Steps[step].what);
    return next;
}
