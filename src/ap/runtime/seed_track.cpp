/*
 * Turns a custom track that a seed needs into the active track and tells the caller which level to
 * load for it. A package is looked up by the hashes of its files in the package store first, then
 * among files installed by hand; music is added if it has none, and only then is it made active.
 * The venue takes a separate path, with files from a folder beside the assets that must match
 * known hashes. Both paths first clear the previous track and end in the same refusal, which logs
 * the reason, repeats the check of the needed tracks and returns -1.
 */
#include "ap/runtime/seed_track.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/plan_package.h"
#include "ap/contract/seed.h"
#include "ap/runtime/needed_tracks.h"
#include "core/files.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/refusal.h"
#include "core/utf8.h"
#include "game/asks/custom_tracks.h"
#include "psx/disc/assets.h"
#include "tracks/registry/seed_needs.h"
#include "tracks/registry/track_credits.h"
#include "tracks/runtime/active_track.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/store/builtin_packages.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_draft.h"
#include "tracks/store/package_finders.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <utility>

using namespace ids;

// Empty: no installed package has these files.
static std::string findPin(const PinnedFiles& files) {
    std::string found;
    const auto isFile = [](const PackageFile* file, const std::string& sha256) { return file && file->sha256 == sha256; };
    // The visitor is empty because the filter does the work: it compares manifests and notes the
    // pin. If several packages match, the last one scanned is taken.
    PackageScan scan = {.visit = [](const InstalledRevisionRecord&) {}};
    scan.filter = [&](const std::string& pin, const CustomPackageManifest* manifest) {
        if (manifest && isFile(manifest->file("lev"), files.levSha256) && isFile(manifest->file("vrm"), files.vrmSha256)) found = pin;
        return false;  // the scan needn't verify the package, since loading does
    };
    PackageStore_Scan(PackageStore_Folder(Assets_GetDir()), scan);
    return found;
}

// The paths are owned, but the hashes are views, so the pins that they come from must outlive this
// object.
struct FoundFiles {
    std::string levPath, vrmPath;
    std::string_view levSha256, vrmSha256;
};
struct TrackName {
    std::string uuid, version, title;
};

// Loads a level file and a texture file as if they were an installed package.
static PackageHolder loadFiles(const FoundFiles& found, const TrackName& name, std::string& refusal) {
    auto lev = File_ReadLinked(found.levPath, MostLevBytes), vrm = File_ReadLinked(found.vrmPath, MostVrmBytes);
    // Leaves `refusal` alone, so the caller's preset reason, such as "it is not installed", is
    // what the player's log shows.
    if (!lev || !vrm) return nullptr;
    return Refusal_Catch(&refusal, [&]() -> PackageHolder {
        PackageDraft draft(std::move(*lev), "track.lev", std::move(*vrm), "track.vrm");
        // Hashes the bytes that were just read, not the files on disk, so a file replaced after
        // the search is not raced.
        Refuse_If(draft.levSha256() != found.levSha256 || draft.vrmSha256() != found.vrmSha256, "its files have changed");
        return draft.build(name.uuid, name.version, name.title);
    });
}

// also finds files that the player has installed by hand
static PackageHolder loadOwnFiles(const PlanPackage& track, bool forRelicRace, std::string& refusal) {
    ManagerPackageState found;
    if (NeededTrack_FindFiles(Assets_GetDir(), track, forRelicRace, found) != ManagerState::Ready) return nullptr;
    const PinnedFiles& pins = NeededTrack_Pins(track, forRelicRace);
    // A seed's title may contain characters that a package's title can't.
    const std::string& title = Utf8_IsNormalizedTitle(track.displayName) ? track.displayName : track.contentId;
    return loadFiles({found.levPath, found.vrmPath, pins.levSha256, pins.vrmSha256}, {track.uuid, track.revision, title}, refusal);
}

// The default reason is set first because some failures below return nothing but a null package. A
// stored package that does not load is no final failure: the files installed by hand are tried
// next.
static PackageHolder load(const PlanPackage& track, bool forRelicRace, std::string& refusal) {
    refusal = "it is not installed";
    const std::string pin = findPin(NeededTrack_Pins(track, forRelicRace));
    if (PackageHolder package = pin.empty() ? nullptr : PackageFolder_LoadVerified(PackageStore_PackageFolder(Assets_GetDir(), pin), pin, &refusal))
        return package;
    return loadOwnFiles(track, forRelicRace, refusal);
}

// Goes through the same loading as a race, but makes no track active. Only the level half of the
// pair is filled.
std::optional<std::vector<WeaponCratePlace>> SeedTrack_ListWeaponCrates(const PlanPackage& track) {
    std::string refusal;
    const PackageHolder package = load(track, false, refusal);
    if (!package) return {};
    const Bytes lev = package->file("lev");
    LevelPair pair;
    pair.lev.assign(lev.begin(), lev.end());
    return LevelPair_ListWeaponCrates(pair);
}

// Works on a copy, so if the archive is not accepted the caller gets its package back unchanged,
// just without music.
static PackageHolder attachMusic(PackageHolder package, std::vector<u8> archive) {
    const auto copy = std::make_shared<VerifiedPackage>(*package);
    return VerifiedPackage_AttachSoundArchive(*copy, std::move(archive)) ? copy : package;
}

// Adds music to a package that has none, if matching music is installed.
static PackageHolder withMusic(PackageHolder package, const PlanPackage& track, bool forRelicRace) {
    // Lets a null package through, so SeedTrack_Seat can wrap the load in this call and test the
    // result once.
    if (!package || !package->soundArchive().empty()) return package;
    const PinnedFiles& files = NeededTrack_Pins(track, forRelicRace);
    const TrackQuery query = {
        forRelicRace ? track.relicRevision : track.revision, track.uuid, files.levSha256, files.vrmSha256, u32(files.levBytes), u32(files.vrmBytes)};
    const auto music = PackageStore_FindVerifiedMusic(Assets_GetDir(), query, false);
    auto archive = music ? File_ReadWhole(music->path, MostSoundArchiveBytes) : std::nullopt;
    // Music that is missing, unreadable or different from its recorded hash does not stop the
    // race; the package is returned without it.
    return archive && Sha256_Hex(*archive) == music->sha256 ? attachMusic(std::move(package), std::move(*archive)) : package;
}

// Null for a negative index or one past the list, which SeedTrack_IsReady reports as not ready.
static const NeededTrack* checkOf(i32 package) {
    const std::vector<NeededTrack>& tracks = NeededTracks_Get();
    return package >= 0 && std::size_t(package) < tracks.size() ? &tracks[std::size_t(package)] : nullptr;
}
bool SeedTrack_IsReady(i32 package) {
    const NeededTrack* const check = checkOf(package);
    return check && check->isReady();
}

void SeedTrack_Leave() {
    // Does nothing while ActiveTrack_ModeKind is not zero, so a track that belongs to such a mode
    // is kept.
    if (!ActiveTrack_ModeKind()) ActiveTrack_Clear();
}

static i32 refuse(const std::string& title, const std::string& why) {
    ApLog_Print("[CustomTracks] the seed's track \"%s\" can't be raced: %s\n", title.c_str(), why.c_str());
    NeededTracks_Check();
    return -1;
}

static TrackLabel labelOf(const PlanPackage& track) {
    const std::string patch = XdeltaPack_TitleForPatch(track.patchName, track.patchSha256);
    return {track.displayName, TrackCredits_Format({track.files.levSha256, track.files.vrmSha256, 0, track.author, patch})};
}

i32 SeedTrack_Seat(i32 number, i32 mode) {
    const PlanPackage* const wanted = ContentPlan_GetEntryRecord(number);
    if (!wanted) return -1;
    // Comes before the checks that can refuse, so a failed attempt does not leave the track of an
    // earlier race active.
    SeedTrack_Leave();
    const NeededTrack* const check = checkOf(number);
    if (check && check->isRefused()) return refuse(wanted->displayName, check->message);
    std::string refusal;
    // A relic race on a track without files of its own for relics uses the main files.
    const bool forRelicRace = mode == TrackMode::Relic && wanted->hasRelicFiles;
    PackageHolder package = withMusic(load(*wanted, forRelicRace, refusal), *wanted, forRelicRace);
    // Laps, label and music key follow only after this succeeds, since they are set on the active
    // track.
    if (!package || !ActiveTrack_SetForSeed(std::move(package), CustomTrackHost, &refusal)) return refuse(wanted->displayName, refusal);
    ActiveTrack_SetLaps(wanted->laps);
    ActiveTrack_SetLabel(labelOf(*wanted));
    const u64 room = ContentPlan_GetRoomIdentityHash();
    // The key is made from the eight bytes of the room's hash together with the track's content
    // id, so the same track in the same room gets the same key again.
    ActiveTrack_SetMusicKey(wanted->contentId, Fnv1a32({reinterpret_cast<const u8*>(&room), sizeof room}));
    return CustomTrackHost;
}

// Malgrim Vortex has a second pair of files for relic races.
static constexpr const char *VenueFiles[] = {"MVortex Arcade All", "MVortex Relic"}, *VenueMusic = "MVortex Arcade All.sca";

static std::string venuePath(const std::string& file) { return Path_Join(Assets_GetDir(), "tracks/" + std::string(g_builtinPackage.slug) + "/" + file); }

// Returns both paths or none: a hash that does not match, or a list of known pairs with another
// length than VenueFiles, gives empty paths. `forRelicRace` is the index in both lists, so their
// order must agree.
static FoundFiles findVenue(bool forRelicRace) {
    if (g_knownTracks.venuePairs.size() != std::size(VenueFiles)) return {};
    const KnownPair& pins = g_knownTracks.venuePairs[forRelicRace];
    const std::string path = venuePath(VenueFiles[forRelicRace]);
    const FoundFiles files = {path + ".lev", path + ".vrm", pins.levSha256, pins.vrmSha256};
    return File_HasSha256(files.levPath, pins.levSha256) && File_HasSha256(files.vrmPath, pins.vrmSha256) ? files : FoundFiles();
}

bool SeedTrack_IsVenueNeeded() {
    if (!ContentPlan_IsBound()) return false;
    const ContentPlan& plan = ContentPlan_Get();
    const auto isVenue = [](const auto& place) { return place.vortex; };
    // A cup needs the venue as soon as one of its legs is raced there.
    const auto leadsThere = [&](const PlanPad& pad) { return pad.vortex || (pad.isCup && std::ranges::any_of(pad.legs, isVenue)); };
    return std::ranges::any_of(plan.pads, leadsThere) || std::ranges::any_of(plan.bossCups, leadsThere) || std::ranges::any_of(plan.encounters, isVenue);
}

bool SeedTrack_IsVenueReady() {
    // The answer is kept, because the check reads whole files.
    static std::pair<u64, u32> s_validFor;
    static bool s_isReady = false;
    const std::pair now(SeedNeeds_Binding(), NeededTracks_CountChecks());
    // The exchange stores the new key and returns the old one, so the files are hashed again only
    // when the seed's binding or the number of checks has changed. Both pairs must be present,
    // since the mode of the race is not known here.
    if (std::exchange(s_validFor, now) != now) s_isReady = !findVenue(false).levPath.empty() && !findVenue(true).levPath.empty();
    return s_isReady;
}

i32 SeedTrack_SeatVenue(i32 mode) {
    constexpr const char* Title = "Malgrim Vortex";
    SeedTrack_Leave();
    std::string refusal = "its files did not come with the program";
    PackageHolder package = loadFiles(findVenue(mode == TrackMode::Relic), {std::string(g_builtinPackage.uuid), "1", Title}, refusal);
    // Music is optional here too: without the file the package is raced as it is.
    if (auto music = package ? File_ReadLinked(venuePath(VenueMusic), MostSoundArchiveBytes) : std::nullopt)
        package = attachMusic(std::move(package), std::move(*music));
    // Unlike the seed's other custom tracks, this one is hosted by Zyrox Outpost's level, so that
    // is the level to load.
    return package && ActiveTrack_SetForSeed(std::move(package), Level::ZyroxOutpost, &refusal) ? i32(Level::ZyroxOutpost) : refuse(Title, refusal);
}
