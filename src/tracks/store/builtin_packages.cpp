/*
 * Builds the package that comes with the program from its loose source files and stages it in the
 * store's inbox, unless the store already has a folder for its pin. CustomPackage_EnsureBuiltins
 * drives this: it checks the paths, installs if needed, then removes other revisions with the same
 * uuid. The steps below it report trouble by throwing a Refusal, which becomes a log line, the
 * caller's error text and a false result.
 */
#include "tracks/store/builtin_packages.h"

#include "core/files.h"
#include "core/log.h"
#include "core/refusal.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_store.h"

static constexpr std::size_t LongestAssetsPath = 31000, MostInputBytes = 16 << 20;

// Pin, manifest and presentation are empty, since this source tree doesn't have the track's files.
BuiltinPackage g_builtinPackage = {
    .uuid = "65e834d1-1a23-5cda-9f40-015607944855",
    .slug = "malgrim-vortex",
    .pin = "",
    .manifest = "",
    .presentation = "",
    .inputs = {{"lev", "MVortex Arcade All.lev"}, {"vrm", "MVortex Arcade All.vrm"}, {"sca", "MVortex Arcade All.sca"}, {"picture", "MVortex Picture.ctp"}}};

bool PackageStore_IsBuiltinPackageUuid(std::string_view uuid) { return uuid == g_builtinPackage.uuid; }

bool TrackPins_MatchKnownPair(std::string_view levSha256, std::string_view vrmSha256) {
    return KnownTracks_IsPairOf(g_knownTracks.venuePairs, levSha256, vrmSha256);
}

static PackageInput readInput(const std::string& folder, const BuiltinPackage::Input& input) {
    const std::string path = Path_Join(folder, input.fileName);
    if (!File_IsRegular(path)) throw Refusal("missing " + path);
    FileError reason;
    auto data = File_ReadLinked(path, MostInputBytes, &reason);
    // A file above the 16 MiB limit gives no data either, but it goes on to the next check, so
    // that it's refused for its size like an empty file and not as a failed read.
    if (!data && reason != FileError::TooLarge) throw Refusal("short read of " + path);
    if (!data || data->empty()) throw Refusal("unexpected size of " + path);
    return {std::string(input.role), std::move(*data)};
}

static void install(const std::string& assets, const std::string& sources) {
    std::vector<PackageInput> inputs;
    for (const BuiltinPackage::Input& input : g_builtinPackage.inputs) inputs.push_back(readInput(sources, input));
    const std::string_view presentation = g_builtinPackage.presentation;
    inputs.push_back({"presentation", {presentation.begin(), presentation.end()}});
    const PackageHolder package = VerifiedPackage_Build(g_builtinPackage.manifest, g_builtinPackage.pin, std::move(inputs));
    std::string refusal;
    if (PackageStore_StageIntoInbox(*package, assets, &refusal) == Publishing::Failed) throw Refusal(refusal);
}

static void removeOtherRevisions(const std::string& assets) {
    std::vector<std::string> others;
    PackageScan scan;
    scan.visit = [](const InstalledRevisionRecord&) {};
    // The filter only notes the pins, and the removal starts after the scan, so the store doesn't
    // change while it's being walked. A revision without a manifest is left alone, since its uuid
    // can't be compared.
    scan.filter = [&others](const std::string& pin, const CustomPackageManifest* manifest) {
        if (manifest && PackageStore_IsBuiltinPackageUuid(manifest->uuid) && pin != g_builtinPackage.pin) others.push_back(pin);
        return false;
    };
    if (!PackageStore_Scan(PackageStore_Folder(assets), scan)) return;
    for (const std::string& pin : others) PackageStore_RemovePackage(assets, pin);
}

bool CustomPackage_EnsureBuiltins(const std::string& assets, std::string* error) {
    std::string refusal;
    const bool done = Refusal_Catch(&refusal, [&] {
        Refuse_If(assets.empty() || assets.size() > LongestAssetsPath, "no assets directory");
        const std::string sources = Path_Join(assets, "tracks/" + std::string(g_builtinPackage.slug));
        if (!Dir_Exists(sources)) return true;
        // If the installation throws, the removal below isn't reached, so a failed update leaves
        // the older revisions in the store.
        if (!Dir_Exists(PackageStore_PackageFolder(assets, g_builtinPackage.pin))) install(assets, sources);
        removeOtherRevisions(assets);
        return true;
    });
    const std::string slug(g_builtinPackage.slug);
    if (!done) ApLog_Print("[CustomTracks] built-in %s not in the store: %s\n", slug.c_str(), refusal.c_str());
    if (error) *error = done ? "" : slug + ": " + refusal;
    return done;
}
