/*
 * Describes the player's settings in one table, which ties a section and key to a variable in
 * `g_settings` and to its label, help, menu page and rules for stray values. A caller finds a row
 * with Config_Find or walks Config_Table, and reaches the variable through the row's pointer.
 * Choices are stored as codes, not as positions: Config_CodeRead treats a code that was read by
 * the row's rule, and Config_ChoiceOf finds the position that belongs to a code. Typed text goes
 * through Config_TypeText, which may also clear the password, while Config_SetText only copies and
 * cuts.
 */
#include "core/settings.h"

#include "core/picture_options.h"
#include "core/room_password.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>

Settings g_settings;

namespace {

// Config_Find compares these texts with the section it is given, so after a change here it returns
// null to callers that still use the old text.
constexpr const char *Video = "Video & QoL", *Extras = "Extras", *State = "State", *Audio = "Audio", *Connection = "Connection", *Multiworld = "Archipelago",
                     *Discord = "Discord", *Authoring = "Authoring";
Settings& s = g_settings;

// Has no fields of its own and must stay so: `Table` holds plain ConfigEntry objects, so anything
// added here would be cut off when a row is copied into it.
struct Row : ConfigEntry {  // a setting of `Table`, written as a chain of calls; each call returns a copy with more properties
    // The page is independent of the section: skip_podium has the section Video but the page
    // Gameplay. Rows without this call, such as window_x, keep the page that ConfigEntry starts
    // with.
    constexpr Row in(OptionPage itsPage, i32 itsPlace = LastPlace) const {
        Row row = *this;
        row.page = itsPage;
        row.place = itsPlace;
        return row;
    }
    constexpr Row does(const char* line1, const char* line2 = "") const {
        Row row = *this;
        row.help1 = line1;
        row.help2 = line2;
        return row;
    }
    constexpr Row called(const char* whenOn, const char* whenOff) const {
        Row row = *this;
        row.on = whenOn;
        row.off = whenOff;
        return row;
    }
    // Takes a position in the choices, not a code: item_feed passes 2, which is OFF with the code
    // 0, and trap_duration passes 1, which is 15 SEC. NearestChoice makes Config_ChoiceOf search
    // for the closest code instead.
    constexpr Row otherwiseAs(std::size_t choice) const {
        Row row = *this;
        row.otherwise = choice;
        return row;
    }
    // Decides what Config_CodeRead does with a code that no choice has: keep it, take the choice
    // at `otherwise`, or clamp it.
    constexpr Row whenUnlisted(Unlisted rule) const {
        Row row = *this;
        row.unlisted = rule;
        return row;
    }
    constexpr Row onceSwitch() const {
        Row row = *this;
        row.wasSwitch = true;
        return row;
    }
};
Row toggle(const char* section, const char* key, const char* label, bool& value) { return {{section, key, label, ConfigKind::Switch, &value}}; }
Row number(const char* section, const char* key, const char* label, i32& value, i32 maximum = 0) {
    return {{section, key, label, ConfigKind::Number, &value, maximum}};
}
// The maximum is the last position, not the largest code: Difficulties has six choices, so it is 5
// although the codes go up to 640. The span only refers to the choices, so they must be arrays
// that live as long as `Table`.
Row choice(const char* section, const char* key, const char* label, i32& value, std::span<const ConfigChoice> choices) {
    return {{section, key, label, ConfigKind::Choice, &value, i32(choices.size()) - 1, choices}};
}
// The compiler deduces the size from the array, so a row can't disagree with its buffer. This
// maximum includes the byte for the ending zero, on which Config_SetText relies.
template <std::size_t size> Row text(const char* section, const char* key, const char* label, char (&value)[size]) {
    return {{section, key, label, ConfigKind::Text, value, size}};
}
// An action has no variable, so code that walks `Table` must look at the kind before it uses the
// value.
Row action(const char* section, const char* key, const char* label) { return {{section, key, label, ConfigKind::Action}}; }

// Codes and texts of the choices, in the order in which the player goes through them.
constexpr ConfigChoice Rosters[] = {{0, "ORIGINAL"}, {1, "UNLOCKED"}, {2, "INCLUDE CUSTOM"}};
constexpr ConfigChoice PipDiscs[] = {{0, "NTSC-U"}, {1, "PAL"}};
constexpr ConfigChoice VoiceLanguages[] = {{0, "US ENGLISH"}, {1, "UK ENGLISH"}, {2, "FRENCH"}, {3, "GERMAN"},
                                           {4, "SPANISH"},    {5, "ITALIAN"},    {6, "DUTCH"},  {7, "JAPANESE"}};
// Built from PictureShapes by the compiler, so a new shape appears here by itself. The code is the
// position, such as 3 for 21:9; a shape inserted in the middle would change what the later codes
// mean.
constexpr auto AspectRatios = [] {
    std::array<ConfigChoice, std::size(PictureShapes)> choices = {};
    for (std::size_t i = 0; i < choices.size(); ++i) choices[i] = {i32(i), PictureShapes[i].name};
    return choices;
}();
// NATIVE comes last for the player although its code 0 is the lowest. Clamping starts at the code
// of the first choice, so ORIGINAL must stay in front: 9 becomes 4 and -1 becomes 1, while 0 is
// listed and stays.
constexpr ConfigChoice RenderScales[] = {{1, "ORIGINAL"}, {2, "2X"}, {3, "3X"}, {4, "4X"}, {0, "NATIVE"}};
constexpr ConfigChoice ScreenFilters[] = {{0, "SMOOTH"}, {1, "SHARP"}, {2, "SHARP BILINEAR"}, {3, "FXAA"}, {4, "SCANLINES"}, {5, "CRT"}, {6, "LCD"}};
constexpr ConfigChoice ColourFilters[] = {{0, "OFF"}, {1, "GREYSCALE"}, {2, "SEPIA"}, {3, "NEGATIVE"}, {4, "VIGNETTE"}, {5, "PROTANOPIA"}, {6, "DEUTERANOPIA"}};
// Compares only how many there are. Codes and order must be matched to the enums by hand when a
// filter is added or moved.
static_assert(std::size(ScreenFilters) == std::size_t(ScreenFilter::Count) && std::size(ColourFilters) == std::size_t(ColourFilter::Count));
constexpr ConfigChoice VsyncModes[] = {{0, "OFF"}, {1, "ON"}, {2, "ADAPTIVE"}};
// The order for the player differs from the codes, so a position must not be stored in place of a
// code: position 1 is TEXTURES, but code 1 is GEOMETRY.
constexpr ConfigChoice GeometryModes[] = {{0, "OFF"}, {3, "TEXTURES"}, {1, "GEOMETRY"}, {2, "FULL"}};
constexpr ConfigChoice FeedModes[] = {{1, "ALL"}, {2, "IMPORTANT"}, {0, "OFF"}};
// Codes 1 and 2 share a text. Because 2 is listed, Config_CodeRead keeps a stored 2 instead of
// replacing it.
constexpr ConfigChoice DeathLinks[] = {{-1, "SEED"}, {0, "OFF"}, {1, "MASK RESET"}, {2, "MASK RESET", false}, {3, "RACE LOSS"}, {4, "WEAPON HIT"}};
// -1 leaves the decision to the room and must stay distinct from 0, which is the player's own OFF.
constexpr ConfigChoice SeedSwitch[] = {{-1, "SEED"}, {0, "OFF"}, {1, "ON"}};
constexpr ConfigChoice RaceTypes[] = {{-1, "SEED"}, {1, "ALWAYS"}, {0, "ONLY IF USEFUL"}};
// Codes are seconds, which Settings_TrapDurationMs multiplies by 1000. FULL RACE has no length in
// seconds and comes out as 0, which its callers must not take for a trap that ends at once.
constexpr ConfigChoice TrapDurations[] = {{10, "10 SEC"}, {15, "15 SEC"}, {20, "20 SEC"}, {25, "25 SEC"},  {30, "30 SEC"},
                                          {45, "45 SEC"}, {60, "60 SEC"}, {90, "90 SEC"}, {0, "FULL RACE"}};
constexpr ConfigChoice BossMusics[] = {{0, "BOSS THEME"}, {1, "TRACK"}};
constexpr ConfigChoice SalLooks[] = {{0, "ORIGINAL"}};
constexpr ConfigChoice Difficulties[] = {{0, "ORIGINAL"}, {80, "EASY"}, {160, "MEDIUM"}, {240, "HARD"}, {320, "SUPER HARD"}, {640, "ULTRA HARD"}};

// Config_Find returns the first match, so a pair of section and key may occur only once. A key can
// differ from the variable: disable_split_screen_lod sets fullSplitScreenDetail, where true means
// full detail. The functions that make the rows aren't constexpr, so the rows may be filled only
// at program start, and initialisers of globals in other files must not rely on them.
const ConfigEntry Table[] = {
    toggle(Video, "device_aware_labels", "Button Prompts", s.deviceAwareLabels)
        .in(OptionPage::Gameplay, 8)
        .called("MATCH PAD", "PLAYSTATION")
        .does("Name buttons as on your pad,", "or as on the PlayStation."),
    toggle(Video, "skip_intro", "Skip Intros", s.skipIntro).in(OptionPage::Gameplay, 1).does("Start on the title screen", "without the intro videos."),
    toggle(Video, "increase_draw_distance", "Increase Draw Distance", s.increaseDrawDistance)
        .in(OptionPage::Video, 10)
        .does("Shows scenery and racers", "from farther away."),
    toggle(Video, "disable_split_screen_lod", "Split-Screen Detail", s.fullSplitScreenDetail)
        .in(OptionPage::Video, 11)
        .does("Full detail for every player", "in split screen."),
    toggle(Video, "dithering", "Dithering", s.dithering).in(OptionPage::Video, 8).does("The fine dots of the original", "in place of colour steps."),
    toggle(Video, "fullscreen", "Fullscreen", s.fullscreen).in(OptionPage::Video, 1).does("Fill the whole screen.", "OFF plays in a window."),
    choice(Video, "pgeo", "PGEO (Anti-Wobble)", s.preciseGeometry, GeometryModes)
        .in(OptionPage::Video, 9)
        .does("Steady shapes and textures", "in place of the PS1 wobble."),
    choice(Video, "aspect_ratio", "Aspect Ratio", s.aspectRatio, AspectRatios)
        .in(OptionPage::Video, 2)
        .does("4:3 is the original picture.", "16:9 fills a widescreen monitor."),
    choice(Video, "render_scale", "Render Scale", s.renderScale, RenderScales)
        .whenUnlisted(Unlisted::IsClamped)
        .in(OptionPage::Video, 3)
        .does("ORIGINAL is the PS1 resolution.", "2X and up draw sharper 3D."),
    choice(Video, "screen_filter", "Screen Filter", s.screenFilter, ScreenFilters)
        .whenUnlisted(Unlisted::BecomesOther)
        .in(OptionPage::Video, 6)
        .does("How the finished picture", "is drawn on your screen."),
    toggle(Video, "texture_filtering", "Texture Filtering", s.textureFiltering)
        .in(OptionPage::Video, 7)
        .does("Smooths textures seen up close.", "OFF keeps their sharp pixels."),
    choice(Video, "vsync", "VSync", s.vsync, VsyncModes).in(OptionPage::Video, 4).does("Stops tearing. ADAPTIVE turns", "it off when the game slows."),
    toggle(Video, "mute_when_unfocused", "Mute in Background", s.muteWhenUnfocused)
        .in(OptionPage::Gameplay, 7)
        .does("No sound while another", "window is in front."),
    toggle(Video, "fps60", "60 FPS (Next Load)", s.fps60).in(OptionPage::Video, 5).does("Smoother motion, from the", "next race or hub."),
    choice(Extras, "pip_stats", "Pip (Next Race)", s.pipStats, PipDiscs)
        .in(OptionPage::Extras, 2)
        .does("Pip Flipper drives as on the", "NTSC-U or on the PAL disc."),
    choice(Extras, "voices", "Voices", s.voices, VoiceLanguages)
        .in(OptionPage::Extras, 3)
        .does("The language of racers and masks.", "Others need a PAL or JP disc."),
    action(Extras, "fakedax_jp", "Japanese Fake Dax").in(OptionPage::Extras, 4).does("Fake Dax as he looks", "on the Japanese disc."),
    choice(Extras, "ai_racers", "Opponent Roster", s.aiRacers, Rosters)
        .whenUnlisted(Unlisted::IsClamped)
        .in(OptionPage::Extras, 5)
        .does("Who races against you", "in Arcade and Cup races."),
    toggle(Extras, "character_stats", "Character Select Stats", s.characterStats)
        .in(OptionPage::Extras, 1)
        .does("Speed, acceleration and turning", "when you choose a racer."),
    toggle(Extras, "reserves_meter", "Reserves Meter", s.reservesMeter).in(OptionPage::KartEffects, 1).does("Shows how much boost is left."),
    toggle(Extras, "reserve_fire", "Keep Reserve Fire", s.keepReserveFire).in(OptionPage::KartEffects, 2).does("Flames stay blue", "as long as boost is left."),
    toggle(Extras, "blue_fire", "Blue Fire At USF", s.blueFire).in(OptionPage::KartEffects, 3).does("Flames turn blue", "at the highest speed."),
    toggle(Extras, "slide_meter_colours", "Slide Meter Gradient", s.slideMeterColours)
        .in(OptionPage::KartEffects, 4)
        .does("Shows Good and Perfect boost zones."),
    toggle(Extras, "drift_ring", "Circular Drift Ring", s.driftRing).in(OptionPage::KartEffects, 5).does("Circular drift ring near the kart."),
    toggle(Extras, "super_pad_colour", "Cyan Super Pads (Next Load)", s.superPadColour)
        .in(OptionPage::KartEffects, 6)
        .does("Super turbo pads glow cyan.", "From the next race or hub."),
    toggle(Extras, "nf_blue_fire", "NF Blue Fire Reserves", s.nfBlueFire)
        .in(OptionPage::KartEffects, 7)
        .does("Keep USF/Blue Fire on boosts.", "Auto-disabled in Time Trial."),
    toggle(Extras, "nf_uturn", "NF U-Turn Reserves", s.nfUturn)
        .in(OptionPage::KartEffects, 8)
        .does("Keep reserves during U-turns.", "Auto-disabled in Time Trial."),
    toggle(Extras, "nf_perfect_boost", "NF Perfect Boost Weight", s.nfPerfectBoost)
        .in(OptionPage::KartEffects, 9)
        .does("Reward late/perfect drift boosts.", "Auto-disabled in Time Trial."),
    choice(Extras, "colour_filter", "Colour Filter", s.colourFilter, ColourFilters)
        .whenUnlisted(Unlisted::BecomesOther)
        .in(OptionPage::Extras, 6)
        .does("Colours for looks,", "or for colour-blind players."),
    toggle(Video, "skip_podium", "Skip Podium Ceremonies", s.skipPodium).in(OptionPage::Gameplay, 4).does("Go on at once", "after a won cup or trophy."),
    toggle(Video, "skip_cutscenes", "Skip Cutscenes", s.skipCutscenes).in(OptionPage::Gameplay, 5).does("Leave out the story scenes."),
    number(State, "window_x", "Window X", s.windowX),
    number(State, "window_y", "Window Y", s.windowY),
    number(State, "window_w", "Window Width", s.windowWidth),
    number(State, "window_h", "Window Height", s.windowHeight),
    toggle(State, "window_maximized", "Window Maximized", s.windowMaximized),
    toggle(State, "camera_far", "Camera Distance", s.cameraFar)
        .in(OptionPage::Extras, 7)
        .called("FAR", "NEAR")
        .does("Starting camera in single player.", "L2 changes it during a race."),
    toggle(State, "hud_speedometer", "Race HUD", s.hudSpeedometer)
        .in(OptionPage::Extras, 8)
        .called("SPEEDOMETER", "MAP")
        .does("Start races with this HUD.", "^ changes it in a race."),
    number(State, "speed_class", "Speed Class", s.speedClass, 1),
    number(Audio, "vol_fx", "FX Volume", s.volumeFx, 255),
    number(Audio, "vol_music", "Music Volume", s.volumeMusic, 255),
    number(Audio, "vol_voice", "Voice Volume", s.volumeVoice, 255),
    number(Audio, "stereo", "Stereo", s.stereo, 1),
    text(Connection, "uri", "Server", s.serverUri).in(OptionPage::Connection, 1).does("Address and port of the room,", "as its page shows them."),
    text(Connection, "slot", "Slot", s.slot).in(OptionPage::Connection, 2).does("Your player name in the room."),
    text(Connection, "password", "Password", s.password).in(OptionPage::Connection, 3).does("Only if the room has one."),
    toggle(Multiworld, "skip_hints", "Skip Zeno Zeno Hints", s.skipHints).in(OptionPage::Gameplay, 2).does("Zeno Zeno keeps his hints", "to himself."),
    choice(Multiworld, "race_type_selector", "Race Type Menu", s.raceTypeSelector, RaceTypes)
        .in(OptionPage::Gameplay, 3)
        .does("Choose the kind of race at a pad.", "SEED follows the room."),
    choice(Multiworld, "boss_music", "Boss Music", s.bossMusic, BossMusics).does("What plays in boss races:", "the boss theme or the track's."),
    choice(Multiworld, "look_sal", "Sal Look", s.lookSal, SalLooks).does("How Scaly Sal looks."),
    toggle(Multiworld, "map_flash", "Hub Map Flashing", s.mapFlash).in(OptionPage::Multiworld, 1).does("Open pads and doors flash", "on the map of the hub."),
    toggle(Multiworld, "tracker_partial_colour", "Tracker: Mark Partial Pads", s.trackerPartialColour)
        .in(OptionPage::Multiworld, 6)
        .does("Pads with some checks left get", "a colour of their own."),
    toggle(Multiworld, "item_box_colours", "Item Box Colours", s.itemBoxColours)
        .in(OptionPage::Multiworld, 3)
        .does("Purple progression, blue useful,", "cyan filler, salmon trap."),
    toggle(Multiworld, "item_box_numbers", "Item Box Numbers", s.itemBoxNumbers)
        .in(OptionPage::Multiworld, 4)
        .does("Numbers over item boxes that", "you have not opened yet."),
    toggle(Multiworld, "sanity_numbers", "Crate / Fruit Numbers", s.sanityNumbers)
        .in(OptionPage::Multiworld, 5)
        .does("Numbers over crates and fruit", "that still hold a check."),
    choice(Multiworld, "item_feed", "Item Feed", s.itemFeed, FeedModes)
        .onceSwitch()
        .otherwiseAs(2)
        .whenUnlisted(Unlisted::BecomesOther)
        .in(OptionPage::Multiworld, 2)
        .does("Messages about items that", "players find and send."),
    choice(Multiworld, "ai_difficulty", "AI Difficulty", s.aiDifficulty, Difficulties)
        .in(OptionPage::Gameplay, 6)
        .otherwiseAs(NearestChoice)
        .does("How hard the other racers drive.", "ORIGINAL is the game's own pace."),
    choice(Multiworld, "death_link", "DeathLink", s.deathLink, DeathLinks)
        .in(OptionPage::Deaths, 1)
        .whenUnlisted(Unlisted::BecomesOther)
        .does("What happens when another player", "dies. SEED follows the room."),
    choice(Multiworld, "dl_send_fall", "Send When I Fall", s.deathLinkSendFall, SeedSwitch)
        .in(OptionPage::Deaths, 2)
        .does("Falling off the track counts", "as a death for the others."),
    choice(Multiworld, "dl_send_hit", "Send When Hit", s.deathLinkSendHit, SeedSwitch)
        .in(OptionPage::Deaths, 3)
        .does("A weapon hit counts", "as a death for the others."),
    choice(Multiworld, "dl_send_loss", "Send When I Lose", s.deathLinkSendLoss, SeedSwitch)
        .in(OptionPage::Deaths, 4)
        .does("A lost race counts", "as a death for the others."),
    choice(Multiworld, "trap_duration", "Trap Duration", s.trapDuration, TrapDurations)
        .whenUnlisted(Unlisted::BecomesOther)
        .in(OptionPage::Deaths, 5)
        .otherwiseAs(1)
        .does("How long lasting traps run.", "Each player picks their own."),
    toggle(Multiworld, "update_check", "New Version Notice", s.updateCheck)
        .in(OptionPage::Gameplay, 9)
        .does("Tells you on the title screen", "when a new version is out."),
    toggle(Multiworld, "discord_status", "Discord Status", s.discordStatus)
        .in(OptionPage::Multiworld, 7)
        .does("Show the track and checks", "on your Discord profile."),
    text(Discord, "application_id", "Discord Application ID", s.discordApplicationId),
    text(State, "update_last_seen", "Update Last Seen", s.updateLastSeen),
    text(State, "update_declined_version", "Update Declined Version", s.updateDeclinedVersion),
    toggle(State, "setup_done", "Setup Done", s.setupDone),
    toggle(Authoring, "nav_record", "Save AI Lap Recordings", s.navRecord).in(OptionPage::Authoring, 1).does("Keep your laps as ways", "for the other racers."),
    toggle(Authoring, "nav_use_recorded", "Use Recorded AI Laps", s.navUseRecorded)
        .in(OptionPage::Authoring, 2)
        .does("The other racers drive", "recorded laps."),
    toggle(Authoring, "nav_repeat_laps", "Several Laps Per Driver", s.navRepeatLaps)
        .in(OptionPage::Authoring, 3)
        .does("A driver may have", "several laps on a track."),
    toggle(Authoring, "nav_only_mine", "Only My Recordings", s.navOnlyMine)
        .in(OptionPage::Authoring, 4)
        .does("Only laps that were", "recorded on this machine."),
    text(Authoring, "nav_driver_name", "Driver Name", s.navDriverName).in(OptionPage::Authoring, 5).does("The name on your recorded laps."),
};
}  // namespace

std::span<const ConfigEntry> Config_Table() { return Table; }

// Goes through the rows in order and compares both texts exactly, including upper and lower case.
// An unknown pair gives null. A found pointer stays valid while the program runs, as the rows
// never move.
const ConfigEntry* Config_Find(std::string_view section, std::string_view key) {
    const auto found = std::find_if(std::begin(Table), std::end(Table), [&](const ConfigEntry& entry) { return section == entry.section && key == entry.key; });
    return found == std::end(Table) ? nullptr : found;
}

// Only for Text rows, whose maximum is the size of the buffer. `text` must not lie in that same
// buffer, because string_view::copy allows no overlap.
void Config_SetText(const ConfigEntry& entry, std::string_view text) {
    // Leaves a byte for the ending zero: with a buffer of 8, a text of 10 characters is cut to 7,
    // and the zero goes to index 7.
    const std::size_t length = std::min(text.size(), static_cast<std::size_t>(entry.maximum - 1));
    text.copy(entry.text(), length);
    entry.text()[length] = 0;
}

// Takes over what the player typed into a field. A different server empties the password, so that
// it doesn't stay with a server for which it wasn't typed.
void Config_TypeText(const ConfigEntry& entry, std::string_view typed) {
    // Compares addresses, not contents: is this the row of the server field?
    const bool isServer = entry.value == g_settings.serverUri;
    // Blanks may belong to a password, so it alone stays as typed.
    if (entry.value != g_settings.password) typed = Str_Trim(typed);
    // Must run before Config_SetText, which overwrites the old server that is needed for the
    // comparison. If `a:1` was stored, typing `a:1` with blanks around it keeps the password, and
    // typing `a:2` empties it.
    if (isServer && !RoomPassword_StaysAt(typed, g_settings.serverUri)) g_settings.password[0] = 0;
    Config_SetText(entry, typed);
}

static auto find(const ConfigEntry& entry, i32 code) { return std::ranges::find(entry.choices, code, &ConfigChoice::code); }

// With Unlisted::Stays even an unlisted code passes unchanged, so a caller that needs a listed
// choice must still ask Config_ChoiceOf.
i32 Config_CodeRead(const ConfigEntry& entry, i32 code) {
    if (entry.unlisted == Unlisted::Stays || find(entry, code) != entry.choices.end()) return code;
    // `otherwise` serves as a position here, so a row with BecomesOther must not have
    // NearestChoice. An item_feed of 7 takes choices[2] and becomes 0.
    if (entry.unlisted == Unlisted::BecomesOther) return entry.choices[entry.otherwise].code;
    // The largest code is searched for, since the choices needn't be sorted by code. The lower
    // bound is simply the first one. For ai_racers, 5 becomes 2 and -3 becomes 0.
    return std::clamp(code, entry.choices.front().code, std::ranges::max(entry.choices, {}, &ConfigChoice::code).code);
}

// Takes the detour over the choice so that an unlisted value still gives a listed length: 17 isn't
// found, `otherwise` is 1, and the result is 15 * 1000 = 15000.
i32 Settings_TrapDurationMs() {
    // The result is used without a check for null, so the row must keep this section and key.
    const ConfigEntry& entry = *Config_Find(Multiworld, "trap_duration");
    return entry.choices[Config_ChoiceOf(entry, s.trapDuration)].code * 1000;
}

// Returns a position in the choices, not a code: for render_scale, code 0 gives 4, the place of
// NATIVE.
std::size_t Config_ChoiceOf(const ConfigEntry& entry, i32 code) {
    const auto& choices = entry.choices;
    if (entry.otherwise == NearestChoice) {
        // Widened to i64 first, because the difference of two i32 values may not fit into an i32,
        // such as 640 minus the smallest i32.
        const auto away = [code](const ConfigChoice& choice) { return std::abs(i64(choice.code) - code); };
        // Of equal distances the first one wins: 200 is 40 away from both 160 and 240, which gives
        // position 2, MEDIUM.
        return std::size_t(std::min_element(choices.begin(), choices.end(), [&](auto& a, auto& b) { return away(a) < away(b); }) - choices.begin());
    }
    const auto found = find(entry, code);
    // For an unlisted code the fallback is returned as it is, so `otherwise` must be a valid
    // position in this row's choices.
    return found == choices.end() ? entry.otherwise : std::size_t(found - choices.begin());
}
