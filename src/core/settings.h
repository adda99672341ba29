// What the player has chosen. The table ties every setting to its place in config.ini and to its row on the options screen.
#pragma once
#include "core/types.h"
#include <span>
#include <string_view>

struct Settings {
    // Picture
    bool fullscreen = false, dithering = true, textureFiltering = false, increaseDrawDistance = false, fullSplitScreenDetail = false, fps60 = true;
    i32 preciseGeometry = 2, aspectRatio = 0, renderScale = 1, screenFilter = 0, colourFilter = 0, vsync = 0;

    // Comfort
    bool deviceAwareLabels = true, skipIntro = false, skipPodium = false, skipCutscenes = false, muteWhenUnfocused = false;

    // Extras
    i32 pipStats = 0, voices = 0, aiRacers = 0;
    bool characterStats = false, reservesMeter = true, keepReserveFire = false, blueFire = false, slideMeterColours = false, driftRing = false;
    bool superPadColour = false, nfBlueFire = false, nfUturn = false, nfPerfectBoost = false;

    // State
    i32 windowX = -1000000, windowY = -1000000, windowWidth = 0, windowHeight = 0;  // these stand for "never saved"
    bool windowMaximized = false, cameraFar = false, hudSpeedometer = false, setupDone = false;
    i32 speedClass = 0;
    char updateLastSeen[32] = "", updateDeclinedVersion[32] = "";

    // Sound; -1 leaves it to the game's own save
    i32 volumeFx = -1, volumeMusic = -1, volumeVoice = -1, stereo = -1;

    // Connection
    char serverUri[128] = "", slot[64] = "", password[64] = "";

    // Multiworld; -1 leaves it to the seed
    bool skipHints = false, mapFlash = true, trackerPartialColour = false, itemBoxColours = true, itemBoxNumbers = true, sanityNumbers = false;
    bool updateCheck = true, discordStatus = false;
    i32 raceTypeSelector = -1, bossMusic = 0, lookSal = 0, itemFeed = 1, aiDifficulty = 0, trapDuration = 15;  // the last in seconds
    i32 deathLink = -1, deathLinkSendFall = -1, deathLinkSendHit = -1, deathLinkSendLoss = -1;
    char discordApplicationId[32] = "";

    // Authoring
    bool navRecord = false, navUseRecorded = false, navRepeatLaps = false, navOnlyMine = false;
    char navDriverName[32] = "";
};
extern Settings g_settings;

enum class ConfigKind { Switch, Number, Text, Action, Choice };  // an action is a row of the options screen without a value

struct ConfigChoice {
    i32 code;
    const char* text;
    bool isOffered = true;  // else it is only shown, when an older file has it
};
inline constexpr std::size_t NearestChoice = ~std::size_t(0);
enum class Unlisted { Stays, BecomesOther, IsClamped };  // a code in the file that is none of the choices; clamped between the first and the greatest

enum class OptionPage { None, Video, Gameplay, Extras, KartEffects, Connection, Multiworld, Deaths, Authoring };  // menu/pages/options_pages.cpp
inline constexpr i32 LastPlace = 99;

// All that the program knows of a setting but its default, which stands in Settings.
struct ConfigEntry {
    const char *section, *key, *label;
    ConfigKind kind;
    void* value = nullptr;                       // bool, i32 or char[maximum], by kind
    i32 minimum = 0, maximum = 0, step = 0;      // of the options screen; of a text the size of its buffer
    std::span<const ConfigChoice> choices = {};  // of a choice
    std::size_t otherwise = 0;                   // the one that counts for a code that is not listed, or NearestChoice
    Unlisted unlisted = Unlisted::Stays;         // what reading makes of such a code
    bool wasSwitch = false;                      // older files may say "true"
    const char *on = "ON", *off = "OFF";         // of a switch
    const char *help1 = nullptr, *help2 = "";    // what it does, for the foot of the screen
    OptionPage page = OptionPage::None;          // of the options
    i32 place = LastPlace;                       // among the rows of that page; equal ones as the file has them

    bool& flag() const { return *static_cast<bool*>(value); }
    i32& number() const { return *static_cast<i32*>(value); }
    char* text() const { return static_cast<char*>(value); }
};
std::span<const ConfigEntry> Config_Table();  // in the order of the file
const ConfigEntry* Config_Find(std::string_view section, std::string_view key);
std::size_t Config_ChoiceOf(const ConfigEntry& entry, i32 code);
i32 Config_CodeRead(const ConfigEntry& entry, i32 code);                 // of a choice, as the file has it
void Config_SetText(const ConfigEntry& entry, std::string_view text);    // cut to its buffer
void Config_TypeText(const ConfigEntry& entry, std::string_view typed);  // the same by the player: another server doesn't get the room's password

bool ConfigIni_Present();  // until then some options are the game's own
void ConfigIni_Load();     // once, at the start
void ConfigIni_Save();     // after every change; sections and comments that are not ours stay
bool ConfigIni_IsSteamDeck();
i32 Settings_TrapDurationMs();

// Answered in app/settings_apply.cpp
void Settings_Apply();  // hands the rooms what they keep of the settings: after loading, and with every save
