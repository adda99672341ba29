// Stores which program opens vek-ap:// links, in a file of this program and in the desktop's settings.
#include "platform/scheme_store.h"
#include "platform/mime_apps.h"
#include "platform/plat.h"
#include "platform/user_folders.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>

static const std::string LinkKind = "x-scheme-handler/vek-ap";
static const std::string DesktopId = "vek-ap.desktop";
static constexpr std::size_t LongestStore = 256 << 10;

using Texts = std::map<std::string, std::string>;
using Keys = std::map<std::string, Texts>;

static std::string storePath() { return User_OwnDataFolder() + "/link-scheme.json"; }

// A missing or empty file counts as a store without keys. Any other failure returns false, so that
// `change` doesn't overwrite a store it could not read.
static bool load(Keys& keys) {
    std::string text;
    if (!Plat_ReadPlain(storePath(), LongestStore, text)) return errno == ENOENT;
    if (text.empty()) return true;
    try {
        keys = nlohmann::json::parse(text).get<Keys>();
    } catch (const nlohmann::json::exception&) { return false; }
    return true;
}

static bool save(const Keys& keys) {
    // Invalid UTF-8 is replaced, since `dump` would otherwise throw.
    const std::string text = nlohmann::json(keys).dump(1, '\t', false, nlohmann::json::error_handler_t::replace);
    return Plat_WriteWhole(storePath(), text.data(), text.size());
}

static std::string execLine(const std::string& command) {  // converts `"program" "%1"` to a desktop entry's Exec value; empty for any other text
    static const std::string tail = "\" \"%1\"";
    // The smallest size leaves at least one character for the program between the first quote and
    // the tail. For example, `"/opt/vek" "%1"` becomes `"/opt/vek" %u`.
    if (!command.starts_with('"') || !command.ends_with(tail) || command.size() < tail.size() + 2) return {};
    std::string line = "\"";
    for (const char c : command.substr(1, command.size() - 1 - tail.size())) {
        // A line break would end the Exec line and let the rest count as a further line of the
        // entry.
        if (static_cast<u8>(c) < ' ') return {};
        if (c == '\\')
            line += "\\\\\\\\";  // escaped twice: for the argument and for the desktop entry
        else if (c == '"' || c == '`' || c == '$')
            line.append("\\\\") += c;
        else if (c == '%')
            line += "%%";
        else
            line += c;
    }
    return line + "\" %u";
}

static std::string entryPath() { return User_DataFolder() + "/applications/" + DesktopId; }

static bool putInFront(const std::string& command) {
    const std::string exec = execLine(command);
    auto programs = MimeApps_Handlers(LinkKind);
    // Both checks come before the first write, so an unusable command changes nothing on disk.
    if (exec.empty() || !programs) return false;
    const std::string entry =
        "[Desktop Entry]\nType=Application\nName=Velocity Edge Karts\nExec=" + exec + "\nMimeType=" + LinkKind + ";\nNoDisplay=true\nTerminal=false\n";
    std::error_code ignored;
    std::filesystem::create_directories(User_DataFolder() + "/applications", ignored);
    // Erasing first keeps the id from appearing twice: a list of `a.desktop`, `vek-ap.desktop`
    // becomes `vek-ap.desktop`, `a.desktop`.
    std::erase(*programs, DesktopId);
    programs->insert(programs->begin(), DesktopId);
    return Plat_WriteWhole(entryPath(), entry.data(), entry.size()) && MimeApps_SetHandlers(LinkKind, *programs);
}

// Undoes `putInFront` in reverse order: the handler list drops the id before the entry file goes.
// The list is written only if it held the id, and an entry file that is already gone counts as
// success.
static bool takeBack() {
    auto programs = MimeApps_Handlers(LinkKind);
    if (!programs || (std::erase(*programs, DesktopId) && !MimeApps_SetHandlers(LinkKind, *programs))) return false;
    return Plat_Remove(entryPath()) || errno == ENOENT;
}

namespace {

// Presents a tree of keys with named texts, kept as JSON. Only the nameless text of the
// `OpenCommand` key also reaches the desktop's settings; all other edits stay in the store file.
class DesktopSchemeStore : public SchemeStore {
public:
    bool snapshot(SchemeSnapshot& out) override {
        out = {};
        Keys keys;
        const auto programs = MimeApps_Handlers(LinkKind);
        if (!programs || !load(keys)) return false;
        if (!programs->empty() && programs->front() != DesktopId) {  // another program is the default; only its name is known
            out = {{""}, {{"", "", programs->front()}}};
            return true;
        }
        if (!keys[OpenCommand].contains("")) return true;  // without an open command nothing opens the links, even if a failed attempt has left other keys
        // The map is sorted, so a parent such as `a` is listed before `a/b`.
        for (const auto& [key, texts] : keys) {
            out.keys.push_back(key);
            for (const auto& [name, text] : texts) out.values.push_back({key, name, text});
        }
        return true;
    }

    // Creates the key and all its parents: `a/b` adds the empty root key, `a` and `a/b`. Keys that
    // exist keep their texts.
    bool createKey(const std::string& key) override {
        return change([&](Keys& keys) {
            keys[""];
            for (std::size_t slash = 0; slash != key.npos;) {
                slash = key.find('/', slash + 1);
                keys[key.substr(0, slash)];
            }
            return true;
        });
    }

    bool setText(const std::string& key, const std::string& name, const std::string& text) override {
        return change([&](Keys& keys) {
            if (!keys.contains(key)) return false;
            keys[key][name] = text;
            // The desktop is changed before the store is saved, so if `putInFront` fails, the
            // store file keeps its old content.
            return !isCommand(key, name) || putInFront(text);
        });
    }

    bool deleteText(const std::string& key, const std::string& name) override {
        return change([&](Keys& keys) { return keys.contains(key) && keys[key].erase(name) && (!isCommand(key, name) || takeBack()); });
    }

    bool deleteEmptyKey(const std::string& key) override {
        return change([&](Keys& keys) {
            // The slash keeps `ab` from counting as below `a`. For the root key the prefix is
            // empty, so every other key blocks its removal.
            const std::string below = key.empty() ? "" : key + "/";
            const auto isBelow = [&](const auto& other) { return other.first != key && other.first.starts_with(below); };
            return keys.contains(key) && keys[key].empty() && std::ranges::none_of(keys, isBelow) && keys.erase(key);
        });
    }

private:
    static bool isCommand(const std::string& key, const std::string& name) { return key == OpenCommand && name.empty(); }
    // Each edit works on a freshly loaded copy, which is dropped if `edit` returns false.
    template <class Edit> static bool change(Edit edit) {  // saves the keys if `edit` returns true
        Keys keys;
        return load(keys) && edit(keys) && save(keys);
    }
};

}  // namespace

SchemeStore& Plat_SchemeStore() {
    static DesktopSchemeStore store;
    return store;
}
