// What the program knows about tracks of the community without any network. Rows are data: every table may be empty, and tests put in their own.
#pragma once
#include "tracks/registry/track_registry.h"
#include <span>

struct KnownText {
    std::string_view from, to;
};
struct KnownPatchTitle {  // of a track cut out of a patched disc
    std::string_view patchSha256;
    i32 archiveIndex;
    std::string_view title;
    std::string_view trackKey = {}, author = {}, levSha256 = {};  // the first two hold for this level file alone
};
struct ReviewedPack {  // a patch whose descriptor comes with the program
    std::string_view patchSha256, descriptor, note;
    std::string_view formerDescriptorSha256;  // of the file that people have beside the patch, and that this one replaces
};
struct KnownPair {
    std::string_view levSha256, vrmSha256;
};

enum class KnownSource { TrackService = 1, DiscPatch };
struct KnownTrackFiles {
    KnownSource source;
    std::string_view levSha256, vrmSha256;
    std::string_view name, patchSha256, origin;  // of a disc patch: its file's name, its digest, and where people find it
    i32 archiveIndex;                            // in the patched disc
    i32 serviceTrackId, levMediaId, vrmMediaId;  // at the track service
};

struct KnownTracks {
    std::span<const KnownText> levelKeys = {};              // digest of a level file -> track key
    std::span<const KnownText> roadKeys = {};               // Lev_RoadDigest -> track key
    std::span<const KnownText> aliases = {};                // former track key -> today's
    std::span<const KnownText> titles = {};                 // track key -> title
    std::span<const KnownText> levelTitles = {};            // digest of a level file -> title
    std::span<const std::string_view> vagueTitles = {};     // which `levelTitles` may replace
    std::span<const KnownPatchTitle> generatedTitles = {};  // made up by the import
    std::span<const KnownPatchTitle> patchTitles = {};      // the right ones
    std::span<const KnownTrackFiles> files = {};
    std::span<const KnownPair> lapTerrainPairs = {};      // laps are counted by the ground: always one
    std::span<const KnownPair> venuePairs = {};           // the program's own extra venue: as it is raced, then for its relic race
    std::string_view venueCredits = {};                   // who made it
    std::span<const PinnedTrackRevision> pinned = {};     // tracks whose relic race has a revision of its own
    std::string_view retailDiscSha256 = {};               // the image that disc patches are made for
    std::span<const std::string_view> unusedLevels = {};  // digests of level files that the adventure has, but never goes to
    ReviewedPack reviewedPack = {};
};
extern KnownTracks g_knownTracks;

std::string_view KnownTracks_Find(std::span<const KnownText> table, std::string_view from);  // empty when it is not there
std::string_view KnownTracks_CanonicalKey(std::string_view key);
bool KnownTracks_IsPairOf(std::span<const KnownPair> pairs, std::string_view levSha256, std::string_view vrmSha256);

struct KnownFilesMatch {
    const KnownTrackFiles* files;  // null when nobody knows them
    std::string_view alsoIn;       // another patch with the same level
};
KnownFilesMatch BuiltinPins_FindByDigest(std::string_view levSha256, std::string_view vrmSha256, bool patchesOnly = false);  // no VRM digest: any

// Where the track service has these files, without a registry. Key and revision stay as they are.
bool BuiltinPins_RetailIdentity(std::string_view levSha256, std::string_view vrmSha256, DedavProvenance& provenance);

// Which track a level is, and its title. The key is a guess at first; both stay when nobody knows the level.
bool BuiltinTrack_Identify(std::span<const u8> lev, std::string_view levSha256, std::string& key, std::string& title);
