// Definitions that all parts of the updater share, for example results, versions, names of release archives, and the places of an update's files on the disk.
#pragma once
#include "core/types.h"
#include "core/version.h"
#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class UpdateResult {
    Ok,
    KeyUnusable,
    SignatureMalformed,
    OtherKey,
    ManifestNotSigned,
    CommentNotSigned,
    ManifestMalformed,
    OtherRelease,
    NotNewer,
    ArchiveChanged,
    ArchiveRefused,
    TooLarge,
    FileFailed,
    StagedFileChanged,
    NotRestored  // some previous files could not be restored: the next start tries again
};
const char* UpdateFiles_ResultText(UpdateResult result);

// largest size, in bytes, of the archive and of each file that an update installs; `MostUpdateFiles`: of all files in the archive together
inline constexpr std::size_t MostUpdateFile = 64 << 20;
inline constexpr std::size_t MostUpdateFiles = 256 << 20;

struct BuildVersion {
    VersionParts parts;
    bool isPreRelease;
};
bool UpdateFiles_IsReleaseTag(std::string_view text);                              // like "v1.21.2"
std::optional<BuildVersion> UpdateFiles_ParseBuildVersion(std::string_view text);  // like "1.21.2", "v1.21.2.1" or "0.1.0-beta.7.1"
bool UpdateFiles_IsTagNewer(std::string_view tag, std::string_view build);         // a release is newer than its own pre-releases
bool UpdateFiles_ShouldOffer(std::string_view tag, std::string_view build, std::string_view declined);

enum class ArchiveKind { Zip, TarGz, Bundle };  // Bundle: a tar.gz with a macOS application
inline constexpr int UpdatePlatforms = 4;       // platforms: 0 Windows, 1 Linux on x86, 2 Linux on ARM, 3 macOS
#ifdef __aarch64__
inline constexpr int ThisUpdatePlatform = 2;
#else
inline constexpr int ThisUpdatePlatform = 1;
#endif
std::string UpdateFiles_FolderName(std::string_view tag);  // top folder of all files in an archive
std::string UpdateFiles_ArchiveName(std::string_view tag, int platform);
ArchiveKind UpdateFiles_ArchiveKindForPlatform(int platform);
const char* UpdateFiles_ProgramFileName(ArchiveKind kind);

// Stands for the whole folder of the runtime for solo rooms, which is replaced as one unit.
inline constexpr std::string_view RuntimeFolderEntry = "solo-runtime/";
inline constexpr std::string_view RuntimeMarkerFile = "solo-runtime/RUNTIME.txt";  // the digest of this file stands for the whole folder

bool UpdateFiles_IsPlainPath(std::string_view path);  // relative, without "..", backslashes, colons and control characters
bool UpdateFiles_IsProgramFile(std::string_view path);
bool UpdateFiles_IsRuntimeFile(std::string_view path);
bool UpdateFiles_IsAllowedPath(std::string_view path, ArchiveKind kind);  // true: an update installs this file; other files in an archive are skipped
bool UpdateFiles_IsSafeRelativePath(std::string_view path);
// true: an install replaces this file or folder as a whole; false, for example, for single files of the runtime
bool UpdateFiles_IsPlanPath(std::string_view path);

// True if all paths are safe, exactly one is a program, and files of the runtime come with the runtime's marker.
template <class File> bool UpdateFiles_AreInstallable(const std::vector<File>& files) {
    const auto count = [&files](auto test) { return std::ranges::count_if(files, test, &File::path); };
    const auto isMarker = [](std::string_view path) { return path == RuntimeMarkerFile; };
    return std::ranges::all_of(files, UpdateFiles_IsSafeRelativePath, &File::path) && count(UpdateFiles_IsProgramFile) == 1 &&
           count(isMarker) == (count(UpdateFiles_IsRuntimeFile) ? 1 : 0);
}

// In these functions, `program` is the path of the running program, whatever its name.
void UpdateFiles_SetAssetsRoot(std::string root);  // call before `Updater_RecoverAtStartup`; empty: the folder "assets" beside the program
void UpdateFiles_SetRuntimeRoot(std::string root);
std::string UpdateFiles_ResolveTarget(const std::string& program, std::string_view relative);
std::string UpdateFiles_RuntimeFolder(const std::string& program);
std::string UpdateFiles_TargetForPlanPath(const std::string& program, std::string_view path);
// where a file waits for the install; files of the runtime wait in a folder beside the runtime's own
std::string UpdateFiles_StagedPath(const std::string& program, std::string_view path);

inline std::string UpdateFiles_StagedName(const std::string& target) { return target + ".update"; }     // name of a file or folder that waits for the install
inline std::string UpdateFiles_PartName(const std::string& target) { return target + ".update.part"; }  // name of a file that isn't completely written yet
// the previous version, kept until the new build has shown its main menu
inline std::string UpdateFiles_OldName(const std::string& target) { return target + ".old"; }
inline std::string UpdateFiles_StagedListPath(const std::string& program) { return program + ".update-files"; }
inline std::string UpdateFiles_JournalPath(const std::string& program) { return program + ".update-swap"; }
inline std::string UpdateFiles_AppliedRecordPath(const std::string& program) { return program + ".update-applied"; }
