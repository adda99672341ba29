// Where a package came from, and which races it offers.
#pragma once
#include "tracks/store/verified_package.h"
#include <limits>

struct PackagePresentation {
    std::string author, game;
    // Numbers at the track service; 0: unknown. For a package that was downloaded for a seed, `sourceTrackId` has the track's number.
    i32 dedavTrackId = 0, levMediaId = 0, vrmMediaId = 0, scaMediaId = 0;
    i32 dedavAuthorId = 0, sourceTrackId = 0;

    std::string trackKey;
    bool raceReady = false, lapReady = false;
    std::string raceRefusal, lapRefusal;
    i32 laps = 0;                  // 0: the package's number can't be used
    bool hasRaceSettings = false;  // true: the package has a readable number of laps of its own
    std::string levSha256, vrmSha256;
    u32 levBytes = 0, vrmBytes = 0;
    bool relicReady = false, lettersReady = false;
    i32 relicSapphire = 0, relicGold = 0, relicPlatinum = 0;
    std::string relicReason, lettersReason;  // why `relicReady` and `lettersReady` are false; otherwise empty
    bool hasReviewedRaceData = false;
    i64 manifestTime = std::numeric_limits<i64>::min();  // last change of the manifest's file, in nanoseconds since 1970
    bool isFromPatch = false;                            // false: the next three fields have no meaning
    i32 archiveIndex = 0;
    std::string patchSha256, sourceUrl;
    bool isFromService = false;
};

struct InstalledRevisionRecord : PackagePresentation {
    std::string pin;
    bool verified = false;  // false: damaged; only `pin`, `verifyError` and perhaps `manifest` are set
    std::string verifyError;
    CustomPackageManifest manifest;
    std::string displayTitle;

    const std::string& title() const { return displayTitle.empty() ? manifest.title : displayTitle; }
};

// sets everything except `manifestTime`, which only `PackageStore_Scan` knows
InstalledRevisionRecord PackagePresentation_Read(const VerifiedPackage& package);
PackagePresentation PackagePresentation_ForPackage(const VerifiedPackage& package);
