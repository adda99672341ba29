// What the game asks about the active custom track, such as its identity, relic times, title and credits.
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/text.h"
#include "game/asks/custom_tracks.h"
#include "states/asks.h"
#include "states/record_files.h"
#include "tracks/registry/track_credits.h"
#include "tracks/runtime/active_track.h"
#include "tracks/store/race_files.h"

#include <algorithm>

// Leaves `state` at 0 without an active track, and at 2 with empty digests if the track's UUID
// isn't canonical. The mode and digests are filled in only together with state 1.
void ActiveTrack_WriteStateIdentity(CustomTrackIdentity& out) {
    constexpr u32 Known = 1, Unknown = 2;
    out = {{'C', 'S', 'D', '2'}, 0, 0, {}, {}, {}};
    const VerifiedPackage* const package = ActiveTrack_Package();
    if (!package) return;
    out.state = Unknown;
    const std::string uuid = Str_Lower(package->manifest.uuid);
    if (!Uuid_IsCanonical(uuid)) return;
    out.state = Known;
    out.modeKind = u32(ActiveTrack_ModeKind());
    // `copy` adds no terminator. Bytes that it doesn't reach are still zero from the reset at the
    // top.
    uuid.copy(out.uuid, sizeof out.uuid);
    package->report.levSha256.copy(out.levelDigest, sizeof out.levelDigest);
    package->report.vrmSha256.copy(out.vramDigest, sizeof out.vramDigest);
}

static bool isRaced() { return CustomTrack_LevelIdOrCustom() == ids::ReportedLevelCustom; }
bool ActiveTrack_IsFillRace() {
    const i32 kind = ActiveTrack_ModeKind();
    return isRaced() && kind != ids::ModeKind::Arcade && kind != ids::ModeKind::TimeTrial;
}
// True while a custom track is active but the game reports another level than the custom one.
bool CustomLoad_IsMixed() { return ActiveTrack_IsSet() && !isRaced(); }

const char* CustomTrack_Pin() {
    const VerifiedPackage* const package = ActiveTrack_Package();
    return package ? package->manifest.pin.c_str() : nullptr;
}

// The UUID is lowercased, so that its spelling in the manifest doesn't split the records of one
// track. `key` is untouched if the result is false.
bool CustomTrack_InitRecordIdentity(RecordKey& key) {
    const VerifiedPackage* const package = ActiveTrack_Package();
    if (!package) return false;
    key.uuid = Str_Lower(package->manifest.uuid);
    key.lev = package->report.levSha256;
    key.vrm = package->report.vrmSha256;
    return true;
}

bool CustomTrack_NavIdentity(std::array<u8, 16>& uuid, u32& revision) {
    constexpr std::size_t Digits = 8;
    const VerifiedPackage* const package = ActiveTrack_Package();
    const auto parsed = package ? Uuid_Parse(package->manifest.uuid) : std::nullopt;
    if (!parsed) return false;
    uuid = *parsed;
    // The revision is the first 8 hex digits of the level's digest, which just fit a u32:
    // "0000002a" gives 42. Eight zeros give 1, so a revision is never 0.
    revision = std::max(u32(std::stoul(package->report.levSha256.substr(0, Digits), nullptr, 16)), 1u);
    return true;
}

// Tiers 0, 1 and 2 are sapphire, gold and platinum. 0 means that there is no target to beat.
i32 CustomTrack_RelicTarget(i32 tier) {
    const VerifiedPackage* const package = ActiveTrack_Package();
    const auto race = package ? CustomPackage_GetRelicTargets(*package) : std::nullopt;
    if (!race || !race->hasTargets() || tier < 0 || tier > 2) return 0;
    return tier == 0 ? race->sapphire : tier == 1 ? race->gold : race->platinum;
}

// The level number is ignored, as the answer concerns the active track. Credits in the track's own
// label win; otherwise a line is made once per activation and kept in `line`. The returned text
// can therefore change or vanish with the next activation, so callers shouldn't keep the pointer.
const char* TrackCredits_ForLevel(i32) {
    static std::string line;
    static u64 formatted = 0;  // `ActiveTrack_ActivationCount` for which `line` was made
    const VerifiedPackage* const package = ActiveTrack_Package();
    if (!package) return nullptr;
    if (const std::string& own = ActiveTrack_Label().credits; !own.empty()) return own.c_str();
    if (formatted != ActiveTrack_ActivationCount()) line = TrackCredits_FormatForPackage(PackagePresentation_ForPackage(*package), "");
    formatted = ActiveTrack_ActivationCount();
    return line.c_str();
}

const char* CustomTrack_CurrentTitle() {
    const VerifiedPackage* const package = ActiveTrack_Package();
    if (!package) return nullptr;
    const std::string& own = ActiveTrack_Label().title;
    return own.empty() ? package->manifest.title.c_str() : own.c_str();
}
