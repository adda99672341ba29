/*
 * Holds the table of box placements that is in force, and reads and writes its files. The table
 * comes from the player's file, the author's file or `BoxPlacements_Set`; without any of these,
 * places are worked out from the level files when asked for. `BoxPlacements_Of` hides that
 * difference from its callers. The export writes one file for each level whose boxes differ from
 * the worked-out ones, and deletes earlier exports that are no longer current.
 */
#include "ap/runtime/box_placements.h"

#include "ap/content/track_places.h"
#include "ap/contract/location_catalogue.h"
#include "core/files.h"
#include "core/ids/archive.h"
#include "core/log.h"
#include "core/version.h"
#include "game/draw/hud/banners.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/loading/bigfile.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

using namespace ids;

namespace {
// Only for the log: the number of built-in boxes if every track yields its full set.
constexpr i32 FoundInAll = FrozenBoxes * ApTrackCount;
constexpr const char *ExportFolder = "box-submissions", *ExportList = "box-submissions/exported.txt";
constexpr const char* Units = "pos is LEV InstDef world units (signed 16-bit); rot_y is an engine angle, 0x1000 = one full turn";

BoxPlacements s_placements;
bool s_isAuthorFileDamaged = false;  // true: the author's file is unreadable, and must be moved aside before a new one is written

// Works out the built-in boxes from the level's own data. An unreadable or refused level gives an
// empty list, not an error.
std::vector<BoxPlacement> find(i32 level) {
    std::vector<BoxPlacement> found;
    const auto file = Bigfile_ReadEntryAlloc(Archive::level(level) + 1);
    auto copy = file ? LevelCopy_Make(*file) : std::nullopt;
    if (!copy) return found;
    Level_ArrangeHeader(copy->data(), g_levelPlaces);
    if (LevelGate_Pass(copy->data()).refusal) return found;
    for (const LevelPlace& place : LevelPlaces_AlongTrack(copy->data(), FrozenBoxes)) found.push_back({i16(level), place.position, place.angle});
    return found;
}

// Searches one line for keys instead of parsing the whole file. A placement must therefore stand
// on a single line, as `listText` writes it.
struct Line {
    std::string_view text;

    std::optional<i32> number(std::string_view key) const {
        std::size_t at = text.find(key);
        if (at == std::string_view::npos) return {};
        at = text.find_first_not_of(" \t:", at + key.size());
        return at == std::string_view::npos ? std::nullopt : parse(at);
    }
    std::optional<SVec3> position() const {
        const std::size_t key = text.find("\"pos\"");
        std::size_t at = key == std::string_view::npos ? key : text.find('[', key);
        i32 axis[3];
        for (i32& value : axis) {
            // `parse` moves `at` past each number, so the search goes on from there. In `"pos":
            // [12, -5, 300]` it starts at the bracket, reads 12, skips the comma and blank, and
            // reads -5. Fewer than three numbers give no position.
            at = at == std::string_view::npos ? at : text.find_first_not_of("[ \t,", at);
            const auto read = at == std::string_view::npos ? std::nullopt : parse(at);
            if (!read) return {};
            value = *read;
        }
        return SVec3{i16(axis[0]), i16(axis[1]), i16(axis[2])};
    }

private:
    std::optional<i32> parse(std::size_t& at) const {
        i32 value = 0;
        const auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), value);
        at = std::size_t(end - text.data());
        return error == std::errc() ? std::optional(value) : std::nullopt;
    }
};

// Lines without a level or position are passed over, which also skips the head of the file. A
// missing angle counts as 0.
std::vector<BoxPlacement> readPlacements(std::string_view text) {
    std::vector<BoxPlacement> all;
    // The last line may lack a line break: `end` is then `npos`, and for 10 remaining characters
    // min(npos, 9) + 1 removes all 10.
    for (std::size_t end; !text.empty(); text.remove_prefix(std::min(end, text.size() - 1) + 1)) {
        end = text.find('\n');
        const Line line{text.substr(0, end)};
        const auto level = line.number("\"level_id\"");
        const auto position = line.position();
        if (!level || !position) continue;
        // Tested only when a further placement was read, so a file with exactly the greatest
        // number gives no warning.
        if (all.size() == MostBoxPlacements) {
            ApLog_Print("[AP AUTHOR] file holds more than %d placements, rest ignored\n", int(MostBoxPlacements));
            break;
        }
        all.push_back({i16(*level), *position, i16(line.number("\"rot_y\"").value_or(0))});
    }
    return all;
}

void tellCount(const char* file, i32 count) {
    ApLog_Print("[AP AUTHOR] placements: external %s OVERRIDES the built-in default, %d placement(s) (built-in has %d)\n", file, count, FoundInAll);
    if (!count)
        ApLog_Print("[AP BOX] WARNING: %s is present but holds ZERO placements -- NO boxes will spawn anywhere. Delete the file to fall back to the "
                    "built-in %d.\n",
                    file, FoundInAll);
    else if (count != FoundInAll)
        ApLog_Print("[AP BOX] NOTE: the override holds %d placement(s), the built-in default %d -- box positions and per-track counts may differ from the "
                    "shipped set.\n",
                    count, FoundInAll);
}

// Also the key by which `isSame` compares boxes, so a change to this text affects which levels are
// exported.
std::string placeText(const BoxPlacement& p) {
    const auto text = [](i32 value) { return std::to_string(value); };
    return "\"pos\": [" + text(p.position.x) + ", " + text(p.position.y) + ", " + text(p.position.z) + "], \"rot_y\": " + text(p.angle);
}
std::string member(const char* key, std::string_view value) { return std::string("  \"") + key + "\": \"" + std::string(value) + "\",\n"; }

// Closes the outer object as well, so the list has to be the last member of the file.
template <class Format> std::string listText(const char* key, const std::vector<BoxPlacement>& all, Format format) {
    std::string text = std::string("  \"") + key + "\": [\n";
    for (std::size_t i = 0; i < all.size(); ++i) text += "    {" + format(all[i]) + (i + 1 < all.size() ? "},\n" : "}\n");
    return text + "  ]\n}\n";
}

// The order counts: the same boxes in another order are a difference. The level isn't compared.
bool isSame(const std::vector<BoxPlacement>& a, const std::vector<BoxPlacement>& b) { return std::ranges::equal(a, b, {}, placeText, placeText); }

std::string submissionText(i32 level, const std::vector<BoxPlacement>& boxes) {
    const char* const key = BoxAuthor_LevelKey(level);
    return "{\n" + member("format", "vek-ap-box-submission") + "  \"version\": 1,\n" + member("client", ReleaseVersion) + member("track", key) +
           member("kind", "retail") + "  \"level_id\": " + std::to_string(level) + ",\n" + member("level", key) + member("units", Units) +
           listText("boxes", boxes, placeText);
}

// Only exported files may be deleted, even if the list of exports is damaged.
bool isExportName(std::string_view path) {
    const std::string folder = std::string(ExportFolder) + "/";
    if (!path.starts_with(folder) || !path.ends_with(".json")) return false;
    path = path.substr(folder.size(), path.size() - folder.size() - 5);
    if (!path.starts_with("retail-") && !path.starts_with("custom-")) return false;
    // Neither a dot nor a slash is allowed in the remaining name, so a damaged line can't lead to
    // a file outside the folder.
    return std::ranges::all_of(path, [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' || c == '_'; });
}

// Reads the list that the last export left. Files that aren't in it stay, even if they lie in the
// same folder.
void deleteStale(const std::set<std::string, std::less<>>& current) {
    constexpr std::size_t MostBytes = 65536;
    const auto list = File_ReadWhole(ExportList, MostBytes);
    if (!list) return;
    std::string_view text(reinterpret_cast<const char*>(list->data()), list->size());
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        const std::string_view path = text.substr(0, end);
        if (isExportName(path) && !current.contains(path) && File_Delete(std::string(path)))
            ApLog_Print("[AP AUTHOR] export: removed %s, no longer current\n", std::string(path).c_str());
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}
}  // namespace

const BoxPlacements& BoxPlacements_Get() {
    if (!s_placements.isLoaded) ApBoxPlacements_Load(false);
    return s_placements;
}

// Each level is worked out once and then kept, also when the result is empty, so a level that
// failed isn't tried again.
std::vector<BoxPlacement> BoxPlacements_Found(i32 level) {
    static std::map<i32, std::vector<BoxPlacement>> known;
    if (u32(level) >= u32(BoxLevels) || LevelTable[std::size_t(level)].apTrack < 0) return {};
    const auto entry = known.find(level);
    return entry != known.end() ? entry->second : known.emplace(level, find(level)).first->second;
}

std::vector<BoxPlacement> BoxPlacements_Of(i32 level) {
    const BoxPlacements& placements = BoxPlacements_Get();
    if (!placements.isExternal) return BoxPlacements_Found(level);
    std::vector<BoxPlacement> here;
    std::ranges::copy_if(placements.all, std::back_inserter(here), [level](const BoxPlacement& p) { return p.level == level; });
    return here;
}

// Replaces the table in any case. `isExternal` depends on whether the file could be read, not on
// its content, so a file without placements means no boxes at all. The generation rises on each
// load, as it does in `BoxPlacements_Set`.
void ApBoxPlacements_Load(bool ofAuthor) {
    constexpr std::size_t MostBytes = 4 << 20;
    const char* const file = ofAuthor ? BoxAuthoringFileName : BoxFileName;
    FileError error = FileError::None;
    const auto data = File_ReadLinked(file, MostBytes, &error);
    // A missing file is no damage; any other failure means there may be something worth keeping.
    if (ofAuthor) s_isAuthorFileDamaged = !data && error != FileError::Missing;
    s_placements = {.all = {}, .isLoaded = true, .isExternal = data.has_value(), .generation = s_placements.generation + 1};
    if (!data) return ApLog_Print("[AP AUTHOR] placements: built-in default, %d placement(s) (no %s next to the exe)\n", FoundInAll, file);
    s_placements.all = readPlacements({reinterpret_cast<const char*>(data->data()), data->size()});
    tellCount(file, i32(s_placements.all.size()));
}

void BoxPlacements_Set(std::vector<BoxPlacement> all) {
    s_placements = {.all = std::move(all), .isLoaded = true, .isExternal = true, .generation = s_placements.generation + 1};
}

bool ApBoxPlacements_WriteAuthoring() {
    const auto row = [](const BoxPlacement& p) {
        return "\"level_id\": " + std::to_string(p.level) + ", \"level\": \"" + BoxAuthor_LevelKey(p.level) + "\", " + placeText(p);
    };
    const std::string text = "{\n" + member("format", "vek-ap-box-placements") + "  \"version\": 1,\n" + member("client", ReleaseVersion) +
                             member("units", Units) + listText("placements", s_placements.all, row);
    // If the unreadable file can't be moved aside, the flag stays set and nothing is written over
    // it. Later calls try again.
    s_isAuthorFileDamaged = s_isAuthorFileDamaged && !File_KeepDamaged(BoxAuthoringFileName);
    if (!s_isAuthorFileDamaged && File_WriteTextWhole(BoxAuthoringFileName, text) == FileError::None) return true;
    ApLog_Print("[AP AUTHOR] could not write %s\n", BoxAuthoringFileName);
    return false;
}

BoxExport ApBoxPlacements_ExportSubmissions() {
    if (!Dir_Create(ExportFolder)) {
        ApLog_Print("[AP AUTHOR] export: could not create the %s folder\n", ExportFolder);
        return {};
    }
    std::set<std::string, std::less<>> current;  // includes files that could not be written, so that their older version is kept
    BoxExport result{.files = 0, .hasFolder = true, .isWhole = true};
    for (i32 level = 0; level < BoxLevels; ++level) {
        const std::vector<BoxPlacement> boxes = BoxPlacements_Of(level);
        // `BoxPlacements_Of` above loads the table if that hasn't happened yet, so `isExternal` is
        // valid here. A track whose boxes were all removed still differs and is exported with an
        // empty list.
        if (!s_placements.isExternal || isSame(boxes, BoxPlacements_Found(level))) continue;
        const std::string path = std::string(ExportFolder) + "/retail-" + BoxAuthor_LevelKey(level) + ".json";
        current.insert(path);
        if (File_WriteTextWhole(path, submissionText(level, boxes)) != FileError::None) {
            result.isWhole = false;
            continue;
        }
        ApLog_Print("[AP AUTHOR] export: %s\n", path.c_str());
        ++result.files;
    }
    // Has to run before the new list is written, because it reads the old one from the same file.
    deleteStale(current);
    std::string list;
    for (const std::string& path : current) list += path + '\n';
    result.isWhole &= File_WriteTextWhole(ExportList, list) == FileError::None;
    ApLog_Print("[AP AUTHOR] export: %d file(s) in the %s folder next to the game%s\n", result.files, ExportFolder,
                result.isWhole ? "" : ", some could not be written");
    return result;
}
