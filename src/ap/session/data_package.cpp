#include "ap/session/data_package.h"
#include "core/files.h"
#include "core/json_bounded.h"
#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <nlohmann/json.hpp>

namespace {

constexpr std::size_t LargestPackage = 32'000'000;  // more than the socket lets through

void say(const std::string& text) { std::printf("APClient: %s\n", text.c_str()); }

std::string withoutForbidden(std::string name) {
    std::erase_if(name, [](char c) { return std::string_view("<>:\"/\\|?*").find(c) != std::string_view::npos; });
    return name;
}

}  // namespace

bool is_reserved_name(const std::string& name) {
    if (name.empty()) return false;
    if (name == "." || name == ".." || name.back() == '.' || name.back() == ' ') return true;
    if (std::any_of(name.begin(), name.end(), [](unsigned char c) { return c < 0x20 || c == 0x7F; })) return true;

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

DefaultDataPackageStore::DefaultDataPackageStore() : m_folder(Path_Join(default_cache_dir("", "Archipelago"), "datapackage")) {}

std::string DefaultDataPackageStore::get_path(const std::string& game, const std::string& checksum) const {
    const std::string name = withoutForbidden(game);
    if (name.empty() || withoutForbidden(checksum) != checksum) return {};
    if (is_reserved_name(name) || is_reserved_name(checksum)) return {};
    return checksum.empty() ? Path_Join(m_folder, name + ".json") : Path_Join(Path_Join(m_folder, name), checksum + ".json");
}

bool DefaultDataPackageStore::load(const std::string& game, const std::string& checksum, nlohmann::json& out) {
    const std::string path = get_path(game, checksum);
    if (path.empty()) {
        say("Could not determine datapackage cache location");
        return false;
    }
    if (m_writing.valid()) m_writing.wait();
    FileError error = FileError::None;
    const auto bytes = File_ReadWhole(path, LargestPackage, &error);
    if (!bytes && error != FileError::TooLarge) return false;  // most often it was never there
    auto package = bytes ? Json_ParseBounded({reinterpret_cast<const char*>(bytes->data()), bytes->size()}, LargestPackage) : std::nullopt;
    if (!package) {
        say("Failed to load " + path + ":");
        say(bytes ? "not a valid JSON file" : "too large");
        return false;
    }
    out = std::move(*package);
    std::error_code ignored;
    std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now(), ignored);  // counts as recently used
    return true;
}

bool DefaultDataPackageStore::save(const std::string& game, const nlohmann::json& package) {
    if (!package.is_object()) return false;
    const std::string path = get_path(game, package.value("checksum", ""));
    std::string text = package.dump();
    if (path.empty() || text.size() > bytesLeft) return false;
    bytesLeft -= text.size();
    if (!Dir_CreateParents(path)) {
        say("Could not create " + std::filesystem::path(path).parent_path().string() + ": " + std::generic_category().message(errno));
        return false;
    }
    m_writing = std::async(std::launch::async, [before = std::move(m_writing), path, text = std::move(text)] {
        if (before.valid()) before.wait();
        if (File_WriteTextWhole(path, text) != FileError::None) say("Could not write " + path);
    });
    return true;
}
