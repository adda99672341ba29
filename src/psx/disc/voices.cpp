/*
 * Keeps other regions' voices under XA/VOICES, one folder for each language code, and decides
 * which set a track or speaker uses. An import copies the numbered streams first and the manifest
 * last, since the manifest's presence is what makes a language count as imported. The answer to
 * that question is cached in `s_known`, so `Voices_PrepareLanguage` resets the cached value after
 * each import. If the chosen language isn't there, the choice falls back to UK English for Pip and
 * to the game's own voices otherwise.
 */
#include "psx/disc/voices.h"

#include "core/files.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "psx/disc/regional_disc.h"

#include <cstdio>

i32 g_voiceLanguage;

static constexpr i32 UkEnglish = 1;
static constexpr struct {
    const char *code, *name, *bootFile;
} Languages[VoiceLanguages] = {
    {nullptr, "US ENGLISH", nullptr},     {"ENG", "UK ENGLISH", EuropeanBootFile}, {"FRN", "FRENCH", EuropeanBootFile}, {"GRM", "GERMAN", EuropeanBootFile},
    {"SPN", "SPANISH", EuropeanBootFile}, {"ITL", "ITALIAN", EuropeanBootFile},    {"DCH", "DUTCH", EuropeanBootFile},  {"JPN", "JAPANESE", JapaneseBootFile},
};
enum class Files : u8 { Unknown, Present, Missing };
// Zero-initialised, so a language starts with `Unknown` files and the status `Done`, which is the
// status reported before any import.
static struct {
    Files files;
    VoiceImport status;
} s_known[VoiceLanguages];

// A negative number turns into a large unsigned one, so a single comparison covers both ends: -1
// and 8 both give 0.
i32 Voices_ClampLanguage(i32 language) { return u32(language) < VoiceLanguages ? language : 0; }
static bool isRegional(i32 language) { return language > 0 && language < VoiceLanguages; }

std::string Voices_ManifestName(const char* code) { return std::string("XA/VOICES/") + code + "/" + code + ".XNF"; }

bool Assets_HasLanguageXnf(i32 language) {
    // Must come first: it keeps the index inside `s_known`, and language 0 has a null code that
    // can't go into a path.
    if (!isRegional(language)) return false;
    Files& files = s_known[language].files;
    if (files == Files::Unknown) files = File_IsRegular(Assets_JoinPath(Voices_ManifestName(Languages[language].code))) ? Files::Present : Files::Missing;
    return files == Files::Present;
}

i32 Voices_ActiveLanguage(i32 speaker) {
    static constexpr i32 Pip = 13;  // Pip speaks UK English if that was imported but the chosen language wasn't.
    if (Assets_HasLanguageXnf(g_voiceLanguage)) return g_voiceLanguage;
    return speaker == Pip && Assets_HasLanguageXnf(UkEnglish) ? UkEnglish : 0;
}

// Assumes that a track has the same number on the discs of all regions.
const char* Voices_MapTrack(i32 category, i32 index, i32* track) {
    static constexpr i32 TrackCounts[] = {0, 87, 314};
    static constexpr i32 FirstOfPip = 247, LastOfPip = 262;
    i32 language = g_voiceLanguage;
    if (!Assets_HasLanguageXnf(language)) {
        const bool isPip = category == ids::XaCategory::Voice && index >= FirstOfPip && index <= LastOfPip;
        // The assignment changes which code is returned. With French chosen but not imported,
        // voice 250 gives "ENG" if that is there, while voice 100 gives null.
        if (!isPip || !Assets_HasLanguageXnf(language = UkEnglish)) return nullptr;
    }
    // The category is checked before it indexes the table. Category 0 has a count of 0, so music
    // is refused for every index.
    if (category < 0 || category > ids::XaCategory::Voice || index < 0 || index >= TrackCounts[category]) return nullptr;
    *track = index;
    return Languages[language].code;
}

bool Voices_HasRegionalDisc(i32 language) { return isRegional(language) && RegionalDisc_IsThere(Languages[language].bootFile); }

// `sectorsLeft` is a limit: on a disc made by others, files can share sectors, and their copies would fill the disk.
static bool copyStreams(const DiscImage& disc, const std::string& code, const std::string& target, const char* folder, u32& sectorsLeft) {
    static constexpr int MostFiles = 100;
    for (int i = 0; i < MostFiles; ++i) {
        char name[32];
        std::snprintf(name, sizeof name, "%s/S%02d.XA", folder, i);
        const auto file = RegionalDisc_FindPath(disc, "XA/" + code + "/" + name);
        // Gaps in the numbering are normal here; only a file that is found and can't be copied
        // ends the import.
        if (!file) continue;
        // Checked before the subtraction below, so the unsigned budget can't wrap.
        if (DiscExtent_Sectors(*file) > sectorsLeft || !Disc_ExtractFile(disc, *file, true, Path_Join(target, name))) return false;
        sectorsLeft -= DiscExtent_Sectors(*file);
    }
    return true;
}

static bool copyVoices(const DiscImage& disc, const std::string& code) {
    const std::string target = Assets_JoinPath("XA/VOICES/" + code);
    // One budget for both folders, since `copyStreams` lowers it through a reference.
    u32 sectorsLeft = disc.sectorCount;
    for (const char* folder : {"EXTRA", "GAME"})
        if (!Dir_Create(Path_Join(target, folder)) || !copyStreams(disc, code, target, folder, sectorsLeft)) return false;
    // If the streams fail, the function has returned by now and no manifest is written, so a
    // partial copy isn't taken for an imported language.
    const auto manifest = RegionalDisc_FindPath(disc, "XA/" + code + ".XNF");
    return manifest && Disc_ExtractFile(disc, *manifest, false, Path_Join(target, code + ".XNF"));
}

VoiceImport Voices_ImportRegional(i32 language) {
    if (!isRegional(language)) return VoiceImport::Failed;
    const DiscImage disc = RegionalDisc_FindImage(Languages[language].bootFile);
    if (!disc) return VoiceImport::NoDisc;
    const bool done = copyVoices(disc, Languages[language].code);
    NativeLog_Print("[VEK Native] voices: %s %s from %s\n", done ? "imported" : "failed to import", Languages[language].name, disc.path.c_str());
    return done ? VoiceImport::Done : VoiceImport::Failed;
}

VoiceImport Voices_PrepareLanguage(i32 language) {
    language = Voices_ClampLanguage(language);
    auto& known = s_known[language];
    // Stays in place for language 0 and for voices that are already there, which need no disc.
    known.status = VoiceImport::Done;
    if (isRegional(language) && !Assets_HasLanguageXnf(language)) {
        known.status = Voices_ImportRegional(language);
        // The check above cached `Missing`. Without this reset, voices that were just imported
        // would stay unused until the next start.
        known.files = Files::Unknown;
    }
    return known.status;
}
VoiceImport Voices_LanguageStatus(i32 language) { return s_known[Voices_ClampLanguage(language)].status; }

void Voices_InitLanguage() {
    g_voiceLanguage = Voices_ClampLanguage(g_voiceLanguage);
    if (g_voiceLanguage) Voices_PrepareLanguage(g_voiceLanguage);
    if (!Assets_HasLanguageXnf(UkEnglish)) Voices_PrepareLanguage(UkEnglish);
}
