/*
 * Exports one installed package as a custom_tracks YAML entry, to a file or to the clipboard.
 * exportTrack runs the steps: describe verifies the package and makes its descriptor,
 * withChosenLaps supplies published laps if the package has none, addRelicRace completes or
 * rejects the result, and yamlOf turns it into text. Nothing is saved or copied before these have
 * succeeded. A failing step throws Refused, whose text becomes the player's message.
 */
#include "solo/track_yaml.h"
#include "psx/disc/assets.h"
#include "renderer/window_services.h"
#include "solo/package_offer.h"
#include "solo/relic_pairs.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/solo_folder.h"
#include "tracks/store/package_store.h"
#include "tracks/store/seed_descriptor.h"

#include <cstring>

using nlohmann::json;

namespace {

struct Refused {
    std::string message;
};

SeedDescriptor describe(const std::string& package) {
    std::string error;
    const PackageHolder held = PackageFolder_LoadVerified(PackageStore_PackageFolder(Assets_GetDir(), package), package, &error);
    if (!held) throw Refused{error};
    const LevelReport& report = held->report;
    const TrackFilePair files = {report.levSha256, report.vrmSha256, report.levBytes, report.vrmBytes};
    try {
        // Other exceptions become Refused here, because SoloYaml_ExportCustomTracks catches
        // nothing else.
        return SeedDescriptor_Of(*held, SoloTracks_CanonicalTrackKey(files, held->manifest.title));
    } catch (const std::exception& refusal) { throw Refused{refusal.what()}; }
}

json withChosenLaps(const SeedDescriptor& seed, const json& descriptor) {
    const std::string build = SoloFolder_BuildText(SoloFolder_FilesOf(descriptor));
    // The track may be published under its plain name or the longer one used beside another build.
    // The first file whose laps can be carried over wins.
    for (const std::string& name : {SoloFolder_DescriptorFileName(seed.key, seed.revision), SoloFolder_BesideFileName(seed.key, seed.revision, build)}) {
        const json published = SoloFolder_ReadDescriptor(SoloFolder::Tracks, name);
        // As in renewTrack, an entry with relic targets counts only for the package with the same
        // uuid.
        if (Json_Member(published, "relic_targets").is_object() && Json_Text(published, "uuid") != Json_Text(descriptor, "uuid")) continue;
        if (json carried = SoloFolder_CarryLaps(published, descriptor); !carried.is_null()) return carried;
    }
    throw Refused{"This copy has no lap count for export. Use Play Solo's lap controls if they appear for this copy."};
}

void addRelicRace(const SeedDescriptor& seed, json& descriptor) {
    RelicReview review = SoloTracks_AddRelicFiles(descriptor, SoloTracks_LoadRelicPairs());
    if (review.outcome == RelicRace::None) return;
    const bool isRefused = review.outcome == RelicRace::IsRelicRace;
    if (review.outcome == RelicRace::Added)
        review.note += SoloTracks_ChooseRelicRevision(descriptor, SoloInstalls_RelicHolders(Assets_GetDir(), descriptor), "");
    // Logged before the throw, because the player's message leaves out the review's note.
    Solo_Log("export of " + seed.key + ' ' + seed.revision + (isRefused ? " refused: " : ": ") + review.note);
    if (isRefused) throw Refused{"This is a Relic Race file. Export the track's race version: it carries the Relic Race too."};
}

// JSON is valid YAML except for a few characters.
std::string yamlValue(const json& value) {
    // dump leaves these four characters unescaped. They can occur only inside strings, where the
    // escape means the same. The loop ends because no escape contains the character it replaces.
    constexpr const char* Escapes[][2] = {{"\x7F", "\\u007f"}, {"\xC2\x85", "\\u0085"}, {"\xE2\x80\xA8", "\\u2028"}, {"\xE2\x80\xA9", "\\u2029"}};
    std::string text = value.dump();
    for (const auto& [character, escape] : Escapes)
        for (std::size_t at; (at = text.find(character)) != text.npos;) text.replace(at, std::strlen(character), escape);
    return text;
}

std::string yamlOf(json descriptor) {
    descriptor["track_key"] = Json_Member(descriptor, "content_id");
    descriptor.erase("content_id");
    std::string text = "custom_tracks:\n  - {";
    // Only the first member follows a '{' and so gets no comma; a dumped value does not end in
    // one.
    for (const auto& [name, value] : descriptor.items()) text += (text.ends_with('{') ? "" : ",\n     ") + name + ": " + yamlValue(value);
    return text + "}\n";
}

std::string save(const SeedDescriptor& seed, const std::string& package, const std::string& yaml) {
    std::string name = SoloFolder_DescriptorFileName(seed.key, seed.revision), message;
    // Cuts five characters, the length of ".json"; on an empty name the subtraction would wrap.
    // Adding the package keeps exports with the same key and revision apart.
    if (!name.empty()) name = name.substr(0, name.size() - 5) + '-' + package + ".yaml";
    if (!SoloFolder_WriteDescriptor("exports", name, yaml, &message)) throw Refused{message};
    const std::string path = Solo_SoloPath("exports/" + name);
    Solo_Log("saved custom_tracks YAML to " + path);
    return "Saved to: " + path;
}

std::string exportTrack(const std::string& package, bool toFile) {
    const SeedDescriptor seed = describe(package);
    json descriptor = json::parse(seed.json);
    if (!seed.hasLaps) descriptor = withChosenLaps(seed, descriptor);
    addRelicRace(seed, descriptor);
    const std::string yaml = yamlOf(std::move(descriptor));
    if (toFile) return save(seed, package, yaml);
    if (!Clipboard_SetText(yaml.c_str())) throw Refused{"Could not copy YAML."};
    return "Verified custom_tracks YAML copied.";
}

}  // namespace

bool SoloYaml_ExportCustomTracks(const std::string& package, bool toFile, std::string& message) {
    try {
        message = exportTrack(package, toFile);
        return true;
    } catch (const Refused& refused) {
        message = refused.message;
        return false;
    }
}
