#include "tracks/store/package_music.h"

#include "core/refusal.h"
#include "tracks/store/package_files.h"
#include "tracks/store/verified_package.h"

#include <atomic>
#include <cerrno>
#include <limits>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

static const std::string s_folder = ".dedav-music";
static const std::string s_description = "source.json";
static constexpr u64 MostDescriptionBytes = 1024;
static constexpr std::size_t LongestPath = 32000;

std::string PackageMusic_Path(const std::string& packageFolder, const PackageMusic& music) {
    return packageFolder + "/" + s_folder + "/" + music.sha256 + ".sca";
}

static bool exists(const HeldFolder& folder, const std::string& name) {
    const PlatKind kind = folder.kind(name);
    Refuse_If(kind == PlatKind::Unknown, "Cannot inspect existing package revision");
    return kind != PlatKind::Missing;
}

bool PackageMusic_HasCompanion(const HeldFolder& package) { return exists(package, s_folder) && exists(PackageDir_Open(package, s_folder), s_description); }

static PackageMusic readMusic(const HeldFolder& folder, std::string_view pin) {
    const std::vector<u8> text = PackageFile_ReadBounded(folder, s_description, MostDescriptionBytes);
    const Json source = Json::parse(text);
    const Json &bytes = source.at("bytes"), &sha256 = source.at("sha256"), &mediaId = source.at("media_id");
    if (source.at("schema_version") != 1 || source.at("package_pin") != pin) return {};
    const bool isValid = mediaId.is_number_integer() && mediaId.get<i64>() > 0 && mediaId.get<i64>() <= std::numeric_limits<i32>::max() &&
                         bytes.is_number_integer() && sha256.is_string() && Hex64_IsLowerDigest(sha256.get<std::string>());
    if (!isValid) return {};
    PackageMusic music{{}, sha256, mediaId};
    music.archive = PackageFile_ReadBounded(folder, music.sha256 + ".sca", MostSoundArchiveBytes);
    if (music.archive.size() != bytes.get<u64>() || Sha256_Hex(music.archive) != music.sha256) return {};
    return music;
}

PackageMusic PackageMusic_ReadCompanion(const HeldFolder& package, std::string_view pin, std::string* error) {
    return Refusal_Catch(error, [&] { return exists(package, s_folder) ? readMusic(PackageDir_Open(package, s_folder), pin) : PackageMusic(); });
}

static PackageMusic readOrNone(const HeldFolder& folder, std::string_view pin) {
    return Refusal_Catch(nullptr, [&] { return readMusic(folder, pin); });
}

static void replaceFile(const HeldFolder& folder, const std::string& temporary, const std::string& name, Bytes data) {
    PackageFile_WriteNew(folder, temporary, data);
    Refuse_If(!folder.replace(temporary, name), "Package payload write/flush failed");
}

// The archive is written first, so that the description never names a missing file.
static void writeMusic(const HeldFolder& folder, std::string_view pin, const PackageMusic& music) {
    static std::atomic<u32> s_lastNumber;
    const std::string temporary = ".pending-" + std::to_string(Plat_ProcessId()) + "-" + std::to_string(++s_lastNumber);
    const Json source = {{"schema_version", 1}, {"package_pin", pin}, {"media_id", music.mediaId}, {"bytes", music.archive.size()}, {"sha256", music.sha256}};
    try {
        replaceFile(folder, temporary + ".sca", music.sha256 + ".sca", music.archive);
        replaceFile(folder, temporary + ".json", s_description, Bytes_Of(source.dump()));
    } catch (const std::exception&) {
        for (const char* ending : {".sca", ".json"}) folder.remove(temporary + ending);
        throw;
    }
}

class FolderLock {  // keeps other writers out of the folder
public:
    explicit FolderLock(const HeldFolder& folder) { Refuse_If(folder.lock(".lock", m_handle) != PlatLock::Held, "no lock"); }
    ~FolderLock() { Plat_LockClose(m_handle); }
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int m_handle;
};

static bool isSame(const PackageMusic& a, const PackageMusic& b) { return a.sha256 == b.sha256 && a.archive.size() == b.archive.size(); }

static MusicPublishing publish(const HeldFolder& package, std::string_view pin, const PackageMusic& music, std::string_view replacedSha256) {
    Refuse_If(PackageFile_ReadManifest(package, pin).file("sca"), "the package brings its own music");
    Refuse_If(!package.makeFolder(s_folder) && errno != EEXIST, "no folder");
    const HeldFolder folder = PackageDir_Open(package, s_folder);
    const FolderLock lock(folder);
    const PackageMusic present = readOrNone(folder, pin);
    const auto isThere = [&music](const PackageMusic& found) { return isSame(found, music) && found.mediaId == music.mediaId; };
    if (isThere(present)) return MusicPublishing::WasThere;
    if (!present.archive.empty() && !isSame(present, music) && present.sha256 != replacedSha256) return MusicPublishing::Refused;
    const bool written = Refusal_Catch(nullptr, [&] {
        writeMusic(folder, pin, music);
        return true;
    });
    if (written) return MusicPublishing::Published;
    return isThere(readOrNone(folder, pin)) ? MusicPublishing::WasThere : MusicPublishing::Refused;
}

MusicPublishing PackageStore_PublishRestoredMusic(const std::string& packageFolder, std::string_view pin, Bytes archive, std::string_view sha256, i32 mediaId,
                                                  std::string_view replacedSha256) {
    return Refusal_Catch(nullptr, [&] {
        const bool isValid = packageFolder.size() <= LongestPath && Hex64_IsLowerDigest(pin) && !archive.empty() && archive.size() <= MostSoundArchiveBytes &&
                             Hex64_IsLowerDigest(sha256) && mediaId >= 1 && Sha256_Hex(archive) == sha256;
        if (!isValid) return MusicPublishing::Refused;
        return publish(PinnedDirectory_Open(packageFolder), pin, {{archive.begin(), archive.end()}, std::string(sha256), mediaId}, replacedSha256);
    });
}

MusicPresence PackageStore_EnsureRestoredMusic(const std::string& packageFolder, std::string_view pin, u32 bytes, std::string_view sha256, i32 mediaId,
                                               std::string& otherSha256) {
    otherSha256.clear();
    const auto present = Refusal_Catch(nullptr, [&] { return PackageMusic_ReadCompanion(PinnedDirectory_Open(packageFolder), pin); });
    if (present.archive.empty()) return MusicPresence::Missing;
    const bool isWanted = present.archive.size() == bytes && (sha256.empty() ? present.mediaId == mediaId : present.sha256 == sha256);
    if (!isWanted) {
        otherSha256 = present.sha256;
        return MusicPresence::Missing;
    }
    if (present.mediaId == mediaId) return MusicPresence::Present;
    const bool updated = PackageStore_PublishRestoredMusic(packageFolder, pin, present.archive, sha256, mediaId) != MusicPublishing::Refused;
    return updated ? MusicPresence::MediaIdUpdated : MusicPresence::Missing;
}
