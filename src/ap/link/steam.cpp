/*
 * Remembers the game's Steam id in a file of the game folder and builds the link from it. An id
 * read from the file counts only if the user's secret store has an entry for it, which
 * SteamRoute_Write creates.
 */
#include "ap/link/steam.h"

#include "core/files.h"
#include "platform/user_folders.h"
#include <algorithm>
#include <charconv>

static constexpr const char* RouteFile = "steam-route.txt";
static constexpr std::size_t LongestRoute = 31, LongestId = 20;

u64 Steam_ParseGameId(std::string_view text) {
    u64 id = 0;
    if (text.empty() || text.size() > LongestId) return 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), id);
    // The whole text must be a number: "12a" gives 0, as does a 20-digit number too large for 64
    // bits.
    return error == std::errc() && end == text.data() + text.size() ? id : 0;
}

bool Steam_IsInstalled() {
    static constexpr const char* Places[] = {".steam", ".var/app/com.valvesoftware.Steam", "snap/steam"};
    const auto isThere = [home = User_Home()](const char* place) { return Plat_Stat(Path_Join(home, place)).kind != PlatKind::Missing; };
    return std::any_of(std::begin(Places), std::end(Places), isThere);
}

// Name of the user's secret that must exist for the id in the file. Otherwise a file from somebody else could start any program of the player's Steam library.
static std::string secretOf(u64 gameId) { return "steam-route-" + std::to_string(gameId); }

u64 SteamRoute_Read(const std::string& folder) {
    const auto data = File_ReadWhole(Path_Join(folder, RouteFile), LongestRoute);
    // The line break proves that the number is complete: "12345" cut to "123" would still look
    // like an id.
    if (!data || data->size() < 2 || data->back() != '\n') return 0;
    const u64 gameId = Steam_ParseGameId({reinterpret_cast<const char*>(data->data()), data->size() - 1});
    std::string known;
    return gameId && Plat_SecretGet(secretOf(gameId), known) ? gameId : 0;
}

bool SteamRoute_Write(const std::string& folder, u64 gameId) {
    const std::string path = Path_Join(folder, RouteFile);
    // The secret comes first, so a failure there leaves the file as it was.
    return gameId && !path.empty() && Plat_SecretSet(secretOf(gameId), "own") && File_WriteTextWhole(path, std::to_string(gameId) + '\n') == FileError::None;
}

std::string SteamRoute_FormatUrl(u64 gameId) { return gameId ? "steam://rungameid/" + std::to_string(gameId) : std::string(); }
