/*
 * Keeps the data packages of games as JSON files, so that their names needn't be requested from
 * the server each time. Every room has its own folder, which `enterRoom` chooses; it must be
 * called before `load` and `save`, since `get_path` builds on it. An empty path means that the
 * names can't serve as file names, and both refuse it. Disk use is bounded twice: `enterRoom`
 * deletes the folders of old rooms, and `save` draws on `bytesLeft`.
 */
#include "ap/session/data_package.h"
#include "core/files.h"
#include "core/json_bounded.h"
#include "core/log.h"
#include "core/utf8.h"
#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <nlohmann/json.hpp>

namespace {

constexpr std::size_t LargestPackage = 32'000'000;  // bytes; the same limit as for the messages that bring packages
constexpr std::size_t MostRooms = 20, RoomDigits = 32;
constexpr std::size_t Block = 4096;  // bytes that a small file or folder usually takes on the disk

std::string withoutForbidden(std::string name) {
    std::erase_if(name, [](char c) { return std::string_view("<>:\"/\\|?*").find(c) != std::string_view::npos; });
    return name;
}

// Estimates disk use by adding one block to each entry, since many tiny files take more than their
// bytes. A folder with one file of 5000 bytes counts as 4096 + 5000 = 9096.
u64 sizeOf(const std::string& folder) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    u64 bytes = 0;
    for (const PlatEntry& each : entries) {
        const std::string path = Path_Join(folder, each.name);
        bytes += Block + (each.kind == PlatKind::Folder ? sizeOf(path) : Plat_Stat(path).size);
    }
    return bytes;
}

// Only folders whose names are 32 lower-case hexadecimal digits, as `enterRoom` makes them, are
// considered; other entries stay.
void forgetOldRooms(const std::string& folder, u64 mostBytes) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    std::vector<std::pair<i64, std::string>> rooms;  // time when the room was last used, and name of its folder
    for (const PlatEntry& each : entries)
        if (each.kind == PlatKind::Folder && Text_IsLowerHex(each.name, RoomDigits))
            rooms.emplace_back(Plat_Stat(Path_Join(folder, each.name)).modifiedNs, each.name);
    std::ranges::sort(rooms, std::greater());
    u64 bytes = 0;
    for (std::size_t i = 0; i < rooms.size(); ++i) {
        const std::string room = Path_Join(folder, rooms[i].second);
        if (i < MostRooms) bytes += sizeOf(room);
        // The sum never falls, so once it exceeds the limit all older rooms go too: with a limit
        // of 100 and rooms of 60, 50 and 10, newest first, the sums are 60, 110 and 120, and only
        // the first stays.
        if (i >= MostRooms || bytes > mostBytes) Dir_DeleteTree(room);
    }
}

// Writes without waiting for the disk, since there may be a thousand packages. If a power cut damages the file, the names are requested from the server.
bool writeQuickly(const std::string& path, std::string_view text) {
    std::FILE* const file = Plat_Open(path, "wb");
    const bool isWritten = file && std::fwrite(text.data(), 1, text.size(), file) == text.size();
    // Closing is checked as well, because buffered bytes may reach the file only then. The file is
    // closed even after a failed write, and before it is removed.
    const bool isClosed = file && std::fclose(file) == 0;
    if (file && !(isWritten && isClosed)) Plat_Remove(path);
    return isWritten && isClosed;
}

void removeOthers(const std::string& package) {
    std::vector<PlatEntry> entries;
    const std::string folder = std::filesystem::path(package).parent_path().string();
    Plat_ListDir(folder, entries);
    for (const PlatEntry& each : entries)
        if (const std::string path = Path_Join(folder, each.name); path != package) Plat_Remove(path);
}

}  // namespace

void ApClient_Say(const std::string& text) {
    constexpr std::size_t Longest = 1000;
    ApLog_Print("APClient: %s\n", std::string(Utf8_Cut(text, Longest)).c_str());
}

bool is_reserved_name(const std::string& name) {
    if (name.empty()) return false;
    if (name == "." || name == ".." || name.back() == '.' || name.back() == ' ') return true;
    if (std::any_of(name.begin(), name.end(), [](unsigned char c) { return c < 0x20 || c == 0x7F; })) return true;

    // Windows takes a device name for the device even with an extension or blanks behind it: "nul
    // .json" becomes "nul " here, then "nul" and "NUL".
    std::string stem = name.substr(0, name.find('.'));
    stem.erase(stem.find_last_not_of(' ') + 1);
    for (char& c : stem)
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
    constexpr std::array devices{"CON", "PRN", "AUX", "NUL", "CONIN$", "CONOUT$", "CONERR$"};
    if (std::find(devices.begin(), devices.end(), stem) != devices.end()) return true;
    return stem.size() == 4 && (stem.starts_with("COM") || stem.starts_with("LPT")) && stem[3] >= '1' && stem[3] <= '9';
}

std::string DefaultDataPackageStore::default_cache_dir(const std::string& fallbackFolder, const std::string& application) {
    const std::string users = Plat_CacheFolder();
    if (!users.empty()) return Path_Join(users, application);
    return fallbackFolder.empty() ? "cache" : Path_Join("cache", fallbackFolder);
}

DefaultDataPackageStore::DefaultDataPackageStore() : DefaultDataPackageStore(Path_Join(default_cache_dir("", "Archipelago"), "datapackage-of-rooms")) {}

void DefaultDataPackageStore::enterRoom(const std::string& room) {
    m_room = Path_Join(m_folder, Sha256_Hex(Bytes_Of(room)).substr(0, RoomDigits));
    // Renews the time by which `forgetOldRooms` sorts, so it has to come first; otherwise a room
    // that is entered again could be deleted as an old one.
    Plat_Touch(m_room);
    forgetOldRooms(m_folder, mostOfRooms);
}

std::string DefaultDataPackageStore::get_path(const std::string& game, const std::string& checksum) const {
    const std::string name = withoutForbidden(game);
    // Forbidden characters are removed from the game's name, but a checksum that has any is
    // refused, since a changed one would stand for another package.
    if (name.empty() || withoutForbidden(checksum) != checksum) return {};
    if (is_reserved_name(name) || is_reserved_name(checksum)) return {};
    return checksum.empty() ? Path_Join(m_room, name + ".json") : Path_Join(Path_Join(m_room, name), checksum + ".json");
}

bool DefaultDataPackageStore::load(const std::string& game, const std::string& checksum, nlohmann::json& out) {
    const std::string path = get_path(game, checksum);
    if (path.empty()) {
        ApClient_Say("Could not determine datapackage cache location");
        return false;
    }
    FileError error = FileError::None;
    const auto bytes = File_ReadWhole(path, LargestPackage, &error);
    if (!bytes && error != FileError::TooLarge) return false;  // no message, because usually the file just doesn't exist
    auto package = bytes ? Json_ParseBounded({reinterpret_cast<const char*>(bytes->data()), bytes->size()}, LargestPackage) : std::nullopt;
    if (!package) {
        ApClient_Say("Failed to load " + path + ":");
        ApClient_Say(bytes ? "not a valid JSON file" : "too large");
        return false;
    }
    out = std::move(*package);
    return true;
}

bool DefaultDataPackageStore::save(const std::string& game, const nlohmann::json& package) {
    if (!package.is_object()) return false;
    const std::string checksum = package.value("checksum", ""), path = get_path(game, checksum);
    const std::string text = package.dump();
    const std::size_t size = text.size() + 2 * Block;  // the file may leave its last block partly unused, and its folder may take one block more
    if (path.empty() || size > bytesLeft) return false;
    // Taken before writing and not given back on failure, so failed writes use up the budget too.
    bytesLeft -= size;
    if (!Dir_CreateParents(path)) {
        ApClient_Say("Could not create " + std::filesystem::path(path).parent_path().string() + ": " + std::generic_category().message(errno));
        return false;
    }
    if (!writeQuickly(path, text)) {
        ApClient_Say("Could not write " + path);
        return false;
    }
    // Only a package with a checksum has a folder of its own. Without one the file lies in the
    // room's folder, and `removeOthers` would delete the other games' files there.
    if (!checksum.empty()) removeOthers(path);
    return true;
}
