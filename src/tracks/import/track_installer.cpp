/*
 * Installs the chosen tracks of a scan: new names are applied first, then each offerable choice is
 * written as a package, as original files, or both. All names are settled before the first write,
 * so a name that is refused leaves the disk as it was. A refusal on the way ends the loop, and its
 * text lands in the outcome beside the indexes that were already recorded. The package step also
 * looks for older copies of the same track and retires them once the new one is in place.
 */
#include "tracks/import/track_installer.h"

#include "core/files.h"
#include "core/job.h"
#include "core/refusal.h"
#include "core/utf8.h"
#include "tracks/import/older_copies.h"
#include "tracks/import/original_files.h"
#include "tracks/import/track_package.h"
#include "tracks/store/package_store.h"
#include "tracks/store/track_title.h"

// The title is part of the package, so a new name means building the package again from its own
// LEV and VRM. The work is done on a copy of the track, and a refusal at any step leaves the
// candidate unchanged.
void XdeltaImport_RenameCandidate(const ScanReport& report, ScanCandidate& candidate, const std::string& name) {
    constexpr std::size_t LongestName = 128;
    Refuse_If(!candidate.isOfferable(), "No such track");
    Refuse_If(name.empty() || name.size() > LongestName, "Use 1 to 128 characters");
    Refuse_If(!Utf8_IsNormalizedTitle(name), "This name cannot be used");
    // Returning here also keeps titleSource, so retyping the same title doesn't mark it as the
    // player's.
    if (name == candidate.track.title) return;

    ImportedPackage track = candidate.track;
    track.title = name;
    track.titleSource = TitleSource::Player;
    // The track's own key wins, then the key from its settings, then one made from the new name. A
    // key made from the name goes into candidate.trackKey alone, not into the metadata of the
    // package.
    std::string key = track.trackKey.empty() && track.settings ? track.settings->trackKey : track.trackKey;
    if (key.empty()) key = TrackKey_FromTitle(name);
    Refuse_If(!TrackKey_IsWellFormed(key), "No folder name fits this name");
    const Bytes lev = candidate.track.package->file("lev"), vrm = candidate.track.package->file("vrm");
    std::string error;
    track.package = Refusal_Catch(&error, [&] {
        return XdeltaImport_BuildTrackPackage(track, {lev.begin(), lev.end()}, {vrm.begin(), vrm.end()}, report.patch, report.sourceUrl);
    });
    if (!track.package) throw Refusal(Text_CutTo("Files failed checks: " + error, 80));
    candidate.track = std::move(track);
    candidate.label = name;
    candidate.trackKey = key;
}

// An empty name passes untouched. The first refused name throws, but names applied before it stay
// changed in the report.
static void applyNames(ScanReport& report, const std::vector<InstallChoice>& choices) {
    constexpr std::size_t ShownBytes = 40;
    for (const InstallChoice& choice : choices) {
        std::string refusal;
        const bool isNamed = choice.name.empty() || Refusal_Catch(&refusal, [&] {
                                 XdeltaImport_RenameCandidate(report, report.candidates[choice.candidate], choice.name);
                                 return true;
                             });
        if (!isNamed) throw Refusal("Name \"" + std::string(Utf8_Cut(choice.name, ShownBytes)) + "\": " + refusal);
    }
}

// A copy counts as replaced if its removal worked or if its folder is gone anyway. One that could
// be neither removed nor found missing is left out of both counts.
static void retire(const std::string& assets, const OlderCopy& copy, const ScanCandidate& candidate, InstallOutcome& outcome) {
    const CustomPackageManifest& fresh = candidate.track.package->manifest;
    if (copy.isKept)
        ++outcome.keptCopies;
    else if (PackageStore_RemovePackage(assets, copy.pin) || Plat_Stat(PackageStore_PackageFolder(assets, copy.pin)).kind == PlatKind::Missing)
        outcome.replaced.push_back({copy.trackKey, copy.version, fresh.uuid, fresh.version});
}

static void installPackage(const ScanReport& report, const ScanCandidate& candidate, const std::string& assets, InstallOutcome& outcome) {
    const VerifiedPackage& package = *candidate.track.package;
    std::string refusal;
    // Throws before the older copies are looked up, so a failed staging doesn't cost the player
    // the copy that is there.
    if (PackageStore_StageIntoInbox(package, assets, &refusal) == Publishing::Failed) throw Refusal(candidate.label + ": " + refusal);
    // Makes the package the newest copy, since solo seeds use the newest of several copies.
    Plat_Touch(Path_Join(PackageStore_PackageFolder(assets, package.manifest.pin), "manifest.json"));
    for (const OlderCopy& copy : XdeltaImport_FindOlderCopies(assets, report, candidate)) retire(assets, copy, candidate, outcome);
}

static void installOriginals(const ScanReport& report, const ScanCandidate& candidate, const std::string& assets) {
    constexpr std::size_t DigestStart = 12;
    // With a digest that starts with 0123456789ab and slot 9, the name is xdelta-0123456789ab-9.
    const std::string name = "xdelta-" + report.patch.sha256.substr(0, DigestStart) + "-" + std::to_string(candidate.slot);
    XdeltaImport_WriteOriginals(assets, candidate.trackKey, name, candidate.track.package->file("lev"), candidate.track.package->file("vrm"));
}

InstallOutcome XdeltaImport_InstallCandidates(ScanReport& report, const std::vector<InstallChoice>& choices, const std::string& assets, int targets) {
    InstallOutcome outcome;
    Refusal_Catch(&outcome.failure, [&] {
        applyNames(report, choices);
        for (const InstallChoice& choice : choices) {
            if (Job_IsStopped()) break;  // the program ends: installed tracks stay
            const ScanCandidate& candidate = report.candidates[choice.candidate];
            if (!candidate.isOfferable()) continue;
            if (targets & ImportPackages) installPackage(report, candidate, assets, outcome);
            if (targets & ImportOriginals) installOriginals(report, candidate, assets);
            // Reached after all requested targets have succeeded, so a choice that was skipped or
            // failed has no index here.
            outcome.installed.push_back(choice.candidate);
        }
        return true;
    });
    const std::size_t count = outcome.installed.size();
    // Two installed tracks and the failure "Oval: disk full" give "Installed 2, then Oval: disk
    // full".
    if (count && !outcome.failure.empty()) outcome.failure = "Installed " + std::to_string(count) + ", then " + outcome.failure;
    return outcome;
}
