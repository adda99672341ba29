/*
 * Turns a found level and its textures into a row of the scan report, either with a finished track
 * package or with the reason for refusing it. `cut` collects the title, author and settings, then
 * runs the checks in order and stops at the first refusal. It doesn't note the result itself: the
 * caller passes accepted rows to `offer`, and later calls of `cut` use these for finding
 * duplicates and for the size limit.
 */
#include "tracks/import/level_cutter.h"

#include "core/refusal.h"
#include "core/utf8.h"
#include "tracks/import/track_package.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/package_modes.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/race_files.h"
#include "tracks/store/track_title.h"

#include <algorithm>

static constexpr u64 MostOfferedBytes = 192 << 20;
static constexpr u32 LongFinishGap = 8192;

// Starts with what the patch's descriptor says about this level and may replace the race data with
// that of the registry. None means that neither source knows the level.
std::optional<PackTrackSettings> LevelCutter::settingsOf(const CutLevel& cut, const TrackFilePair& files) const {
    std::optional<PackTrackSettings> settings;
    if (m_pack)
        if (const auto told = m_pack->tracks.find(i32(cut.archiveIndex)); told != m_pack->tracks.end()) settings = told->second;
    // If a descriptor that didn't come with the program excludes relics or has its own targets,
    // the registry isn't asked.
    const bool isOpen = m_isReviewed || !settings || (!settings->excludesRelic && !settings->hasTargets);
    const auto race = isOpen ? TrackRegistry_FindRelicByPatch(m_report.patch.sha256, i32(cut.archiveIndex), files) : std::nullopt;
    if (!race) return settings;
    // A lap count of 0 in the descriptor means that it names none, so it fits any registry entry.
    // With 3 laps here and 5 in the registry, the descriptor's data stays, unless the descriptor
    // is a reviewed one.
    const bool agrees = !settings || settings->race.laps == 0 || settings->race.laps == race->laps;
    if (!m_isReviewed && !agrees) return settings;
    if (!settings) settings.emplace();
    // Only the race data is replaced; title, author, version and key stay as the descriptor gave
    // them.
    settings->race = *race;
    settings->hasTargets = race->hasTargets();
    return settings;
}

static bool isVersion(std::string_view word) {  // for example "1.2" or "v3"
    const bool isMarked = word.size() > 1 && (word[0] == 'v' || word[0] == 'V');
    if (isMarked) word.remove_prefix(1);
    const auto digits = std::ranges::count_if(word, [](char c) { return c >= '0' && c <= '9'; }), dots = std::ranges::count(word, '.');
    // A number without a dot or a "v" doesn't count, so a name such as "canyon 2" keeps its
    // number.
    return digits && std::size_t(digits + dots) == word.size() && (dots || isMarked);
}

// Makes a title from a file name: "my_canyon-v1.2" is split into "my", "canyon" and "v1.2", loses
// the version and becomes "My canyon". Control characters are dropped without splitting a word.
static std::string cleanName(std::string_view name) {
    std::vector<std::string> words(1);
    for (const char c : name) {
        if (u8(c) < 0x20 || c == 0x7F) continue;
        if (c != ' ' && c != '_' && c != '-')
            words.back() += c;
        else if (!words.back().empty())
            words.emplace_back();
    }
    // The last word is empty if the name is empty or ends with a separator. After that, the
    // version is removed only if another word remains, so the name "v3" gives "V3" and not an
    // empty title.
    if (words.back().empty()) words.pop_back();
    if (words.size() > 1 && isVersion(words.back())) words.pop_back();
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
    if (!text.empty() && text[0] >= 'a' && text[0] <= 'z') text[0] = char(text[0] - 'a' + 'A');
    return text;
}

std::string LevelCutter::madeUpTitle(int number) const {
    constexpr std::size_t MostCharacters = 100;
    std::string name = m_pack && !m_pack->title.empty() ? m_pack->title : cleanName(Text_CutTo(m_report.patchStem, MostCharacters));
    if (name.empty()) name = "Imported";
    const std::string ending = " track " + std::to_string(number), title = Text_CutTo(name, MostCharacters) + ending;
    // A name that can't be part of a valid title is replaced as a whole, for example by "Imported
    // track 2".
    return Utf8_IsNormalizedTitle(title) ? title : "Imported" + ending;
}

// Looks the level up among the built-in tracks, but only if the settings name a key or the title
// is made up. Without a match, the track stays as it was.
void LevelCutter::identify(ImportedPackage& track, Bytes lev, const std::string& levSha256) const {
    std::string key = track.settings ? track.settings->trackKey : "", title;
    const bool isPlaceholder = track.titleSource == TitleSource::Placeholder;
    if ((key.empty() && !isPlaceholder) || !BuiltinTrack_Identify(lev, levSha256, key, title)) return;
    track.trackKey = key;
    if (!isPlaceholder) return;  // a title that wasn't made up stays
    track.title = title;
    track.titleSource = TitleSource::Registry;
}

// The title comes from the first source that has one: the settings, the table of known patches,
// the table of known levels, and last a made-up one.
ImportedPackage LevelCutter::describe(const FoundLevel& level, const TrackFilePair& files, int number) const {
    ImportedPackage track = {.cut = level.cut, .author = m_pack ? m_pack->author : "", .settings = settingsOf(level.cut, files)};
    if (track.settings && !track.settings->version.empty()) track.version = track.settings->version;
    if (track.settings && !track.settings->author.empty()) track.author = track.settings->author;

    const auto known = std::ranges::find_if(g_knownTracks.patchTitles, [&](const KnownPatchTitle& row) {
        return row.patchSha256 == m_report.patch.sha256 && row.archiveIndex == i32(level.cut.archiveIndex);
    });
    const std::string_view levelTitle = KnownTracks_Find(g_knownTracks.levelTitles, files.levSha256);
    if (track.settings && Utf8_IsNormalizedTitle(track.settings->title)) {
        track.title = track.settings->title;
        track.titleSource = TitleSource::Pack;
    } else if (known != g_knownTracks.patchTitles.end()) {
        // The row was found by patch and archive index, which is enough for the title. Its key and
        // author are used only if the level's digest matches too.
        const bool isSameLevel = known->levSha256 == files.levSha256;
        track.title = known->title;
        track.titleSource = TitleSource::KnownPatch;
        if (isSameLevel) track.trackKey = known->trackKey;
        if (isSameLevel && track.author.empty()) track.author = known->author;
        return track;
    } else if (!levelTitle.empty()) {
        track.title = levelTitle;
        track.titleSource = TitleSource::KnownLevel;
    } else
        track.title = madeUpTitle(number);
    identify(track, level.lev, files.levSha256);
    return track;
}

// Returns a reference, so the empty settings must be static to outlive the call.
static const PackTrackSettings& settingsOrNone(const ImportedPackage& track) {
    static const PackTrackSettings none;
    return track.settings ? *track.settings : none;
}

static std::string modesOf(const ImportedPackage& track) {
    const LevelCounts& counts = track.package->report.counts;
    const PackTrackSettings& settings = settingsOrNone(track);
    // Each letter must be in the level exactly once; a missing or a doubled one rules this mode
    // out.
    const bool hasLetters = std::ranges::all_of(counts.letters, [](u32 count) { return count == 1; });
    std::string modes = "Race TT";
    if (VerifiedPackage_CheckRaceMode(*track.package)) modes += " Arcade";
    if (counts.timeCrates && !settings.excludesRelic && CustomPackage_GetRelicTargets(*track.package)) modes += " Relic";
    if (hasLetters && !settings.excludesLetters) modes += " VEK";
    return modes;
}

// Returns an empty text if the track can be raced in laps. With checkpoints, the failed check
// itself is reported; without them, the level may be an arena: it has crystals, or 2 to 4 start
// positions and weapon crates.
static std::string lapRefusal(const VerifiedPackage& package) {
    constexpr u32 FewestStarts = 2, MostStarts = 4;  // start places of an arena
    const LevelCounts& counts = package.report.counts;
    std::string refusal;
    if (VerifiedPackage_CheckLapMode(package, &refusal)) return "";
    if (counts.checkpoints) return "Files failed checks: " + refusal;
    const bool isArena = counts.crystals || (counts.startPositions >= FewestStarts && counts.startPositions <= MostStarts && counts.weaponCrates);
    return isArena ? "Arena: not supported yet" : "Not a race track (no lap checkpoints)";
}

// Only a level from a file outside the archive is refused for having no finish gap, unless its
// pair of files is listed as one-lap terrain. `note` can be set although nothing is refused: a gap
// of 9000 exceeds 8192 and gives "Gap: 9000" with a second line.
static std::string finishRefusal(const ImportedPackage& track, std::string& note) {
    const LevelReport& report = track.package->report;
    const u32 gap = report.counts.finishGap;
    const bool hasOneLap = KnownTracks_IsPairOf(g_knownTracks.lapTerrainPairs, report.levSha256, report.vrmSha256);
    if (!track.cut.discFile.empty() && gap == LevelCounts::NoFinishGap && !hasOneLap) return "Course has no lap loop: its pack's code ends the race";
    if (gap > LongFinishGap) note = "Gap: " + std::to_string(gap) + (hasOneLap ? "\n1-lap finish" : "\nCheck finish");
    return "";
}

// A pair of files that wasn't offered yet is refused only if it would bring the total above the
// limit; reaching it exactly is allowed. Both digests must match for a duplicate, so the same
// level with other textures is a new track.
std::string LevelCutter::refusalOf(const TrackFilePair& files) const {
    const auto same = m_offered.find({files.levSha256, files.vrmSha256});
    if (same == m_offered.end()) return m_offeredBytes + files.levBytes + files.vrmBytes > MostOfferedBytes ? "Too much for one import" : "";
    const bool isUnused = std::ranges::find(g_knownTracks.unusedLevels, files.levSha256) != g_knownTracks.unusedLevels.end();
    return isUnused ? "This level was left unused in the adventure." : "Same track as " + same->second;
}

std::string LevelCutter::build(ImportedPackage& track, const FoundLevel& level) const {
    std::string error;
    const auto attempt = [&] {
        track.package = Refusal_Catch(&error, [&] { return XdeltaImport_BuildTrackPackage(track, level.lev, level.vrm, m_report.patch, m_report.sourceUrl); });
    };
    attempt();
    // A second attempt makes sense only if the settings contain laps, targets or a version, as
    // these are what it leaves out.
    if (track.package || !track.settings || !(track.settings->race.laps || track.settings->hasTargets || !track.settings->version.empty())) return error;
    // The key must be saved before the settings are reset, because `cut` would otherwise fall back
    // to a key made from the title.
    if (track.trackKey.empty()) track.trackKey = track.settings->trackKey;
    track.settings.reset();  // the settings may be wrong, so the second attempt is without them
    track.version = "1.0.0";
    attempt();
    return error;
}

ScanCandidate LevelCutter::cut(FoundLevel level, int number) {
    const TrackFilePair files = {Sha256_Hex(level.lev), Sha256_Hex(level.vrm), u32(level.lev.size()), u32(level.vrm.size())};
    ScanCandidate row = {.slot = i32(level.cut.archiveIndex), .track = describe(level, files, number)};
    ImportedPackage& track = row.track;
    const auto refuse = [&](const std::string& message) { return ScanCandidate_MakeRefusal(row.slot, track.title, message); };

    // This check needs only digests and sizes, so it comes before the package is built. The lap
    // and finish checks need the package's report and must follow `build`.
    if (const std::string refusal = refusalOf(files); !refusal.empty()) return refuse(refusal);
    if (const std::string error = build(track, level); !track.package) return refuse("Files failed checks: " + error);
    if (const std::string refusal = lapRefusal(*track.package); !refusal.empty()) return refuse(refusal);
    if (const std::string refusal = finishRefusal(track, row.gapNote); !refusal.empty()) return refuse(refusal);
    // The key comes from the track, then from its settings, and last from its title. A title that
    // gives no well-formed key leads to a refusal.
    row.trackKey = !track.trackKey.empty() ? track.trackKey : settingsOrNone(track).trackKey;
    if (row.trackKey.empty()) row.trackKey = TrackKey_FromTitle(track.title);
    if (!TrackKey_IsWellFormed(row.trackKey)) return refuse("No folder name fits this title");
    row.label = Text_CutTo(track.title, MostLabelCharacters);
    row.modes = modesOf(track);
    return row;
}

// The candidate must have its package, so call this before the row is moved into the report.
void LevelCutter::offer(const ScanCandidate& candidate) {
    const LevelReport& report = candidate.track.package->report;
    m_offered[{report.levSha256, report.vrmSha256}] = candidate.track.title;
    m_offeredBytes += report.levBytes + report.vrmBytes;
}
