// Shows the player's friends on Discord what the player does.
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/publisher_settings.h"
#include "core/settings.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/seed_display.h"
#include "game/engine/game_globals.h"
#include "game/world/race/track_names.h"
#include "platform/plat.h"
#include "presence/rich_presence.h"

#include <algorithm>

using namespace ids;

namespace {
// Takes 17 to 20 decimal digits and nothing else, so a setting with a space or a letter in it
// makes `applicationId` use the publisher's ID.
bool isApplicationId(std::string_view text) {
    return text.size() >= 17 && text.size() <= 20 && std::all_of(text.begin(), text.end(), [](char c) { return c >= '0' && c <= '9'; });
}

// The publisher's ID isn't checked. An empty result means that there is no ID at all, which
// `ApPresence_Tick` handles.
std::string applicationId() {
    if (isApplicationId(g_settings.discordApplicationId)) return g_settings.discordApplicationId;
    return std::string(Publisher::PresenceApplicationId);
}

// The colours end in a space, so cup 1 gives "Green Gem Cup" and a number outside the table just
// "Gem Cup".
std::string cupName(i32 cup) {
    static constexpr const char* Colours[] = {"Red ", "Green ", "Blue ", "Yellow ", "Purple "};
    return std::string(cup >= 0 && cup < i32(std::size(Colours)) ? Colours[cup] : "") + "Gem Cup";
}

// The first matching flag wins, so the order matters: a boss race with `Adventure` also set must
// not reach the "Trophy Race" line.
std::string kindOf(const GameState& game) {
    const u32 mode = game.gameMode;
    if (mode & GameMode::BossRace) return "Boss Race";
    if (mode & GameMode::Relic) return "Relic Race";
    if (mode & GameMode::Crystal) return "Crystal Challenge";
    if (mode & GameMode::Cup) return ApCup_CupName() ? ApCup_CupName() : cupName(game.cupId);
    if (mode & GameMode::Adventure) return game.gameMode2 & GameMode2::TokenRace ? "VEK Challenge" : "Trophy Race";
    if (mode & GameMode::TimeTrial) return "Time Trial";
    if (mode & GameMode::Battle) return "Battle";
    if (mode & GameMode::Arcade) return game.gameMode2 & GameMode2::ArcadeCup ? "Arcade Cup" : "Arcade";
    return "Versus";
}

std::string titleOf(i32 level) { return level >= 0 && level < LevelCount ? std::string(LevelTable[std::size_t(level)].title) : "Custom track"; }

std::string activityOf(const GameState& game) {
    const i32 level = game.levelId;
    // Relies on the hubs having consecutive numbers in `Level`.
    const bool isHub = level >= Level::PrismHollow && level <= Level::IronspireKeep;
    if (level == Level::Garage) return "Choosing a racer";
    if (level == Level::MainMenu || (game.gameMode & GameMode::MenuScene)) return "In the main menu";
    if (game.gameMode & GameMode::Cutscene) return "Watching a cutscene";
    if (isHub || (game.gameMode & GameMode::Hub)) return "Exploring " + (isHub ? titleOf(level) : "the adventure");
    // The vortex is asked about first, because its name doesn't come from the level table.
    const std::string track = CustomTrack_IsVortexServed() ? "Malgrim Vortex" : titleOf(CustomTrack_LevelIdOrCustom());
    return track + ", " + kindOf(game);
}

// Empty without a connected slot, and `describe` then leaves out the second line. The count is
// limited to the total: 103 of 100 is shown as "100/100".
std::string checks() {
    if (!ApSession_IsSlotConnected()) return {};
    const int all = ApSession_GetSlotLocationCount();
    return "Checks: " + std::to_string(std::min(ApSession_GetCheckedLocationCount(), all)) + '/' + std::to_string(all);
}

// Writes a line only when the status changes. `Lines` is indexed by the status, so it must keep
// the order of `RichPresenceStatus`.
void tellStatus() {
    static constexpr const char* Lines[] = {"[AP DISCORD] status off\n", "[AP DISCORD] Discord not found, retrying in the background\n",
                                            "[AP DISCORD] connected to Discord\n", "[AP DISCORD] Discord refused the application ID\n"};
    static RichPresenceStatus told = RichPresenceStatus::Off;
    const RichPresenceStatus status = RichPresence_GetStatus();
    if (status != told) ApLog_WriteLine(Lines[std::size_t(status)]);
    told = status;
}

void tellRefusal() {
    static std::string told;
    static u32 refusals;
    std::string message;
    const u32 now = RichPresence_GetLastError(message);
    // Without `!refusals`, a first refusal with no message would go unlogged, since it equals the
    // empty `told`. Later refusals are logged only if their text differs.
    if (now != refusals && (!refusals || message != told))
        ApLog_Print("[AP DISCORD] Discord refused a status update: %s\n", message.empty() ? "(no message)" : message.c_str());
    refusals = now;
    told = message;
}

void tellMissingId() {
    // The initialiser of a static runs once, so the line is logged once however often this is
    // called.
    static const bool told = (ApLog_WriteLine("[AP DISCORD] Discord Status is on, but this build has no Discord application ID; nothing is sent\n"), true);
    (void)told;
}

// The start time is carried over while the first line stays the same, so a new check count doesn't
// restart the clock that friends see.
void tellFriends(const GameState& game) {
    static RichPresenceActivity shown;
    RichPresenceActivity now = {activityOf(game), checks(), shown.start};
    if (now.details != shown.details) now.start = Plat_WallMs() / 1000;
    RichPresence_SetActivity(shown = now);
}
}  // namespace

void ApPresence_Tick() {
    constexpr int Every = 30;  // frames from one update to the next
    static int frames;
    // The first call gets through, since 0 % 30 is 0.
    if (frames++ % Every) return;
    const std::string id = applicationId();
    if (g_settings.discordStatus && id.empty()) tellMissingId();
    // Also called when the status is off, because this is how the client learns that it must
    // disconnect. It has to come before `tellFriends`, as an activity set before there is a client
    // is dropped.
    RichPresence_Configure(g_settings.discordStatus, id);
    tellStatus();
    if (!g_settings.discordStatus || id.empty()) return;
    tellRefusal();
    tellFriends(Game());
}
