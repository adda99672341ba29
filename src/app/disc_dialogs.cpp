/*
 * Looks for a disc image in likely folders and shows the file picker and the yes/no question. The
 * picker and the question return an empty path or false when they are hidden or can't be shown,
 * just as if the player had declined, so callers need no separate error handling.
 */
#include "app/disc_dialogs.h"

#include "core/dev_switches.h"
#include "core/file_dialog.h"
#include "core/log.h"
#include "platform/plat.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include <SDL3/SDL.h>

static constexpr int SearchDepth = 3, DialogTimeoutMs = 120'000, PumpEveryMs = 10;

static std::vector<std::string> searchFolders() {
    const std::string& game = Assets_GetGameDir();
    std::vector<std::string> folders = {game};
    const std::size_t separator = game.rfind('/');
    // Adds the parent folder: "/games/vek" gives "/games". A separator at position 0 is left out,
    // because the parent would become an empty string.
    if (separator != game.npos && separator) folders.push_back(game.substr(0, separator));
    const std::vector<std::string> user = Plat_UserFolders();
    folders.insert(folders.end(), user.begin(), user.end());
    return folders;
}

std::string DiscSearch_Run() {
    // One search object serves all folders, and the first hit ends the loop, so the order of
    // searchFolders decides which image is offered.
    DiscFolderSearch search{Disc_IsValidImage, 0, {}};
    for (const std::string& folder : searchFolders())
        if (Disc_SearchFolder(search, folder, SearchDepth)) break;
    if (!search.found.empty()) NativeLog_Print("[VEK Native] disc search found %s\n", search.found.c_str());
    return search.found;
}

static std::string waitForPick() {
    const auto picked = FileDialog_Open("PlayStation disc images", "bin");
    // Waits at most 120000 / 10 = 12000 rounds, about two minutes. Events are pumped because a
    // desktop dialog may need them to make progress. SDL_HasEvent leaves the quit event in the
    // queue, so the program can still react to it afterwards.
    for (int waited = 0; waited < DialogTimeoutMs && !picked->isDone() && !SDL_HasEvent(SDL_EVENT_QUIT); waited += PumpEveryMs) {
        SDL_PumpEvents();
        SDL_Delay(PumpEveryMs);
    }
    if (picked->hasFailed()) NativeLog_PrintError("[VEK Native] cannot show the disc picker: the desktop has no file dialog\n");
    return picked->path();
}

std::string DiscPicker_Run() {
    if (Dev_Hidden()) return {};
    // The video subsystem is shut down afterwards only if it was started here; otherwise it
    // belongs to code that still needs it.
    const bool isOurs = !SDL_WasInit(SDL_INIT_VIDEO);
    if (isOurs && !SDL_InitSubSystem(SDL_INIT_VIDEO)) {
        NativeLog_PrintError("[VEK Native] cannot show the disc picker: %s\n", SDL_GetError());
        return {};
    }
    std::string path = waitForPick();
    if (isOurs) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return path;
}

bool DiscQuestion_Ask(const std::string& text) {
    static constexpr int Yes = 1, No = 0;
    static constexpr SDL_MessageBoxButtonData Buttons[] = {{SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT, Yes, "Yes"},
                                                           {SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, No, "No"}};
    if (Dev_Hidden()) return false;
    const SDL_MessageBoxData box = {
        SDL_MESSAGEBOX_INFORMATION, nullptr, "Velocity Edge Karts", text.c_str(), static_cast<int>(std::size(Buttons)), Buttons, nullptr};
    // Enter stands for Yes and Escape for No; any result other than Yes counts as a refusal.
    int answer = No;
    if (SDL_ShowMessageBox(&box, &answer)) return answer == Yes;
    NativeLog_PrintError("[VEK Native] cannot ask the disc question: %s\n", SDL_GetError());
    return false;
}
