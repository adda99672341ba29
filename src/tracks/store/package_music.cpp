/*
 * Keeps music that was fetched later in a folder of its own inside the installed package: an
 * archive named after its digest, and a small JSON description that ties it to the package's pin.
 * Reading starts at the description and then checks the archive against it; an empty archive in
 * the result means that there is no usable music. Publishing checks its arguments, takes a lock,
 * reads what is there and only then decides whether to write. The ensuring function reads first,
 * and publishes again only to correct a media number.
 */
#include "tracks/store/package_music.h"

#include "core/files.h"
#include "core/refusal.h"
#include "tracks/store/package_files.h"
#include "tracks/store/verified_package.h"

#include <limits>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

static const std::string s_folder = ".dedav-music/", s_description = "source.json";
static constexpr u64 MostDescriptionBytes = 1024;
static constexpr std::size_t LongestPath = 32000;

static std::string pathOf(const std::string& package, const std::string& name) { return Path_Join(package, s_folder + name); }
std::string PackageMusic_Path(const std::string& packageFolder, const PackageMusic& music) { return pathOf(packageFolder, music.sha256 + ".sca"); }
// Looks only for the description, so an archive without one counts as no music.
bool PackageMusic_HasCompanion(const std::string& package) { return Plat_Stat(pathOf(package, s_description)).kind != PlatKind::Missing; }

static PackageMusic readMusic(const std::string& package, std::string_view pin) {
    const std::vector<u8> text = PackageFile_ReadBounded(package, s_folder + s_description, MostDescriptionBytes);
    const Json source = Json::parse(text);
    const Json &bytes = source.at("bytes"), &sha256 = source.at("sha256"), &mediaId = source.at("media_id");
    if (source.at("schema_version") != 1 || source.at("package_pin") != pin) return {};
    // The number must fit in an i32 before it is converted, and the digest is checked before it
    // becomes part of a file name.
    const bool isValid = mediaId.is_number_integer() && mediaId.get<i64>() > 0 && mediaId.get<i64>() <= std::numeric_limits<i32>::max() &&
                         bytes.is_number_integer() && sha256.is_string() && Hex64_IsLowerDigest(sha256.get<std::string>());
    if (!isValid) return {};
    PackageMusic music{{}, sha256, mediaId};
    music.archive = PackageFile_ReadBounded(package, s_folder + music.sha256 + ".sca", MostSoundArchiveBytes);
    // A wrong size already decides the matter, so the digest is computed only for an archive of
    // the described length.
    if (music.archive.size() != bytes.get<u64>() || Sha256_Hex(music.archive) != music.sha256) return {};
    return music;
}

PackageMusic PackageMusic_ReadCompanion(const std::string& package, std::string_view pin) {
    return Refusal_Catch(nullptr, [&] { return PackageMusic_HasCompanion(package) ? readMusic(package, pin) : PackageMusic(); });
}

// The archive is written first, so that the description doesn't name a missing file.
static bool writeMusic(const std::string& package, std::string_view pin, const PackageMusic& music) {
    // These members must stay in step with `readMusic`, which drops the music if one is missing or
    // has another pin or schema version.
    const Json source = {{"schema_version", 1}, {"package_pin", pin}, {"media_id", music.mediaId}, {"bytes", music.archive.size()}, {"sha256", music.sha256}};
    // If the archive can't be written, the earlier description stays, and different earlier music
    // still has its own file, since the digest is in the name.
    return File_WriteWhole(PackageMusic_Path(package, music), music.archive) == FileError::None &&
           File_WriteTextWhole(pathOf(package, s_description), source.dump()) == FileError::None;
}

// Leaves out `mediaId`, so that a wrong number can be told from different music.
static bool isSame(const PackageMusic& a, const PackageMusic& b) { return a.sha256 == b.sha256 && a.archive.size() == b.archive.size(); }

static MusicPublishing publish(const std::string& package, std::string_view pin, const PackageMusic& music, std::string_view replacedSha256) {
    Refuse_If(PackageFile_ReadManifest(package, pin).file("sca"), "the package brings its own music");
    const std::string lockPath = pathOf(package, ".lock");
    LockFile lock;
    // The lock file lies in the music's folder, so the folder is created first. The present music
    // is read only under the lock, so that the decision below still holds when writing.
    Refuse_If(!Dir_CreateParents(lockPath) || lock.open(lockPath, true) != PlatLock::Held, "no lock");
    const PackageMusic present = PackageMusic_ReadCompanion(package, pin);
    if (isSame(present, music) && present.mediaId == music.mediaId) return MusicPublishing::WasThere;
    // If A is present and B is offered, `replacedSha256` must be A. Damaged music reads as empty
    // and is overwritten without it, and so is the same music with another number.
    if (!present.archive.empty() && !isSame(present, music) && present.sha256 != replacedSha256) return MusicPublishing::Refused;
    return writeMusic(package, pin, music) ? MusicPublishing::Published : MusicPublishing::Refused;
}

MusicPublishing PackageStore_PublishRestoredMusic(const std::string& packageFolder, std::string_view pin, Bytes archive, std::string_view sha256, i32 mediaId,
                                                  std::string_view replacedSha256) {
    return Refusal_Catch(nullptr, [&] {
        // The digest of the whole archive comes last, after the cheap checks.
        const bool isValid = packageFolder.size() <= LongestPath && Hex64_IsLowerDigest(pin) && !archive.empty() && archive.size() <= MostSoundArchiveBytes &&
                             Hex64_IsLowerDigest(sha256) && mediaId >= 1 && Sha256_Hex(archive) == sha256;
        if (!isValid) return MusicPublishing::Refused;
        return publish(packageFolder, pin, {{archive.begin(), archive.end()}, std::string(sha256), mediaId}, replacedSha256);
    });
}

MusicPresence PackageStore_EnsureRestoredMusic(const std::string& packageFolder, std::string_view pin, u32 bytes, std::string_view sha256, i32 mediaId,
                                               std::string& otherSha256) {
    otherSha256.clear();
    const auto present = PackageMusic_ReadCompanion(packageFolder, pin);
    if (present.archive.empty()) return MusicPresence::Missing;
    // Without a digest, only the size and the media number identify the music.
    const bool isWanted = present.archive.size() == bytes && (sha256.empty() ? present.mediaId == mediaId : present.sha256 == sha256);
    if (!isWanted) {
        otherSha256 = present.sha256;
        return MusicPresence::Missing;
    }
    if (present.mediaId == mediaId) return MusicPresence::Present;
    // Only reached with a digest that matches, so `publish` sees the same music and needs no
    // `replacedSha256`. `WasThere` is a success too.
    const bool updated = PackageStore_PublishRestoredMusic(packageFolder, pin, present.archive, sha256, mediaId) != MusicPublishing::Refused;
    return updated ? MusicPresence::MediaIdUpdated : MusicPresence::Missing;
}
