/*
 * Reads the VEK_DEV_* environment variables into one shared DevSwitches object and answers
 * questions about them. The first call of Dev_Switches fills the object, and the short getters go
 * through it, so they need no setup call. Dev_NextFrame advances the counter by which
 * Dev_FrameIsSeen decides whether a frame's picture matters. The setup, update, mods and options
 * switches bypass the object and read the environment themselves.
 */
#include "core/dev_switches.h"
#include "core/dev_race.h"

#include <SDL3/SDL_keyboard.h>
#include <cstdlib>
#include <string>
#include <utility>

static DevSwitches s_switches;

static const char* valueOf(const char* name) {  // null when unset or empty
    const char* text = std::getenv(name);
    return text && *text ? text : nullptr;
}

// Text that doesn't start with a number counts as 0, not as `unset`, because atoi returns 0 for
// it.
static int numberOf(const char* name, int unset) {
    const char* text = valueOf(name);
    return text ? std::atoi(text) : unset;
}

// Copies the text, since the environment's own text may change. There is only one copy, so this function serves only one switch.
static const char* keptCopy(const char* text) {
    static std::string copy;
    copy = text ? text : "";
    return text ? copy.c_str() : nullptr;
}

void Dev_ReadSwitches() {
    static constexpr struct {
        const char* name;
        int DevSwitches::*field;
        int unset;
    } numbers[] = {
        {"VEK_DEV_DEMO", &DevSwitches::demoLevel, -1},
        {"VEK_DEV_FAST", &DevSwitches::fast, 0},
        {"VEK_DEV_HIDDEN", &DevSwitches::hidden, 0},
        {"VEK_DEV_NO_PICTURES", &DevSwitches::noPictures, 0},
        {"VEK_DEV_NO_ITEMS", &DevSwitches::noItems, 0},
        {"VEK_DEV_NO_LEVEL_DEPTH", &DevSwitches::noLevelDepth, 0},
        {"VEK_DEV_RETAIL_CULL", &DevSwitches::retailCull, 0},
        {"VEK_DEV_BOT_SPEED", &DevSwitches::botSpeed, 100},
        {"VEK_DEV_SHOT_EVERY", &DevSwitches::shotEvery, 60},
        {"VEK_DEV_SHOT_FROM", &DevSwitches::shotFrom, 0},
        {"VEK_DEV_SHOT_PRESENTED", &DevSwitches::shotPresented, 0},
        {"VEK_DEV_EXIT_FRAME", &DevSwitches::exitFrame, 0},
        {"VEK_DEV_DUMP_FRAME", &DevSwitches::dumpFrame, -1},
        {"VEK_DEV_DUMP_EVERY", &DevSwitches::dumpEvery, 0},
        {"VEK_DEV_HOST_KEY_FRAME", &DevSwitches::hostKeyFrame, 300},
        {"VEK_DEV_SLOW_DISC", &DevSwitches::slowDisc, 0},
        {"VEK_DEV_VRAM_DUMP", &DevSwitches::vramDumpFrame, -1},
        {"VEK_DEV_LOAD_STATE", &DevSwitches::loadStateFrame, -1},
        {"VEK_DEV_SAVE_STATE", &DevSwitches::saveStateFrame, -1},
        {"VEK_DEV_CAPTURE", &DevSwitches::captureAtFrame, -1},
    };
    DevSwitches& s = s_switches;
    s.loaded = 1;
    for (const auto& number : numbers) s.*number.field = numberOf(number.name, number.unset);
    // Dev_FrameIsSeen takes remainders by shotEvery, so it must not be 0.
    if (s.shotEvery <= 0) s.shotEvery = 1;
    s.shotDir = keptCopy(valueOf("VEK_DEV_SHOT_DIR"));
    // Without a shot folder this switch is turned off, so shotDir must be set first.
    s.shotPresented = s.shotPresented && s.shotDir;
    const char* key = valueOf("VEK_DEV_HOST_KEY");
    s.hostKey = key ? SDL_GetScancodeFromName(key) : SDL_SCANCODE_UNKNOWN;
    s.captureFrame = -1;
}

DevSwitches& Dev_Switches() {
    if (!s_switches.loaded) Dev_ReadSwitches();
    return s_switches;
}

// Returns the old number. The counter is then one higher, and Dev_FrameIsSeen compares with that.
int Dev_NextFrame() { return Dev_Switches().frameCounter++; }

int Dev_FrameIsSeen() {
    constexpr int before = 4;  // frames drawn before a wanted one, since effects use earlier pictures
    const DevSwitches& s = Dev_Switches();
    if (s.noPictures) return 0;
    if (!s.fast || !s.hidden || DevEnv_RaceSettings().autopilot == Autopilot::Off) return 1;
    // With the counter at 56, the wanted frames 56 to 60 match. The unset value -1 doesn't.
    const auto comes = [&s](int wanted) { return wanted >= s.frameCounter && wanted <= s.frameCounter + before; };
    for (const int wanted : {s.vramDumpFrame, s.captureFrame, s.captureAtFrame, s.dumpFrame})
        if (comes(wanted)) return 1;
    if (!s.shotDir) return 0;
    // The first shot frame at or after the counter. With shotFrom 0 and shotEvery 60, counter 57
    // gives 57 + (60 - 57) = 60. The outer remainder keeps counter 60 at 60 instead of moving it
    // to 120.
    const int next = s.frameCounter <= s.shotFrom ? s.shotFrom : s.frameCounter + (s.shotEvery - (s.frameCounter - s.shotFrom) % s.shotEvery) % s.shotEvery;
    return comes(next);
}

int Dev_FastMode() { return Dev_Switches().fast; }
int Dev_Hidden() { return Dev_Switches().hidden; }
int Dev_NoPictures() { return Dev_Switches().noPictures; }
int Dev_BotSpeed() { return Dev_Switches().botSpeed; }
int Dev_NoItems() { return Dev_Switches().noItems; }
int Dev_NoLevelDepth() { return Dev_Switches().noLevelDepth; }
int Dev_RetailCull() { return Dev_Switches().retailCull; }
int Dev_DemoLevel() { return Dev_Switches().demoLevel; }

int Dev_SetupRequested() { return numberOf("VEK_DEV_SETUP", 0) == 1; }
const char* Dev_UpdateOverride() { return valueOf("VEK_DEV_UPDATE"); }

// Gives the value only once: with VEK_DEV_MODS=2 the first call returns 2 and later calls return
// 0.
int Dev_ModsSwitch() {
    static int value = numberOf("VEK_DEV_MODS", 0);
    return std::exchange(value, 0);
}

// Also gives its value once, then null.
const char* Dev_OptionsSwitch() {
    static const char* value = valueOf("VEK_DEV_OPTIONS");
    return std::exchange(value, nullptr);
}
