// What solo seeds need to know of installed tracks.
#include "core/refusal.h"
#include "tracks/asks.h"
#include "tracks/import/track_installer.h"
#include "tracks/registry/registry_file.h"
#include "tracks/store/seed_descriptor.h"

#include <algorithm>

static constexpr std::size_t ShownCharacters = 40;

// Accepts 1 to 64 characters, the first of them a plain letter or digit: "1.0.0+b" passes, "-1"
// doesn't.
static bool isRevision(std::string_view version) {
    constexpr std::string_view Letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz", Others = "-._+";
    constexpr std::size_t Longest = 64;
    const auto isAllowed = [&](char c) { return Letters.find(c) != Letters.npos || Others.find(c) != Others.npos; };
    return !version.empty() && version.size() <= Longest && Letters.find(version[0]) != Letters.npos && std::ranges::all_of(version, isAllowed);
}

// A later scan of the store must find the same key, or solo seeds offer the track twice.
static std::string keyOf(const ScanCandidate& candidate) {
    // The key is looked up by the digests and sizes of both files and the title in the manifest.
    // The candidate's own key serves when that lookup returns nothing.
    const VerifiedPackage& package = *candidate.track.package;
    const LevelReport& files = package.report;
    const std::string known = SoloTracks_CanonicalTrackKey({files.levSha256, files.vrmSha256, files.levBytes, files.vrmBytes}, package.manifest.title);
    return known.empty() ? candidate.trackKey : known;
}

// Its refusals are half sentences, since XdeltaImport_BuildPublications puts the title and "is not
// on Play Solo: " before them.
static ImportedTrackNews newsOf(const ScanCandidate& candidate) {
    constexpr std::size_t LongestName = 128, LongestId = 64;
    constexpr i32 MostArchiveIndex = 4095, MostOfAnyArchive = 65535;
    const CustomPackageManifest& manifest = candidate.track.package->manifest;
    // The fixed parts take 9 bytes, so with version 1.0.0 a key may have up to 50 bytes before the
    // id exceeds 64.
    const std::string key = keyOf(candidate), id = "package/" + key + "/" + manifest.version;
    Refuse_If(candidate.track.author.size() > LongestName, "its author is longer than 128 bytes");
    Refuse_If(!isRevision(manifest.version) || id.size() > LongestId, "its track key and version do not fit a package id");
    Refuse_If(candidate.label.size() > LongestName, "its title is longer than 128 bytes");
    // The larger limit has to be tested first: slot 70000 exceeds both and gets the reason about
    // disc files, while 5000 fails the second test alone.
    Refuse_If(candidate.slot > MostOfAnyArchive, "a seed cannot name a track inside a disc file yet");
    Refuse_If(candidate.slot > MostArchiveIndex, "its BIGFILE index is out of range");
    const SeedDescriptor descriptor = SeedDescriptor_Of(*candidate.track.package, key);
    return {descriptor.key, descriptor.revision, manifest.uuid, descriptor.json, !descriptor.hasLaps};
}

void XdeltaImport_BuildPublications(const ScanReport& report, InstallOutcome& outcome) {
    std::string refused, needsLaps;  // sentences about the first refused track and the first track without a number of laps; the player reads only one
    for (const std::size_t i : outcome.installed) {
        const ScanCandidate& candidate = report.candidates[i];
        const std::string title = Text_CutTo(candidate.label, ShownCharacters);
        // Caught per track, so one refusal doesn't keep the others out of the news. The refused
        // track itself stays installed.
        try {
            outcome.news.push_back(newsOf(candidate));
            // The news is already stored at this point: a track without laps is still published,
            // and merely adds a hint.
            if (outcome.news.back().needsLaps && needsLaps.empty()) needsLaps = title + ": pick its laps in Play Solo";
        } catch (const std::exception& refusal) {
            if (refused.empty()) refused = title + " is not on Play Solo: " + refusal.what();
        }
    }
    // A refusal outranks the hint about laps, and the note stays empty if there is neither.
    outcome.note = refused.empty() ? needsLaps : refused;
}
