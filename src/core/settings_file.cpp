// Reads and writes config.ini.
#include "core/file_writer.h"
#include "core/files.h"
#include "core/log.h"
#include "core/notice.h"
#include "core/picture_options.h"
#include "core/room_password.h"
#include "core/settings.h"
#include "core/text.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <vector>

static constexpr const char* FileName = "config.ini";
static constexpr std::size_t LongestFile = 16 << 20, LongestSection = 63;

static bool s_present;
static FileError s_loadError;  // error from reading config.ini at the start; unless None, nothing is saved
bool ConfigIni_Present() { return s_present; }

bool ConfigIni_IsSteamDeck() {
    const char* deck = std::getenv("SteamDeck");
    return deck && std::string_view(deck) == "1";
}

namespace {
struct KeyLine {
    std::string_view key, value;
};
}  // namespace

static bool takeSection(std::string_view trimmed, std::string& section) {
    const std::size_t end = trimmed.find(']');
    if (!trimmed.starts_with('[') || end == trimmed.npos) return false;
    section = trimmed.substr(1, std::min(end - 1, LongestSection));
    return true;
}

static bool splitKey(std::string_view trimmed, KeyLine& line) {
    const std::size_t equals = trimmed.find('=');
    if (trimmed.empty() || trimmed[0] == ';' || trimmed[0] == '#' || trimmed[0] == '[' || equals == trimmed.npos) return false;
    line = {Str_Trim(trimmed.substr(0, equals)), Str_Trim(trimmed.substr(equals + 1))};
    return true;
}

static const ConfigEntry* findStored(std::string_view section, std::string_view key) {
    const ConfigEntry* entry = Config_Find(section, key);
    return entry && entry->kind != ConfigKind::Action ? entry : nullptr;
}

// A link may lead to another program's config.ini, so a linked file must contain names of this game.
static bool isOwnFile(std::string_view text) {
    if (text.empty() || Plat_Stat(FileName).kind != PlatKind::Link) return true;
    std::string section;
    return std::ranges::any_of(Str_Lines(text), [&](const std::string& each) {
        const std::string_view trimmed = Str_Trim(each);
        KeyLine line;
        if (takeSection(trimmed, section)) return section == "Video & QoL" || section == "CustomTracks";
        return (section == "Archipelago" || section == "Authoring") && splitKey(trimmed, line) && findStored(section, line.key);
    });
}

static bool isPassword(const ConfigEntry& entry) { return entry.value == g_settings.password; }

static std::string passwordKey() {  // differs between folders, so that no password reaches another folder's server
    std::error_code ignored;
    return "room-password-" + Sha256_Hex(Bytes_Of(std::filesystem::current_path(ignored).string())).substr(0, 32);
}

// Stored in front of the password, which isn't used if config.ini later names another server or player.
static std::string ownerOfPassword() { return Sha256_Hex(Bytes_Of(RoomPassword_Owner(g_settings.serverUri, g_settings.slot))); }
static std::string passwordWithOwner() { return g_settings.password[0] ? ownerOfPassword() + g_settings.password : ""; }

static std::optional<std::string> s_keptPassword = "";  // owner and password as the user's secrets hold them; none: unknown

static bool storePassword() {
    const std::string password = passwordWithOwner();
    if (s_keptPassword == password) return true;  // an unchanged password needs no access to the user's secrets
    if (!Plat_SecretSet(passwordKey(), password)) return false;
    s_keptPassword = password;
    return true;
}

static void loadPassword(bool isInFile) {
    if (isInFile) {  // moves the password from the file to the user's secrets
        s_keptPassword.reset();
        ConfigIni_Save();
        return;
    }
    const std::string owner = ownerOfPassword();
    std::string kept;
    if (Plat_SecretGet(passwordKey(), kept) && !kept.starts_with(owner)) {  // the password is for another server or player, or for an unknown one
        Notice_Print("[VEK] The password of your room is not known for its server any more. Type it again: OPTIONS > Connection\n");
        Plat_SecretSet(passwordKey(), "");
        kept.clear();
    }
    if (!kept.empty()) Config_SetText(*Config_Find("Connection", "password"), std::string_view(kept).substr(owner.size()));
    s_keptPassword = kept;
}

static i32 leadingNumber(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    i32 number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

static void readValue(const ConfigEntry& entry, std::string_view value) {
    const bool isTrue = value == "true" || value == "1";
    if (entry.kind == ConfigKind::Switch)
        entry.flag() = isTrue;
    else if (entry.kind == ConfigKind::Text)
        Config_SetText(entry, value);
    else if (entry.kind == ConfigKind::Choice)
        entry.number() = Config_CodeRead(entry, entry.wasSwitch && isTrue ? 1 : leadingNumber(value));
    else
        entry.number() = leadingNumber(value);
}

namespace {
struct Found {
    // smoothingOff: an older file has "smooth_scaling = false", which now is the sharp filter.
    bool password, screenFilter, smoothingOff;
};
}  // namespace

static Found readLines(std::string_view text) {
    Found found = {};
    std::string section;
    for (const std::string& each : Str_Lines(text)) {
        const std::string_view trimmed = Str_Trim(each);
        KeyLine line;
        if (takeSection(trimmed, section) || !splitKey(trimmed, line)) continue;
        if (section == "Video & QoL" && line.key == "smooth_scaling") found.smoothingOff = line.value != "true" && line.value != "1";
        const ConfigEntry* entry = findStored(section, line.key);
        if (!entry) continue;
        readValue(*entry, line.value);
        found.password |= isPassword(*entry);
        found.screenFilter |= entry->value == &g_settings.screenFilter;
    }
    return found;
}

static void loadDefaults() {
    s_present = false;
    if (s_loadError == FileError::None)
        NativeLog_Print("[Config] config.ini not found, using defaults\n");
    else
        Notice_Print("[VEK] %s can't be read. This time the game has its usual settings and keeps no changes\n", FileName);
    if (!ConfigIni_IsSteamDeck()) return;
    g_settings.fullscreen = true;
    constexpr i32 Shape = 2;
    static_assert(PictureShapes[Shape].width == 16 && PictureShapes[Shape].height == 10);
    g_settings.aspectRatio = Shape;
}

void ConfigIni_Load() {
    Found found = {};
    auto data = File_ReadWhole(FileName, LongestFile, &s_loadError);
    if (s_loadError == FileError::Missing) {  // config.ini may be a link that `File_ReadWhole` reports as missing
        s_loadError = FileError::None;
        data = File_ReadLinked(FileName, LongestFile);
    }
    if (data && isOwnFile(Text_Of(*data))) {
        s_present = true;
        NativeLog_Print("[Config] loading config.ini\n");
        found = readLines(Text_Of(*data));
        if (found.smoothingOff && !found.screenFilter) g_settings.screenFilter = i32(ScreenFilter::Sharp);
    } else
        loadDefaults();

    // if config.ini can't be read, the password's server is unknown, so no password is loaded
    if (s_loadError == FileError::None) loadPassword(found.password);
    Settings_Apply();
}

static std::string lineOf(const ConfigEntry& entry) {
    const std::string value = entry.kind == ConfigKind::Switch ? (entry.flag() ? "true" : "false")
                              : entry.kind == ConfigKind::Text ? entry.text()
                                                               : std::to_string(entry.number());
    return std::string(entry.key) + " = " + value + '\n';
}

namespace {
class Writer {
public:
    Writer() : m_isPasswordSafe(storePassword()), m_isWritten(Config_Table().size()) {}

    void keepOld(std::string_view old) {
        for (const std::string& line : Str_Lines(old)) keepLine(line);
    }

    void addMissing() {
        const char* section = nullptr;
        for (std::size_t i = 0; i < m_isWritten.size(); ++i) {
            const ConfigEntry& entry = Config_Table()[i];
            if (m_isWritten[i] || entry.kind == ConfigKind::Action || isPassword(entry)) continue;
            if (!section || std::string_view(section) != entry.section) text += (text.empty() ? "[" : "\n[") + std::string(entry.section) + "]\n";
            section = entry.section;
            text += lineOf(entry);
        }
    }

    std::string text;

private:
    void keepLine(std::string_view line) {
        const std::string_view trimmed = Str_Trim(line);
        KeyLine key;
        const ConfigEntry* entry = !takeSection(trimmed, m_section) && splitKey(trimmed, key) ? findStored(m_section, key.key) : nullptr;
        if (entry && isPassword(*entry) && m_isPasswordSafe) return;
        if (!entry || isPassword(*entry)) {
            text.append(line) += '\n';
            return;
        }
        text += lineOf(*entry);
        m_isWritten[static_cast<std::size_t>(entry - Config_Table().data())] = true;
    }

    bool m_isPasswordSafe;
    std::vector<bool> m_isWritten;
    std::string m_section;
};
}  // namespace

static FileError save() {
    if (s_loadError != FileError::None) return s_loadError;  // after a failed load the settings are defaults, which must not replace the player's settings
    FileError error;
    const auto old = File_ReadWhole(FileName, LongestFile, &error);
    if (!old && error != FileError::Missing) return error;  // a file that can't be read isn't replaced: it may have sections of other programs
    if (old && !Plat_MayWrite(FileName)) return File_LastError();
    const std::string text = old ? std::string(old->begin(), old->end()) : "";
    const bool isOwn = isOwnFile(text);
    if (!isOwn && !File_KeepDamaged(FileName)) return FileError::Refused;
    Writer writer;
    if (isOwn) writer.keepOld(text);
    writer.addMissing();
    return File_WriteQuickly(FileName, Bytes_Of(writer.text));
}

static void tell(FileError error) {  // shows why saving has failed, but not twice in a row for the same reason
    static FileError s_told;
    if (error == s_told) return;
    s_told = error;
    if (error == FileError::None) return;
    Notice_Print("[VEK] %s keeps the old settings: %s\n", FileName, File_ReasonText(error));
}

void ConfigIni_Save() {
    const FileError error = save();
    if (error == FileError::None) s_present = true;
    tell(error);
    Settings_Apply();
}
