/*
 * Reads levels, kart models and the driver pack from the archive, derives from them the global
 * tables of places, names, vertex forms and glyphs, and logs what it finds. Searches over many
 * files collect evidence from each file that can be read and give one result at the end. The full
 * report first prepares memory, drive and archive directory, then runs this survey, and last
 * checks each level, because arranging a level's header needs the places found before.
 */
#include "game/engine/loading/disc_survey.h"

#include "core/ids/archive.h"
#include "core/ids/character.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "game/engine/formats/frame_search.h"
#include "game/engine/formats/glyph_search.h"
#include "game/engine/formats/icon_format.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/cd.h"
#include "game/engine/loading/game_cd.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/loading/track_films.h"
#include "game/engine/mempack.h"
#include "game/engine/sound/sound_load.h"

#include <cctype>
#include <cstring>

using namespace ids;

static std::optional<LevelCopy> copyOf(i32 level) {
    const i32 first = Archive::level(level);
    // The level's data is the second of its entries. Only a level with three files has a third
    // entry with a separate map; otherwise the copy is made with an empty map.
    const auto file = Bigfile_ReadEntryAlloc(first + 1), map = Archive::levelFiles(level) == 3 ? Bigfile_ReadEntryAlloc(first + 2) : std::nullopt;
    return file ? LevelCopy_Make(*file, map ? std::span<const u8>(*map) : std::span<const u8>()) : std::nullopt;
}

static LevelPlaces findPlaces() {
    LevelPlaceSearch search;
    for (i32 level = 0; level < LevelCount; ++level) {
        if (!isDrivenLevel(level)) continue;
        // A level that can't be read is passed over, and the search goes on with the others.
        if (auto copy = copyOf(level)) search.look(copy->data());
    }
    return search.result();
}

// Finds the names of the characters' kart models, and how the disc's models store their vertices. For each character, the archive has a file that contains only
// the kart model.
static void findKarts(std::vector<std::string>& lines) {
    FrameSearch frames;
    for (int character = 0; character < CharacterCount; ++character) {
        char(&name)[16] = g_kartNames[character];
        const auto file = Bigfile_ReadEntryAlloc(Archive::SingleModel0 + character);
        // The name follows the file's first word, so it begins at byte 4. The file must be long
        // enough for all 16 bytes, and the first must be a letter or digit, so that other data
        // isn't taken for a name.
        const bool named = file && file->size() >= 4 + sizeof name && std::isalnum((*file)[4]);
        // Cleared even when no name is found, so the table never keeps an old one.
        std::memset(name, 0, sizeof name);
        if (named) std::memcpy(name, file->data() + 4, sizeof name);
        // A name of 16 characters has no zero at its end, so the length is limited to the field.
        const std::string found(name, strnlen(name, sizeof name)), usual(CharacterTable[std::size_t(character)].model);
        if (auto copy = file ? LevelCopy_Make(*file, {}, sizeof(ModelRecord)) : std::nullopt) frames.look(std::move(*copy));
        if (found != usual) lines.push_back("model of " + usual + ": " + (named ? "is named " + found : "not found"));
    }
    // Set after the last character, since each model adds to the search.
    g_frameForm = frames.result();
    for (const std::string& line : FrameForm_Describe(g_frameForm)) lines.push_back(line);
}

static void findLetters(std::vector<std::string>& lines) {
    const auto pack = Bigfile_ReadEntryAlloc(Archive::PackOnePlayer0), pictures = Bigfile_ReadEntryAlloc(Archive::SharedVram);
    auto copy = pack && pictures ? LevelCopy_Make(*pack, {}, sizeof(DriverPack)) : std::nullopt;
    // Without the pack or the pictures, `g_glyphs` keeps its value and nothing is logged.
    if (!copy) return;
    ModelGate_PassPack(copy->data());
    g_glyphs = Glyphs_Find(copy->data(), *pictures);
    for (const std::string& line : Glyphs_Describe(g_glyphs)) lines.push_back(line);
}

void DiscSurvey_Run() {
    g_levelPlaces = findPlaces();
    // The lines are collected and printed together after all searches.
    std::vector<std::string> lines = LevelPlaces_Describe(g_levelPlaces);
    findKarts(lines);
    findLetters(lines);
    if (!TrackFilms_Find()) lines.push_back("films of the tracks: not found, the track list does without");
    for (const std::string& line : lines) NativeLog_Print("[VEK] Disc: %s\n", line.c_str());
}

static void reportLevel(i32 level) {
    auto copy = copyOf(level);
    if (!copy) return NativeLog_Print("[VEK] Disc: level %d cannot be read\n", level);
    // Uses `g_levelPlaces`, so `DiscSurvey_Run` must come first.
    Level_ArrangeHeader(copy->data(), g_levelPlaces);
    const GateVerdict verdict = LevelGate_Pass(copy->data(), isDrivenLevel(level));
    if (verdict.refusal) NativeLog_Print("[VEK] Disc: level %d: %s\n", level, verdict.refusal);
    // Parts left out are listed whether or not the level was refused.
    for (const std::string& part : verdict.leftOut) NativeLog_Print("[VEK] Disc: level %d: not understood, left out: %s\n", level, part.c_str());
}

static void reportMissing(const char* what, const std::vector<bool>& found) {
    std::string numbers;
    // The index is the number that is reported: found, missing, missing, found gives " 1 2". If
    // nothing is missing, no line is printed.
    for (std::size_t number = 0; number < found.size(); ++number)
        if (!found[number]) numbers += ' ' + std::to_string(number);
    if (!numbers.empty()) NativeLog_Print("[VEK] Disc: %s that a race has to do without:%s\n", what, numbers.c_str());
}

static void reportIcons() {
    const auto file = Bigfile_ReadEntryAlloc(Archive::PackOnePlayer0);
    auto copy = file ? LevelCopy_Make(*file, {}, sizeof(DriverPack)) : std::nullopt;
    if (!copy) return NativeLog_Print("[VEK] Disc: the karts of a race cannot be read\n");
    const LevelData pack = copy->data();
    ModelGate_PassPack(pack);
    std::vector<bool> icons(IconCount), groups(std::size(Game().iconGroups));
    const auto note = [](std::vector<bool>& found, i32 id) {
        // The numbers come from the disc, so those outside the table are ignored instead of used
        // as an index.
        if (id >= 0 && std::size_t(id) < found.size()) found[std::size_t(id)] = true;
    };
    // The pack's first word points to the icon header. If the header can't be found, both lists
    // stay null and every icon and group is reported as missing.
    const IconHeader* const header = pack.find(*pack.at<ConsolePtr<IconHeader>>(0));
    const IconEntry* const entries = header ? pack.find(header->entries, header->count) : nullptr;
    for (u32 i = 0; entries && i < header->count; ++i) note(icons, entries[i].id);
    const ConsolePtr<::IconGroup>* const lists = header ? pack.find(header->groups, header->groupCount) : nullptr;
    for (u32 i = 0; lists && i < header->groupCount; ++i)
        if (const ::IconGroup* const group = pack.find(lists[i])) note(groups, group->id);
    reportMissing("icons", icons);
    reportMissing("groups of icons", groups);
}

void DiscSurvey_ReportAll() {
    MemPack_InitNative();
    Cd_Init();
    // Every later step reads through the directory, so nothing else is tried without it.
    if (!GameCd_LoadBigfileDirectory("\\BIGFILE.BIG;1")) return;
    DiscSurvey_Run();
    LoadQueue_ReadTexts();
    reportIcons();
    Globals().soundArchiveMagic = SoundArchiveMagic;
    if (!Sound_LoadArchiveHeader("\\SOUNDS\\KART.HWL;1")) NativeLog_Print("[VEK] Disc: the sound archive is not understood, the game stays silent\n");
    for (i32 level = 0; level < LevelCount; ++level) reportLevel(level);
}
