// A track from the list in this release, in a folder of the track manager: <assets>/tracks/<key>/original/ holds the files that the player or a download put
// there.
#pragma once
#include "tracks/runtime/lev_facts.h"
#include "tracks/runtime/level_report.h"

struct PackageRecord {  // a row of the list in this release
    std::string key, uuid, version, title, author, sourceUrl, sourceName;
    std::string minimumClientVersion, minimumApworldVersion;
    std::string levSha256, vrmSha256;
    std::string navigationUuid;
    u32 navigationRevision;
    u32 laps;
    bool hasCrates, hasLetters, hasRelicCrates, hasLanes, hasMinimap, hasGhosts, hasQuenna;
    u32 startPositions, checkpoints;
};
bool PackageRecord_IsValid(const PackageRecord& record);

enum class ManagerState {
    NotInstalled,
    Verifying,
    MissingFiles,
    HashMismatch,
    NeedsSetup,  // the files are right, the manifest is missing
    ManifestInvalid,
    Ready,
    Unsupported,
    IncompatibleVersion,
    IoError,
    LoadFailed,
    PathTooLong,
    GridRefused
};
const char* ManagerState_Name(int state);

struct ManagerPackageState {
    ManagerState state = ManagerState::IoError;
    std::string message;  // for the player
    std::string folder, levPath, vrmPath, manifestPath, yamlPath;
    std::string levSha256, vrmSha256, identity;
    u64 levBytes = 0, vrmBytes = 0;
    bool isFruitKnown = false;
    FruitCount fruit = {};
};
bool PackagePaths_Build(const std::string& assets, const PackageRecord& record, ManagerPackageState& status);
ManagerState PackageOriginal_Scan(const std::string& assets, const PackageRecord& record, ManagerPackageState& status);  // finds the files and checks them
bool PackageRecord_MatchesVerified(const PackageRecord& record, const ManagerPackageState& status);
void CustomTracks_LogManagerState(const char* reason, const ManagerPackageState& status);

// The manager's own manifest, always the same bytes for the same track; empty if the paths are no plain names or the text gets too long.
std::string PackageManifest_FormatJson(const PackageRecord& record, const std::string& levPath, const std::string& vrmPath);
std::string PackageIdentity_Digest(const PackageRecord& record, const ManagerPackageState& status);  // empty after a failure

struct PinnedFile {    // result of a search for a pinned file among a folder's files with the right extension
    std::string path;  // empty: the pinned file is missing
    u64 bytes = 0;
    int candidates = 0;
    std::string oddName;  // name of a file that was skipped, since a name can't have such characters
    bool hasUnreadable = false;
};
std::string PinnedFiles_RefuseName(const PinnedFile& lev, const PinnedFile& vrm);  // for the player; empty if no file name is the fault
bool Folder_FindPinnedFile(const std::string& folder, std::string_view extension, std::string_view sha256, PinnedFile& found);
bool File_Sha256(const std::string& path, std::string& sha256, u64& bytes);  // false for a file that is empty, too large or unreadable
bool File_HasSha256(const std::string& path, std::string_view pinned);

namespace TrackCapability {  // what the descriptor of a track may claim
inline constexpr u32 TimeTrial = 0x1, Arcade = 0x2, Relic = 0x4, VekTokens = 0x8, Quenna = 0x10, Known = 0x1F;
}
// Returns unknown claims and those among `checked` that the files don't support, 0 if all are true. Never 0 if the report is null or the files are damaged.
u32 Descriptor_CheckCapabilities(u32 claimed, u32 checked, const LevelReport* report, std::string* error = nullptr);
