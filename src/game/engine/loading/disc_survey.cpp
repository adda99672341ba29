#include "game/engine/loading/disc_survey.h"

#include "core/ids/archive.h"
#include "core/ids/character.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "game/engine/formats/frame_search.h"
#include "game/engine/formats/glyph_search.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/cd.h"
#include "game/engine/loading/game_cd.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/mempack.h"

#include <cctype>
#include <cstring>

using namespace ids;

static LevelPlaces findPlaces() {
    LevelPlaceSearch search;
    for (i32 level = 0; level < LevelCount; ++level) {
        if (LevelTable[std::size_t(level)].kind > LevelKind::Arena) continue;
        const auto file = Bigfile_ReadEntryAlloc(Archive::level(level) + 1);
        if (auto copy = file ? LevelCopy_Make(*file) : std::nullopt) search.look(copy->data());
    }
    return search.result();
}

// Each character has a file with nothing but his model.
static void findKarts(std::vector<std::string>& lines) {
    FrameSearch frames;
    for (int character = 0; character < CharacterCount; ++character) {
        char(&name)[16] = g_kartNames[character];
        const auto file = Bigfile_ReadEntryAlloc(Archive::SingleModel0 + character);
        const bool named = file && file->size() >= 4 + sizeof name && std::isalnum((*file)[4]);
        std::memset(name, 0, sizeof name);
        if (named) std::memcpy(name, file->data() + 4, sizeof name);
        const std::string found(name, strnlen(name, sizeof name)), usual(CharacterTable[std::size_t(character)].model);
        if (auto copy = file ? LevelCopy_Make(*file, {}, sizeof(ModelRecord)) : std::nullopt) frames.look(std::move(*copy));
        if (found != usual) lines.push_back("model of " + usual + ": " + (named ? "is named " + found : "not found"));
    }
    g_frameForm = frames.result();
    for (const std::string& line : FrameForm_Describe(g_frameForm)) lines.push_back(line);
}

static void findLetters(std::vector<std::string>& lines) {
    const auto pack = Bigfile_ReadEntryAlloc(Archive::PackOnePlayer0), pictures = Bigfile_ReadEntryAlloc(Archive::SharedVram);
    auto copy = pack && pictures ? LevelCopy_Make(*pack, {}, sizeof(DriverPack)) : std::nullopt;
    if (!copy) return;
    ModelGate_PassPack(copy->data());
    g_glyphs = Glyphs_Find(copy->data(), *pictures);
    for (const std::string& line : Glyphs_Describe(g_glyphs)) lines.push_back(line);
}

void DiscSurvey_Run() {
    g_levelPlaces = findPlaces();
    std::vector<std::string> lines = LevelPlaces_Describe(g_levelPlaces);
    findKarts(lines);
    findLetters(lines);
    for (const std::string& line : lines) NativeLog_Print("[VEK] Disc: %s\n", line.c_str());
}

static void reportLevel(i32 level) {
    const i32 first = Archive::level(level);
    const auto file = Bigfile_ReadEntryAlloc(first + 1), map = Archive::levelFiles(level) == 3 ? Bigfile_ReadEntryAlloc(first + 2) : std::nullopt;
    auto copy = file ? LevelCopy_Make(*file, map ? std::span<const u8>(*map) : std::span<const u8>()) : std::nullopt;
    if (!copy) return NativeLog_Print("[VEK] Disc: level %d cannot be read\n", level);
    Level_ArrangeHeader(copy->data(), g_levelPlaces);
    const GateVerdict verdict = LevelGate_Pass(copy->data());
    if (verdict.refusal) NativeLog_Print("[VEK] Disc: level %d: %s\n", level, verdict.refusal);
    for (const std::string& part : verdict.leftOut) NativeLog_Print("[VEK] Disc: level %d: not understood, left out: %s\n", level, part.c_str());
}

void DiscSurvey_ReportAll() {
    MemPack_InitNative();
    Cd_Init();
    if (!GameCd_LoadBigfileDirectory("\\BIGFILE.BIG;1")) return;
    DiscSurvey_Run();
    LoadQueue_ReadTexts();
    for (i32 level = 0; level < LevelCount; ++level) reportLevel(level);
}
