/*
 * Downloads racers by following digests: the list gives the size and digest of a racer's manifest,
 * and the manifest names the other files. The manifest is therefore fetched and checked before a
 * portrait or an installation. Portraits are also cached on disk, under a name that depends on the
 * manifest's digest.
 */
#include "tracks/service/racer_downloads.h"

#include "core/files.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "core/text.h"
#include "tracks/registry/racer_store.h"
#include "tracks/service/service_http.h"

#include <cstring>

static constexpr std::size_t MostRacersListed = 256, MostListBytes = 1 << 20, MostPortraitBytes = 4096;

static std::vector<u8> fetch(const std::string& path, std::size_t limit) {
    return TrackService_HttpGet(Publisher::RawFileHost, std::string(Publisher::RacerPath) + path, limit);
}

static std::vector<u8> fetchFile(const NativeRacerCatalogueEntry& racer, const std::string& name, std::size_t limit) {
    // The folder and the name are encoded separately, so a slash inside one of them doesn't start
    // another path part.
    return fetch("racers/" + Url_PercentEncode(racer.folder) + "/" + Url_PercentEncode(name), limit);
}

static std::string textOf(const std::vector<u8>& data) { return {data.begin(), data.end()}; }

std::vector<NativeRacerCatalogueEntry> RacerDownload_FetchList() {
    const std::string text = textOf(fetch("index.json", MostListBytes));
    try {
        return RacerList_Parse(text, MostRacersListed);
    } catch (const std::exception& failure) { throw Refusal(std::string("The racer list is unreadable: ") + failure.what()); }
}

// Fills `manifest` and also returns the text as downloaded, because the installation hands on the
// text that the digest was checked against.
static std::string fetchManifest(const NativeRacerCatalogueEntry& racer, RacerManifest& manifest) {
    const std::string text = textOf(fetchFile(racer, "racer.json", MostRacerManifestBytes));
    // The cheap comparison of sizes comes first; the digest is calculated only if they agree.
    const bool isListed = text.size() == racer.manifestBytes && Sha256Hex_Equals(racer.manifestSha256, Sha256_Hex(Bytes_Of(text)));
    Refuse_If(!isListed, "racer.json does not match the racer list.");
    try {
        manifest = RacerManifest_Parse(text);
    } catch (const std::exception& failure) { throw Refusal(std::string("racer.json: ") + failure.what()); }
    // The digest proves only that the list means this file, so the id is compared as well.
    Refuse_If(manifest.id != racer.id, "racer.json is for another racer.");
    return text;
}

// Empty if the id or digest has characters that aren't safe in a path.
static std::string cacheFileOf(const NativeRacerCatalogueEntry& racer, const std::string& cacheFolder) {
    static constexpr std::string_view Digits = "0123456789abcdefABCDEF", IdDigits = "0123456789abcdefABCDEF-";
    // With part of the digest in the name, a changed manifest leads to another cache file, and an
    // old portrait isn't shown for it. Id "ab-12" and a digest starting with "0123456789abcdef"
    // give "ab-12-0123456789abcdef.bin".
    const std::string digest = racer.manifestSha256.substr(0, 16);
    const bool isPlain = racer.id.find_first_not_of(IdDigits) == racer.id.npos && digest.find_first_not_of(Digits) == digest.npos;
    return isPlain ? Path_Join(cacheFolder, racer.id + "-" + digest + ".bin") : "";
}

RacerPortrait RacerDownload_FetchPortrait(const NativeRacerCatalogueEntry& racer, const std::string& cacheFolder) {
    const std::string cache = cacheFileOf(racer, cacheFolder);
    // A cached picture is returned without network access, not even for the manifest.
    if (const auto portrait = RacerPortrait_ReadFile(cache)) return *portrait;
    RacerManifest manifest;
    fetchManifest(racer, manifest);
    const std::vector<u8> data = fetchFile(racer, manifest.portrait.name, MostPortraitBytes);
    const auto portrait = RacerPortrait_Read(data);
    // The data must be readable as a portrait and match the digest before it's saved, so a damaged
    // download doesn't get into the cache.
    Refuse_If(!portrait || !Sha256Hex_Equals(manifest.portrait.sha256, Sha256_Hex(data)), "the portrait does not match racer.json");
    if (!cache.empty() && Dir_CreateParents(cache)) File_WriteWhole(cache, data);  // may fail: then the picture is fetched again the next time
    return *portrait;
}

// The files are collected in memory before the store is called, so a failed download throws before
// the racers folder is touched.
void RacerDownload_Install(const NativeRacerCatalogueEntry& racer, const std::string& racersFolder) {
    RacerManifest manifest;
    RacerDownload download;
    download.manifest = fetchManifest(racer, manifest);
    download.model = fetchFile(racer, manifest.model.name, MostRacerModelBytes);
    download.portrait = fetchFile(racer, manifest.portrait.name, MostPortraitBytes);
    // Voices are optional: one listed with 0 bytes isn't requested, and its place in `download`
    // stays empty.
    for (int i = 0; i < 2; ++i)
        if (manifest.voices[i].bytes) download.voices[i] = fetchFile(racer, manifest.voices[i].name, MostRacerVoiceBytes);
    RacerStore_Install(racersFolder, racer.folder, download);
}
