/*
 * Reads an optional text file once and turns its lines into a ClientConfig. Each line is compared
 * with a table of prefixes: a match runs the function of that entry, and a line without a match is
 * kept as a shortcut rule. Some entries change the global settings instead of the struct, so the
 * first call of `ClientConfig_Get` has an effect beyond its result.
 */
#include "ap/runtime/client_config.h"

#include "core/files.h"
#include "core/settings.h"
#include "core/text.h"
#include <string_view>

namespace {
constexpr const char* Path = "ap-config.txt";
constexpr std::size_t MostBytes = 65536, LongestLine = 255, LongestAddress = 127, LongestName = 63;

bool isOne(std::string_view value) { return value.starts_with('1'); }
// Differs from `isOne` for other text: "yes" or an empty value is true here and false there.
bool isNotZero(std::string_view value) { return !value.starts_with('0'); }

template <class T> void setUnlessSaved(T& setting, T value) {
    if (!ConfigIni_Present()) setting = value;
}

struct Key {
    std::string_view name;
    void (*take)(ClientConfig& config, std::string_view value);
};
// The "=" belongs to the name, so no name is the beginning of another and the order of entries
// doesn't matter.
constexpr Key Keys[] = {
    {"uri=", [](ClientConfig& c, std::string_view v) { c.address = v.substr(0, LongestAddress); }},
    {"slot=", [](ClientConfig& c, std::string_view v) { c.slot = v.substr(0, LongestName); }},
    {"password=", [](ClientConfig& c, std::string_view v) { c.password = v.substr(0, LongestName); }},
    {"skip_hints=", [](ClientConfig&, std::string_view v) { setUnlessSaved(g_settings.skipHints, isOne(v)); }},
    {"debug_trap=", [](ClientConfig& c, std::string_view v) { c.debugTrap = v; }},
    {"debug_democam=", [](ClientConfig& c, std::string_view v) { c.debugDemoCamera = isNotZero(v); }},
    {"dev_keys=", [](ClientConfig& c, std::string_view v) { c.devKeys = isOne(v); }},
    {"map_flash=", [](ClientConfig&, std::string_view v) { setUnlessSaved(g_settings.mapFlash, isNotZero(v)); }},
    {"hud_reserves_fx=", [](ClientConfig&, std::string_view) {}},  // without effect, but an unknown line would count as a shortcut rule
    {"hub_feed=", [](ClientConfig&, std::string_view v) { setUnlessSaved(g_settings.itemFeed, v.starts_with('2') ? 2 : i32(isNotZero(v))); }},
};

void takeLine(ClientConfig& config, std::string_view line) {
    line = line.substr(0, LongestLine);
    for (const Key& key : Keys)
        if (line.starts_with(key.name)) return key.take(config, line.substr(key.name.size()));
    if (!line.empty()) config.shortcutRules.emplace_back(line);
}

ClientConfig read() {
    const auto data = File_ReadWhole(Path, MostBytes);
    // Without the file the config stays empty; the default address and slot come from
    // `ClientConfig_Parse`, so they apply when the file exists but lacks those lines.
    return data ? ClientConfig_Parse({data->begin(), data->end()}) : ClientConfig();
}
}  // namespace

ClientConfig ClientConfig_Parse(const std::string& text) {
    ClientConfig config;
    config.address = "ws://127.0.0.1:38281";
    config.slot = "VekSmokeTest";
    for (const std::string& line : Str_Lines(text)) takeLine(config, line);
    return config;
}

const ClientConfig& ClientConfig_Get() {
    // Read at the first call and kept, so later changes to the file have no effect until the
    // program starts again.
    static const ClientConfig config = read();
    return config;
}
