// Built-in facts about single custom tracks and disc patches.
#pragma once
#include "tracks/registry/track_registry.h"
#include <span>

struct KnownText {
    std::string_view from, to;
};
struct KnownPatchTitle {  // a title for the level with a certain number in the archive of a certain patched disc
    std::string_view patchSha256;
    i32 archiveIndex;
    std::string_view title;
    std::string_view trackKey = {}, author = {}, levSha256 = {};  // `trackKey` and `author` are for the level file with the digest `levSha256`
};
struct ReviewedPack {  // a patch whose descriptor comes with the program
    std::string_view patchSha256, descriptor, note;
    std::string_view formerDescriptorSha256;  // digest of an older descriptor, which `descriptor` replaces
};
struct KnownPair {
    std::string_view levSha256, vrmSha256;
};

enum class KnownSource { TrackService = 1, DiscPatch };
struct KnownTrackFiles {
    KnownSource source;
    std::string_view levSha256, vrmSha256;
    std::string_view name, patchSha256, origin;  // for a disc patch: name and digest, and where players find the patch
    i32 archiveIndex;                            // index of the level's file in the patched disc's archive
    i32 serviceTrackId, levMediaId, vrmMediaId;  // numbers at the track service
};

struct KnownTracks {
    std::span<const KnownText> levelKeys = {};              // digest of a level file -> track key
    std::span<const KnownText> roadKeys = {};               // a level's `Lev_RoadDigest` -> track key
    std::span<const KnownText> aliases = {};                // former track key -> present key
    std::span<const KnownText> titles = {};                 // track key -> title
    std::span<const KnownText> levelTitles = {};            // digest of a level file -> title
    std::span<const std::string_view> vagueTitles = {};     // titles that say too little about a track, so that a title from `levelTitles` replaces them
    std::span<const KnownPatchTitle> generatedTitles = {};  // titles that the import made up, to be replaced by better ones
    std::span<const KnownPatchTitle> patchTitles = {};      // titles for imported tracks that have none in their patch's descriptor
    std::span<const KnownTrackFiles> files = {};
    std::span<const KnownPair> lapTerrainPairs = {};  // tracks with one lap, whatever their package says
    std::span<const KnownPair> venuePairs = {};       // files of Malgrim Vortex: the usual pair, then the pair for its relic race
    std::string_view venueCredits = {};
    std::span<const PinnedTrackRevision> pinned = {};     // tracks whose relic race has a revision of its own
    std::string_view retailDiscSha256 = {};               // digest of the disc image for which disc patches are made
    std::span<const std::string_view> unusedLevels = {};  // digests of levels that their disc patch leaves unused
    ReviewedPack reviewedPack = {};
};
extern KnownTracks g_knownTracks;

std::string_view KnownTracks_Find(std::span<const KnownText> table, std::string_view from);  // empty if no row of the table has this `from`
std::string_view KnownTracks_CanonicalKey(std::string_view key);
bool KnownTracks_IsPairOf(std::span<const KnownPair> pairs, std::string_view levSha256, std::string_view vrmSha256);

struct KnownFilesMatch {
    const KnownTrackFiles* files;  // null if the files are unknown
    std::string_view alsoIn;       // if `files` belong to a patch: name of another patch with the same level; empty: none is known
};
// An empty `vrmSha256` isn't compared. patchesOnly: ignores files of the track service.
KnownFilesMatch BuiltinPins_FindByDigest(std::string_view levSha256, std::string_view vrmSha256, bool patchesOnly = false);

// Sets the files' numbers at the track service in `provenance`, without asking the registry. False: their numbers are unknown, and `provenance` is unchanged.
bool BuiltinPins_RetailIdentity(std::string_view levSha256, std::string_view vrmSha256, DedavProvenance& provenance);

// `key` may hold a guess, which is used for an unknown level. False: `key` and `title` are unchanged.
bool BuiltinTrack_Identify(std::span<const u8> lev, std::string_view levSha256, std::string& key, std::string& title);
