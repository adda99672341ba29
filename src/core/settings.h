// The player's settings, and the table that says where each is in config.ini and in the options.
#pragma once
#include "core/types.h"
#include <span>
#include <string_view>

struct Settings {
    // Picture; the numbers are codes of the choices in settings.cpp.
    bool fullscreen = false, dithering = true, textureFiltering = false, increaseDrawDistance = false, fullSplitScreenDetail = false, fps60 = true;
    i32 preciseGeometry = 2, aspectRatio = 0, renderScale = 1, screenFilter = 0, colourFilter = 0, vsync = 0;

    // deviceAwareLabels: texts name buttons as on the player's device.
    bool deviceAwareLabels = true, skipIntro = false, skipPodium = false, skipCutscenes = false, muteWhenUnfocused = false;

    i32 pipStats = 0, voices = 0, aiRacers = 0;
    bool characterStats = false, reservesMeter = true, keepReserveFire = false, blueFire = false, slideMeterColours = false, driftRing = false;
    bool superPadColour = false, nfBlueFire = false, nfUturn = false, nfPerfectBoost = false;

    i32 windowX = -1000000, windowY = -1000000, windowWidth = 0, windowHeight = 0;  // the defaults mean that no place and size were saved yet
    bool windowMaximized = false, cameraFar = false, hudSpeedometer = false, setupDone = false;
    i32 speedClass = 0;
    char updateLastSeen[32] = "", updateDeclinedVersion[32] = "";

    // Sound; -1: the options in the console's saved games count.
    i32 volumeFx = -1, volumeMusic = -1, volumeVoice = -1, stereo = -1;

    // Connection; a password that the player types is kept with the user's secrets, never in config.ini
    char serverUri[128] = "", slot[64] = "", password[64] = "";

    // Multiworld; -1: the seed decides.
    bool skipHints = false, mapFlash = true, trackerPartialColour = false, itemBoxColours = true, itemBoxNumbers = true, sanityNumbers = false;
    bool updateCheck = true, discordStatus = false;
    i32 raceTypeSelector = -1, bossMusic = 0, lookSal = 0, itemFeed = 1, aiDifficulty = 0, trapDuration = 15;  // trapDuration: seconds; 0: the whole race
    i32 deathLink = -1, deathLinkSendFall = -1, deathLinkSendHit = -1, deathLinkSendLoss = -1;
    char discordApplicationId[32] = "";

    // Recorded laps, which computer karts can drive.
    bool navRecord = false, navUseRecorded = false, navRepeatLaps = false, navOnlyMine = false;
    char navDriverName[32] = "";
};
extern Settings g_settings;

enum class ConfigKind { Switch, Number, Text, Action, Choice };  // Action: a row without a value in config.ini

struct ConfigChoice {
    i32 code;
    const char* text;
    bool isOffered = true;  // false: the player can't choose this code, but a file may have it
};
inline constexpr std::size_t NearestChoice = ~std::size_t(0);
// What becomes of an unknown code. BecomesOther: the choice `ConfigEntry::otherwise`. IsClamped: a number between the first choice's code and the highest code.
enum class Unlisted { Stays, BecomesOther, IsClamped };

enum class OptionPage { None, Video, Gameplay, Extras, KartEffects, Connection, Multiworld, Deaths, Authoring };
inline constexpr i32 LastPlace = 99;

// Everything about a setting except its default, which is in Settings.
struct ConfigEntry {
    const char *section, *key, *label;
    ConfigKind kind;
    void* value = nullptr;  // bool, i32 or char[maximum], by `kind`
    i32 maximum = 0;        // Number: highest value that is accepted from a replay's settings; Text: size of the buffer
    std::span<const ConfigChoice> choices = {};
    std::size_t otherwise = 0;  // index of the choice that counts for an unknown code, or `NearestChoice`
    Unlisted unlisted = Unlisted::Stays;
    bool wasSwitch = false;                    // true: older files have "true" or "false", which count as 1 and 0
    const char *on = "ON", *off = "OFF";       // what the options show for a switch
    const char *help1 = nullptr, *help2 = "";  // what the setting does, for the foot of the screen
    OptionPage page = OptionPage::None;        // None: no options page takes this setting from the table
    i32 place = LastPlace;                     // position on the page; rows with equal positions keep the order of the table

    bool& flag() const { return *static_cast<bool*>(value); }
    i32& number() const { return *static_cast<i32*>(value); }
    char* text() const { return static_cast<char*>(value); }
};
std::span<const ConfigEntry> Config_Table();  // in the order in which a new config.ini lists the settings
const ConfigEntry* Config_Find(std::string_view section, std::string_view key);
std::size_t Config_ChoiceOf(const ConfigEntry& entry, i32 code);
i32 Config_CodeRead(const ConfigEntry& entry, i32 code);                 // what the setting becomes if config.ini has `code`; see Unlisted
void Config_SetText(const ConfigEntry& entry, std::string_view text);    // cuts a text that is longer than the setting's buffer
void Config_TypeText(const ConfigEntry& entry, std::string_view typed);  // stores what the player has typed; a new server deletes the room's password

bool ConfigIni_Present();  // false: config.ini is missing or can't be used, so settings of the older file ap-config.txt count
void ConfigIni_Load();
void ConfigIni_Save();  // call after each change; keeps unknown sections and comments
bool ConfigIni_IsSteamDeck();
i32 Settings_TrapDurationMs();

// Answered in app/settings_apply.cpp
void Settings_Apply();  // passes the settings on to code that keeps a copy; `ConfigIni_Load` and `ConfigIni_Save` call this function
