/*
 * Decides whether a custom track's files bear out what the seed's package says about it. The main
 * check first tests the track fill against the pickups already in the level, then the offered
 * modes, then the counts named in the descriptor, and the first mismatch ends it with a state and
 * a message. A package with separate Relic Race files has its time trial and relic offers checked
 * against those files by the second entry point.
 */
#include "ap/runtime/track_claims.h"

#include "ap/contract/plan_package.h"
#include "core/log.h"

#include <initializer_list>

// The offer bits are passed directly as capability bits below, so both sets must use the same
// values.
static_assert(PackageOffer::TimeTrial == TrackCapability::TimeTrial && PackageOffer::Arcade == TrackCapability::Arcade &&
              PackageOffer::Relic == TrackCapability::Relic && PackageOffer::Letters == TrackCapability::VekTokens &&
              PackageOffer::Quenna == TrackCapability::Quenna);

static constexpr u32 StartPositionsOfRace = 8;

// Cuts the name to 48 bytes and the revision to 24, which keeps the message short.
static std::string nameOf(const PlanPackage& track) { return track.displayName.substr(0, 48) + " " + track.revision.substr(0, 24); }

// Time crates from the fill need checkpoints and a level with none of its own. The other pickups
// conflict only when both the fill and the level supply the same kind.
static std::string checkFill(const TrackFill& fill, const LevelCounts& level) {
    if (!fill.timeCrates.empty() && (!level.checkpoints || level.timeCrates)) return "Track fill requires a checkpoint graph and a LEV without time crates.";
    const bool hasLetters = level.letters[0] || level.letters[1] || level.letters[2];
    const bool isDouble =
        (!fill.weaponCrates.empty() && level.weaponCrates) || (!fill.fruitCrates.empty() && level.fruitCrates) || (!fill.letters.empty() && hasLetters);
    return isDouble ? "The LEV already has a pickup family supplied by track fill." : "";
}

// Offers that the fill makes possible, so that the level files need not show them.
static u32 suppliedBy(const TrackFill& fill) {
    return (fill.timeCrates.empty() ? 0 : PackageOffer::Relic) | (fill.fruitCrates.empty() ? 0 : PackageOffer::Quenna);
}

static std::string checkCounts(const PlanPackage& track, const LevelCounts& level) {
    const auto yes = [](bool is) { return std::string(is ? "true" : "false"); };
    // A negative number means that the descriptor claims nothing, so it never differs. Yes-or-no
    // claims are compared as 0 or 1: a claim of 1 against files with no such quads is a mismatch.
    const auto differs = [](i32 told, u32 found) { return told >= 0 && u32(told) != found; };
    const bool hasPads = level.superTurboPadQuads > 0, hasLanes = level.lanes > 0;
    if (differs(track.superTurboPads, hasPads))
        return "the descriptor says super_turbo_pads is " + yes(track.superTurboPads) + ", but the files have " + std::to_string(level.superTurboPadQuads) +
               " super turbo pad quads";
    if (differs(track.weaponCrates, level.weaponCrates))
        return "the descriptor says weapon_crates is " + std::to_string(track.weaponCrates) + ", but the files have " + std::to_string(level.weaponCrates) +
               " weapon crates";
    if (differs(track.fruitCrates, level.fruitCrates) || differs(track.looseFruit, level.looseFruit))
        return "sanity pickup counts disagree with the track files";
    if (differs(track.checkpoints, level.checkpoints))
        return "the descriptor says checkpoints is " + std::to_string(track.checkpoints) + ", but the files have " + std::to_string(level.checkpoints) +
               " restart points";
    if (differs(track.aiNav, hasLanes))
        return "the descriptor says ai_nav is " + yes(track.aiNav) + ", but the files have " + std::to_string(level.lanes) + " AI paths";
    return {};
}

ClaimRefusal TrackClaims_Check(const PlanPackage& track, const LevelReport& files) {
    const LevelCounts& level = files.counts;
    if (const std::string why = checkFill(track.fill, level); !why.empty()) {
        ApLog_Print("[TrackFill] refused %s: %s\n", track.contentId.c_str(), why.c_str());
        return {ManagerState::Unsupported, why};
    }
    constexpr u32 WithoutRelicFiles = TrackCapability::Known, BesideRelicFiles = PackageOffer::Arcade | PackageOffer::Letters | PackageOffer::Quenna;
    std::string why;
    // With separate relic files, the time trial and relic bits are left to
    // TrackClaims_CheckRelicFiles().
    const u32 checked = track.hasRelicFiles ? BesideRelicFiles : WithoutRelicFiles;
    Descriptor_CheckCapabilities(track.offers & checked & ~suppliedBy(track.fill), checked, &files, &why);
    if (why.empty()) why = checkCounts(track, level);
    if (why.empty()) return {};
    // Picks the state, not the message: an arcade offer on a track that has checkpoints but no AI
    // path, or say 6 start positions instead of 8, counts as a grid problem.
    const bool lacksGrid = (track.offers & PackageOffer::Arcade) && level.checkpoints && (!level.lanes || level.startPositions < StartPositionsOfRace);
    return {lacksGrid ? ManagerState::GridRefused : ManagerState::Unsupported, nameOf(track) + ": " + why};
}

ClaimRefusal TrackClaims_CheckRelicFiles(const PlanPackage& track, const LevelReport& files) {
    constexpr u32 Checked = PackageOffer::TimeTrial | PackageOffer::Relic;
    std::string why;
    Descriptor_CheckCapabilities(track.offers & Checked, Checked, &files, &why);
    return why.empty() ? ClaimRefusal{} : ClaimRefusal{ManagerState::Unsupported, nameOf(track) + " Relic Race files: " + why};
}
