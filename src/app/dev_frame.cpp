// Runs at the end of each frame: saves a requested screenshot, and carries out some of the developers' switches.
#include "app/screenshot.h"
#include "core/dev_switches.h"
#include "core/dev_tools.h"
#include "core/job.h"
#include "core/log.h"
#include "core/text_input.h"
#include "game/world/dev/random_player.h"
#include "psx/gpu/frame_end.h"
#include "renderer/bmp.h"
#include "renderer/present.h"
#include "renderer/vram.h"
#include "states/quick_save.h"
#include <SDL3/SDL_events.h>
#include <cstdlib>
#include <string>
#include <utility>

// Queues a press and then a release, so a single call makes a full key stroke once the program
// reads its SDL events. The key code is looked up from the scancode without modifiers, so handlers
// that read either field see the same key.
static void pressHostKey(int scancode) {
    for (const bool down : {true, false}) {
        SDL_Event event = {};
        event.type = down ? SDL_EVENT_KEY_DOWN : SDL_EVENT_KEY_UP;
        event.key.scancode = static_cast<SDL_Scancode>(scancode);
        event.key.key = SDL_GetKeyFromScancode(event.key.scancode, SDL_KMOD_NONE, false);
        event.key.down = down;
        SDL_PushEvent(&event);
    }
}

// When a text field has opened, types the next text of VEK_DEV_TYPE=first|second, or one of the random player, and presses Enter.
static void typeNextText() {
    // `typed` must be static: the SDL event carries only a pointer to the text, and the event is
    // handled after this function has returned.
    static std::string texts = std::getenv("VEK_DEV_TYPE") ? std::getenv("VEK_DEV_TYPE") : "", typed;
    static bool hasTyped;
    // Allows one text per opened field. The flag is cleared only in a frame in which no field is
    // active.
    if (!TextInput_IsActive()) hasTyped = false;
    if (!TextInput_IsActive() || hasTyped || (texts.empty() && !RandomPlayer_IsOn())) return;
    hasTyped = true;
    if (RandomPlayer_IsOn()) texts = RandomPlayer_Text();
    const std::size_t end = texts.find('|');
    typed = texts.substr(0, end);
    // With "first|second", `end` is 5: "first" is typed and "second" stays for the next field. For
    // the last text `end` is npos, and erasing npos characters empties the string; npos + 1 would
    // wrap to 0, erase nothing and repeat the text for ever.
    texts.erase(0, end == texts.npos ? end : end + 1);
    SDL_Event event = {};
    event.type = SDL_EVENT_TEXT_INPUT;
    event.text.text = typed.c_str();
    SDL_PushEvent(&event);
    pressHostKey(SDL_SCANCODE_RETURN);
}

static void writePicture(const std::string& folder, int frame, const CapturedPicture& picture) {
    char name[32];
    std::snprintf(name, sizeof name, "/f%06d.bmp", frame);
    // A picture without pixels is skipped silently; only a failed write goes on to the message,
    // which is printed once per run and not for each frame.
    if (picture.pixels.empty() || Bmp_WriteRgb((folder + name).c_str(), picture.pixels.data(), picture.width, picture.height)) return;
    static bool s_told;
    if (!std::exchange(s_told, true)) NativeLog_PrintError("[VEK Dev] no pictures: %s is no folder that can be written to\n", folder.c_str());
}

static void serveShots(const DevSwitches& dev, int frame) {
    // With shotFrom 100 and shotEvery 30, frames 100, 130, 160 and so on are saved. Without a
    // shotDir there are no pictures, but the VRAM dump below still works and goes to the current
    // folder.
    const bool shot = dev.shotDir && frame >= dev.shotFrom && (frame - dev.shotFrom) % dev.shotEvery == 0;
    if (shot) writePicture(dev.shotDir, frame, dev.shotPresented ? Capture_ReadViewport() : Capture_ReadScene());
    if (frame == dev.vramDumpFrame) Vram_DumpRaw(dev.shotDir ? dev.shotDir : ".", frame);
}

static void serveCapture(int frame) {
    const std::string folder = Capture_Folder();
    writePicture(folder, frame, Capture_ReadScene());
    Vram_DumpRaw(folder.c_str(), frame);
    DevRace_WriteWhereFile((folder + "/where.txt").c_str());
    DevDump_WriteKartCsv((folder + "/kart.csv").c_str());
    NativeLog_Print("[VEK Dev] captured frame %d in %s\n", frame, folder.c_str());
}

// Waits for background work first, so that a run doesn't depend on how long the work takes.
static void playAtRandom() {
    constexpr std::chrono::seconds LongestWork{60};
    if (!RandomPlayer_IsOn()) return;
    Jobs_Settle(LongestWork);
    // A step that returns 0 presses no key in this frame.
    if (const int key = RandomPlayer_Step()) pressHostKey(key);
}

// The frame number is fetched once and shared by all steps, so that file names and switches agree
// on it.
int DevFrame_Hook() {
    Screenshot_Serve();
    DevSwitches& dev = Dev_Switches();
    const int frame = Dev_NextFrame();
    if (dev.hostKey && frame == dev.hostKeyFrame) pressHostKey(dev.hostKey);
    typeNextText();
    playAtRandom();
    if (frame == dev.loadStateFrame) QuickState_RequestLoad();
    if (frame == dev.saveStateFrame) QuickState_RequestSave();
    if (frame == dev.captureAtFrame) Capture_RequestQuickSave();
    DevDump_NextFrame();
    DevRace_Hook();
    serveShots(dev, frame);
    if (frame == dev.captureFrame) serveCapture(frame);
    // Comes last, so that the final frame's pictures are still written. With exitFrame 300 the
    // program ends in frame 299; values below 1 turn the switch off.
    if (dev.exitFrame >= 1 && frame + 1 >= dev.exitFrame) Dev_EndProgram();
    return frame;
}
