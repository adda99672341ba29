/*
 * Finds the user's folders, preferring environment variables over defaults below the home folder.
 * `User_Home` is the shared fallback for data, configuration and cache. An empty result means that
 * no folder is known, and it is passed on as empty so that no path at the root arises from it.
 */
#include "platform/user_folders.h"
#include "platform/plat.h"

#include <SDL3/SDL_filesystem.h>
#include <cstdlib>
#include <filesystem>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

static std::string absoluteFrom(const char* variable) {  // folder in an environment variable; empty if the variable is missing or has a relative path
    const char* folder = std::getenv(variable);
    return folder && folder[0] == '/' ? folder : "";
}

std::string User_Home() {
    const std::string home = absoluteFrom("HOME");
    if (!home.empty()) return home;
    // The account's entry serves when HOME is missing or relative.
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? user->pw_dir : "";
}

static std::string userFolder(const char* variable, const char* belowHome) {
    const std::string folder = absoluteFrom(variable);
    if (!folder.empty()) return folder;
    const std::string home = User_Home();
    return home.empty() ? home : home + belowHome;
}

std::string User_DataFolder() { return userFolder("XDG_DATA_HOME", "/.local/share"); }
std::string User_ConfigFolder() { return userFolder("XDG_CONFIG_HOME", "/.config"); }
std::string Plat_CacheFolder() { return userFolder("XDG_CACHE_HOME", "/.cache"); }

std::string User_OwnDataFolder() {
    const std::string data = User_DataFolder();
    if (data.empty()) return data;
    std::error_code ignored;
    std::filesystem::create_directories(data, ignored);
    // Created separately from its parents to give it mode 0700; a folder that exists keeps its
    // mode. The path is returned even if creation fails.
    mkdir((data + "/vek").c_str(), 0700);
    return data + "/vek";
}

std::vector<std::string> Plat_UserFolders() {
    std::vector<std::string> folders;
    for (const SDL_Folder kind : {SDL_FOLDER_DOWNLOADS, SDL_FOLDER_DESKTOP, SDL_FOLDER_DOCUMENTS})
        if (const char* folder = SDL_GetUserFolder(kind)) folders.emplace_back(folder);
    // Added without a check that it exists.
    if (const std::string home = User_Home(); !home.empty()) folders.push_back(home + "/Games");
    return folders;
}
