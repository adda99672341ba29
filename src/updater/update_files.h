// The words that all parts of the updater share: results, version texts, the paths that an update may bring, and where each one lands on the disk.
#pragma once
#include "core/types.h"
#include "core/version.h"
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
    NotRestored  // the previous files could not all be put back: the next start tries again
};
const char* UpdateFiles_ResultText(UpdateResult result);

inline constexpr std::size_t MostUpdateFile = 64 << 20;  // of the archive, and of each file in it
inline constexpr std::size_t MostUpdateFiles = 256 << 20;

// ---- versions
struct BuildVersion {
    VersionParts parts;
    bool isPreRelease;
};
bool UpdateFiles_IsReleaseTag(std::string_view text);                              // "v1.21.2"
std::optional<BuildVersion> UpdateFiles_ParseBuildVersion(std::string_view text);  // "1.21.2", "v1.21.2.1" or "0.1.0-beta.7.1"
bool UpdateFiles_IsTagNewer(std::string_view tag, std::string_view build);         // a release is newer than its own pre-release
bool UpdateFiles_ShouldOffer(std::string_view tag, std::string_view build, std::string_view declined);

// ---- release archives
enum class ArchiveKind { Zip, TarGz, Bundle };  // Bundle: a tar.gz that holds an application of macOS
inline constexpr int UpdatePlatforms = 4;       // Windows, Linux on x86, Linux on ARM, macOS
#ifdef __aarch64__
inline constexpr int ThisUpdatePlatform = 2;
#else
inline constexpr int ThisUpdatePlatform = 1;
#endif
std::string UpdateFiles_FolderName(std::string_view tag);  // in which all files of an archive lie
std::string UpdateFiles_ArchiveName(std::string_view tag, int platform);
ArchiveKind UpdateFiles_ArchiveKindForPlatform(int platform);
const char* UpdateFiles_ProgramFileName(ArchiveKind kind);

// ---- update paths: relative, with '/', as they stand in the archive under its top folder
inline constexpr std::string_view RuntimeFolderEntry = "solo-runtime/";            // stands for the whole folder, which is swapped as one
inline constexpr std::string_view RuntimeMarkerFile = "solo-runtime/RUNTIME.txt";  // its digest speaks for the folder

bool UpdateFiles_IsPlainPath(std::string_view path);  // relative, without a way up and without characters that mean something elsewhere
bool UpdateFiles_IsProgramFile(std::string_view path);
bool UpdateFiles_IsRuntimeFile(std::string_view path);
bool UpdateFiles_IsAllowedPath(std::string_view path, ArchiveKind kind);  // nothing else is ever installed
bool UpdateFiles_IsSafeRelativePath(std::string_view path);
bool UpdateFiles_IsPlanPath(std::string_view path);  // what one step of an install may swap

// ---- places. The program file is the running one, whatever it is called.
void UpdateFiles_SetAssetsRoot(std::string root);  // at start-up, before any thread; empty: beside the program
void UpdateFiles_SetRuntimeRoot(std::string root);
std::string UpdateFiles_ResolveTarget(const std::string& program, std::string_view relative);
std::string UpdateFiles_RuntimeFolder(const std::string& program);
std::string UpdateFiles_TargetForPlanPath(const std::string& program, std::string_view path);
std::string UpdateFiles_StagedRelative(std::string_view path);  // runtime files are staged in a folder beside the real one
std::string UpdateFiles_StagedPath(const std::string& program, std::string_view path);

inline std::string UpdateFiles_StagedName(const std::string& target) { return target + ".update"; }     // waits for the install
inline std::string UpdateFiles_PartName(const std::string& target) { return target + ".update.part"; }  // is being written
inline std::string UpdateFiles_OldName(const std::string& target) { return target + ".old"; }           // the previous version
inline std::string UpdateFiles_StagedListPath(const std::string& program) { return program + ".update-files"; }
inline std::string UpdateFiles_JournalPath(const std::string& program) { return program + ".update-swap"; }
inline std::string UpdateFiles_AppliedRecordPath(const std::string& program) { return program + ".update-applied"; }
