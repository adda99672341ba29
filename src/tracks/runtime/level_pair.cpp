/*
 * Loads a level file and its texture file into memory, checks them as a pair and records the
 * outcome in a LevelReport. Digests, checks and the crate list all work on the bytes held in the
 * LevelPair, so they describe the same data even if the files on disk change meanwhile. Acquiring
 * comes before verifying, as it supplies the bytes and the digests that verification keeps.
 */
#include "tracks/runtime/level_pair.h"

#include "core/ids/model.h"
#include "core/refusal.h"
#include "game/engine/formats/level_format.h"
#include "platform/plat.h"
#include "tracks/exact_read.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/runtime/vrm_file.h"

static constexpr std::size_t LongestPath = 32700;

static std::vector<u8> LevelFile_Acquire(const std::string& path, u64 most, const char* refusal) {
    // A path that is too long ends in the same refusal as a file that can't be opened.
    std::FILE* file = path.size() <= LongestPath ? Plat_OpenPlain(path) : nullptr;
    Refuse_If(!file, refusal);
    try {
        // Exceptions from reading, including a failed allocation, are replaced by the caller's
        // text, so callers see one message for each file.
        return File_ReadExactly(file, most);
    } catch (const std::exception&) { throw Refusal(refusal); }
}

bool LevelPair_Acquire(const std::string& levPath, const std::string& vrmPath, LevelPair& pair, std::string* error) {
    pair = LevelPair();
    return Refusal_Catch(error, [&] {
        // Filled apart from `pair` and moved over only when both files are read, so a missing
        // texture file doesn't leave a level without its partner.
        LevelPair fresh;
        fresh.lev = LevelFile_Acquire(levPath, MostLevBytes, "LEV acquisition fault");
        fresh.vrm = LevelFile_Acquire(vrmPath, MostVrmBytes, "VRM acquisition fault");
        fresh.report.levSha256 = Sha256_Hex(fresh.lev);
        fresh.report.vrmSha256 = Sha256_Hex(fresh.vrm);
        fresh.report.levBytes = static_cast<u32>(fresh.lev.size());
        fresh.report.vrmBytes = static_cast<u32>(fresh.vrm.size());
        pair = std::move(fresh);
        return true;
    });
}

static void startReport(LevelReport& report, Bytes lev, Bytes vrm) {
    // Starting from a new report clears counts, verdicts and `filesPassed` of an earlier check.
    // The digests are carried over, and the sizes are taken again from the bytes being checked.
    LevelReport fresh;
    fresh.levSha256 = std::move(report.levSha256);
    fresh.vrmSha256 = std::move(report.vrmSha256);
    fresh.levBytes = static_cast<u32>(lev.size());
    fresh.vrmBytes = static_cast<u32>(vrm.size());
    report = std::move(fresh);
}

static void analyseLev(Bytes lev, Bytes vrm, LevelReport& report) {
    Refuse_If(lev.empty() || vrm.empty(), "acquired pair required");
    startReport(report, lev, vrm);
    std::string text;
    const bool passed = LevelReport_AnalyseLev(lev, report, &text);
    report.filesPassed = false;  // `LevelReport_AnalyseLev` sets this for the level alone, but the textures are still to be checked
    if (passed) return;
    if (text.empty()) text = "LEV analysis failed";
    // Every mode gets the Error verdict with the same text, so no mode appears merely undetected
    // when the level couldn't be analysed.
    for (LevelDetection& detection : report.detections) detection = {LevelVerdict::Error, text};
    throw Refusal(text);
}

bool LevelReport_VerifyFiles(Bytes lev, Bytes vrm, LevelReport& report, std::string* error) {
    return Refusal_Catch(error, [&] {
        analyseLev(lev, vrm, report);
        // Called only for the refusal it may throw. In that case `filesPassed` stays false, while
        // the counts and verdicts of the level remain in the report.
        VrmFile_Images(vrm);
        return report.filesPassed = true;
    });
}

bool LevelPair_Verify(LevelPair& pair, std::string* error) { return LevelReport_VerifyFiles(pair.lev, pair.vrm, pair.report, error); }

bool LevelPair_AcquireAndVerify(const std::string& levPath, const std::string& vrmPath, LevelPair& pair, std::string* error) {
    if (!LevelPair_Acquire(levPath, vrmPath, pair, error)) return false;
    if (LevelPair_Verify(pair, error)) return true;
    // Also discards the report, so after a failed check only `error` still tells the reason.
    pair = LevelPair();
    return false;
}

bool LevelFiles_VerifyReport(const std::string& levPath, const std::string& vrmPath, LevelReport& report, std::string* error) {
    LevelPair pair;
    const bool passed = LevelPair_AcquireAndVerify(levPath, vrmPath, pair, error);
    // The report is moved out before the pair is destroyed along with both files' bytes. After a
    // failure it is a default report, replacing what the caller passed in.
    report = std::move(pair.report);
    return passed;
}

static std::vector<WeaponCratePlace> weaponCrates(Bytes file) {
    // The payload refers to `file` without owning it; the places are copied out, so the result
    // doesn't depend on those bytes.
    const LevPayload lev = LevPointerMap_Parse(file);
    const LevTable instances = Lev_Instances(lev);
    std::vector<WeaponCratePlace> crates;
    for (u32 i = 0; i < instances.count; ++i) {
        const u64 at = instances.at + i * sizeof(InstanceDef);
        if (Lev_ModelOfInstance(lev, at) != ids::Model::WeaponCrate) continue;
        const InstanceDef crate = lev.get<InstanceDef>(at);
        // The cast keeps the angle modulo 65536, so -1024 becomes 64512.
        crates.push_back({crate.position.x, crate.position.y, crate.position.z, static_cast<u16>(crate.angles.y)});
    }
    return crates;
}

std::optional<std::vector<WeaponCratePlace>> LevelPair_ListWeaponCrates(const LevelPair& pair) {
    // Wrapping the list in an optional separates a level that can't be read, which gives no value,
    // from one without weapon crates, which gives an empty list.
    return Refusal_Catch(nullptr, [&] { return std::optional(weaponCrates(pair.lev)); });
}
