/*
 * Makes an installed package the active track and starts a race on it through the level
 * CustomTrackHost. CustomSelector_Start activates the package first, because the fill, the title
 * and the laps are then read from the active track. The fill comes from built-in data if the
 * package's hashes match; otherwise a relic race gets time crates placed along the track.
 */
#include "menu/screens/custom_selector.h"

#include "ap/content/track_places.h"
#include "ap/runtime/track_objects.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "core/table.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/game_globals.h"
#include "menu/menu_sound.h"
#include "menu/screens/main_menu.h"
#include "psx/disc/assets.h"
#include "tracks/runtime/active_track.h"
#include "tracks/runtime/package_modes.h"

using namespace ids;

// The log line indexes this table with modeKind, so the order must follow ModeKind.
static constexpr auto Kinds = Table_Of<const char*>({"", "arcade", "time trial", "relic race"});

// Time crates for a relic race: spread along the track, worth one, two and three seconds in turn.
static TrackFill timeCratesFor(const VerifiedPackage& package) {
    constexpr int Crates = 12;
    TrackFill fill;
    auto level = LevelCopy_Make(package.file("lev"));
    if (!level) return fill;
    Level_ArrangeHeader(level->data(), g_levelPlaces);
    // A level that the gate refuses gives an empty fill, as does one that can't be copied; the
    // start of the race goes on regardless.
    if (LevelGate_Pass(level->data()).refusal) return fill;
    for (const LevelPlace& place : LevelPlaces_AlongTrack(level->data(), Crates)) {
        // The count before the push decides the value: 0, 1, 2, 3 crates give 1, 2, 3, 1 seconds.
        // Twelve crates are worth 24 seconds together.
        const u8 seconds = u8(1 + fill.timeCrates.size() % 3);
        fill.timeCrates.push_back({{place.position.x, place.position.y, place.position.z, 0, place.angle, 0}, seconds});
    }
    return fill;
}

// Any result other than `Read` counts as no match: a relic race then gets generated crates, the
// other modes an empty fill.
static TrackFill fillFor(const VerifiedPackage& package, i32 modeKind) {
    const bool isRelicRace = modeKind == ModeKind::RelicRace;
    BuiltInFill known;
    const FillUse use = isRelicRace ? FillUse::RelicRace : FillUse::Crates;
    const i32 laps = VerifiedPackage_ReadLaps(package);
    if (ReadBuiltInTrackFill(Assets_GetDir(), package.report.levSha256, package.report.vrmSha256, laps, use, known) == FillResult::Read) return known.fill;
    return isRelicRace ? timeCratesFor(package) : TrackFill();
}

bool CustomSelector_Start(PackageHolder package, i32 modeKind, std::string& refusal) {
    GameState& game = Game();
    ActiveTrack_Clear();  // `ActiveTrack_Set` fails while another track is active
    if (!ActiveTrack_Set(std::move(package), CustomTrackHost, modeKind, &refusal)) return false;
    TrackFill_SetOffline(fillFor(*ActiveTrack_Package(), modeKind), ActiveTrack_Package()->manifest.title);
    // Only a relic race changes the mode bits here; for the other kinds, gameMode stays as the
    // caller left it.
    if (modeKind == ModeKind::RelicRace) game.gameMode = (game.gameMode & ~(GameMode::Arcade | GameMode::TimeTrial)) | GameMode::Relic;
    const bool isOneLap = modeKind == ModeKind::Arcade && (game.gameMode2 & GameMode2::CheatOneLapRace);
    game.lapCount = isOneLap ? 1 : i8(ActiveTrack_Laps());
    Globals().mainMenuScreen = MenuPage::TrackSelect;  // the main menu opens with this page, unless the player chooses another when leaving the race
    MainMenu_StartRace(CustomTrackHost);
    ActiveTrack_SetLaps(game.lapCount);  // a cheat or a developer's switch can change game.lapCount
    ApLog_Print("[CustomSelector] custom track %d (bytes via group %d) mode=%s players=%d difficulty=%d laps=%d\n", ReportedLevelCustom, CustomTrackHost,
                Kinds[modeKind], game.playerCount2, game.difficulty, game.lapCount);
    Menu_Play(Sound::MenuChoose);
    return true;
}
