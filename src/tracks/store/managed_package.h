// Checks the files of a track in its own folder in <assets>/tracks/.
#pragma once
#include "tracks/runtime/lev_facts.h"
#include "tracks/runtime/level_report.h"

struct PackageRecord {  // a row of `g_managedPackages`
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
    std::string message;
    std::string folder, levPath, vrmPath, manifestPath, yamlPath;
    std::string levSha256, vrmSha256, identity;
    u64 levBytes = 0, vrmBytes = 0;
    bool isFruitKnown = false;
    FruitCount fruit = {};
};
// sets the state and its message for the player; returns `state`, so that the caller can return it, too
[[gnu::format(printf, 3, 4)]] ManagerState StatusMsg_Set(ManagerPackageState& status, ManagerState state, const char* format, ...);
bool PackagePaths_Build(const std::string& assets, const PackageRecord& record, ManagerPackageState& status);
ManagerState PackageOriginal_Scan(const std::string& assets, const PackageRecord& record, ManagerPackageState& status);  // checks the files and the manifest
bool PackageRecord_MatchesVerified(const PackageRecord& record, const ManagerPackageState& status);
void CustomTracks_LogManagerState(const char* reason, const ManagerPackageState& status);

// Text of the manifest for a track's own folder, always the same for the same track and file names; empty if a file name isn't portable or the text gets too
// long.
std::string PackageManifest_FormatJson(const PackageRecord& record, const std::string& levPath, const std::string& vrmPath);
// Digest of the text from `PackageManifest_FormatJson` and of the number of laps; empty if there is no such text.
std::string PackageIdentity_Digest(const PackageRecord& record, const ManagerPackageState& status);

// shown: name of the folder `original` in messages. For Ready, HashMismatch and NotInstalled the caller has to write the message.
ManagerState PinnedFiles_Find(const std::string& original, const std::string& levSha256, const std::string& vrmSha256, const std::string& shown,
                              ManagerPackageState& status);
bool File_HasSha256(const std::string& path, std::string_view pinned);

namespace TrackCapability {  // bits for what a track offers: kinds of races, VEK tokens, and enough fruit for a Quenna check
inline constexpr u32 TimeTrial = 0x1, Arcade = 0x2, Relic = 0x4, VekTokens = 0x8, Quenna = 0x10, Known = 0x1F;
}
// Returns the refused claims: unknown ones, and those among `checked` that the files don't support. For a null report or damaged files: `claimed`, or
// `TrackCapability::Known` if nothing was claimed.
u32 Descriptor_CheckCapabilities(u32 claimed, u32 checked, const LevelReport* report, std::string* error = nullptr);
