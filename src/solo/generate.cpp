/*
 * Turns a request for a seed, a YAML export or a track list into generator arguments and starts
 * the job. Seeds and exports for one or several players check `canBegin`, build their arguments
 * and end in `run`, which adds options and tracks. The track list and the ready YAML go through
 * `StartTrackPublication` instead. Unusable player entries and files that can't be read or written
 * are stored with `SoloJob_Fail` and still return true, so callers learn of them from the job
 * state.
 */
#include "solo/generate.h"
#include "core/files.h"
#include "psx/disc/assets.h"
#include "solo/options.h"
#include "solo/preparation.h"
#include "solo/publication.h"
#include "solo/runtime_job.h"
#include "solo/runtime_process.h"
#include "solo/track_list.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using nlohmann::json;
using Arguments = std::vector<std::string>;

namespace {

bool canBegin() { return Solo_GetJobState() != SoloJobState::Running && !Solo_IsPreparationPending() && !Solo_IsDescriptorPublicationPending(); }

const char* commandOf(JobKind kind) { return kind == JobKind::Export ? "export-room-yaml" : "generate"; }

void append(Arguments& arguments, const Arguments& more) { arguments.insert(arguments.end(), more.begin(), more.end()); }

bool addOptions(Arguments& arguments) {  // false: the file with the options could not be written
    constexpr std::size_t LongestInline = 4096;
    const Arguments settings = SoloOptions_Settings();
    const std::string text = json(settings).dump();
    // A long list goes into a file to keep the command line short. The length is that of the JSON
    // text with its quotes and commas: 4096 bytes still go inline, 4097 do not.
    if (text.size() > LongestInline) return SoloJob_AddJsonFileArgument(text, "options", "--set-file", JobFile::Options, arguments);
    for (const std::string& setting : settings) append(arguments, {"--set", setting});
    return true;
}

void addTracks(Arguments& arguments, bool always) {
    Arguments choices;
    bool isChanged = false;
    for (i32 i = 0; i < Solo_GetTrackCount(); ++i) {
        const SoloTrackEntry& track = *Solo_GetTrackEntry(i);
        // These neither count as a change nor get an argument.
        if (track.needsLaps) continue;
        isChanged |= track.start != track.runtimeStart;
        if (track.start != TrackStart::Out) append(choices, {"--track", track.id});
        if (track.start == TrackStart::OwnPad) append(choices, {"--guarantee", track.id});
    }
    if (!always && !isChanged) return;
    // Sent even if no track follows, which tells a page with all tracks out from an unchanged one.
    // For tracks a (`Out`), b (`OwnPad`) and c (another start) the result is --tracks-page --track
    // b --guarantee b --track c.
    arguments.push_back("--tracks-page");
    append(arguments, choices);
}

bool run(JobKind kind, Arguments arguments, bool withOptions, bool withTracks) {
    if (withOptions && !addOptions(arguments)) {
        SoloJob_Fail("option", "Could not save the selected options. Check free space and folder permissions.");
        return true;
    }
    // An export gets its tracks page in any case; a seed for one player gets it only after a
    // change.
    addTracks(arguments, withTracks || kind == JobKind::Export);
    if (SoloJob_Start(kind, std::move(arguments), kind == JobKind::Generate ? GenerateMs : UsualJobMs)) return true;
    // The job did not start, so nothing will read the argument files written for it.
    SoloJob_CleanupFiles();
    return false;
}

bool startYamlJob(JobKind kind, const SoloSeedRequest& request) {
    if (request.yaml.empty() || !canBegin()) return false;
    Arguments arguments = {commandOf(kind), "--yaml", request.yaml, "--assets", Assets_GetDir()};
    SoloProcess_AddOption(arguments, "--name", request.name);
    if (!request.preset.empty()) append(arguments, {"--preset", request.preset, "--stamp-requires"});
    return run(kind, std::move(arguments), request.withOptions, false);
}

bool areComplete(const std::vector<SoloSeedPlayer>& players) {
    for (auto player = players.begin(); player != players.end(); ++player) {
        const auto hasSameName = [&](const SoloSeedPlayer& other) { return other.name == player->name; };
        // Compares a player with the ones before it, not with itself: for A, B, A the third finds
        // the first and the list is refused. Upper and lower case count as different.
        if (player->name.empty() || player->yaml.empty() || std::any_of(players.begin(), player, hasSameName)) return false;
    }
    return true;
}

bool fail(const char* kind, const char* message) {
    SoloJob_Fail(kind, message);
    return true;
}

}  // namespace

bool SoloGenerate_Generate(const SoloSeedRequest& request) { return startYamlJob(JobKind::Generate, request); }
bool SoloGenerate_ExportRoomYaml(const SoloSeedRequest& request) { return startYamlJob(JobKind::Export, request); }

bool SoloGenerate_StartPlayersJob(bool isExport, const std::vector<SoloSeedPlayer>& players, bool withOptions) {
    constexpr std::size_t LongestYaml = 4 << 20;
    if (!canBegin() || players.size() < 2 || players.size() > 4) return false;
    if (!areComplete(players)) return fail("player", "Enter a different name and choose a YAML for every player.");
    json list = json::array();
    for (const SoloSeedPlayer& player : players) {
        const auto yaml = File_ReadWhole(player.yaml, LongestYaml);
        if (!yaml) return fail("yaml", "Could not open the selected YAML.");
        // Takes the text of the YAML, not its path as the jobs for one player do.
        list.push_back({{"name", player.name}, {"yaml", std::string(yaml->begin(), yaml->end())}});
    }
    const JobKind kind = isExport ? JobKind::Export : JobKind::Generate;
    Arguments arguments = {commandOf(kind), "--assets", Assets_GetDir()};
    // `dump` throws by default on invalid UTF-8, which a player's file may contain; `replace`
    // writes a substitute character instead.
    const std::string text = list.dump(-1, ' ', false, json::error_handler_t::replace);
    if (!SoloJob_AddJsonFileArgument(text, "players", "--players-file", JobFile::Players, arguments))
        return fail("player", "Could not save the player settings. Check free space and folder permissions.");
    return run(kind, std::move(arguments), withOptions, true);
}

bool SoloGenerate_ListTracks(const std::string& yaml) {
    Arguments arguments = {"tracks", "--assets", Assets_GetDir()};
    if (!yaml.empty()) append(arguments, {"--yaml", yaml});
    return StartTrackPublication(std::move(arguments), JobKind::Tracks);
}

bool SoloGenerate_ExportReadyYaml() {
    // Divided by 960 these are 190, 145 and 105 seconds, so 3:10, 2:25 and 1:45.
    constexpr const char* TargetTimes = "[182400,139200,100800]";  // relic times of Malgrim Vortex: sapphire, gold and platinum; 960 = 1 second
    return StartTrackPublication({"export-ready-yaml", TargetTimes, "--assets", Assets_GetDir()}, JobKind::Export);
}
