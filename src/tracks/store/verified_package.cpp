/*
 * Puts a package together in memory from a manifest and loose inputs. Each input must match its
 * manifest entry in size and SHA-256, and then the level pair as a whole is verified. The files
 * are stored in manifest order, which `VerifiedPackage::file` relies on to find them by role.
 */
#include "tracks/store/verified_package.h"

#include "core/refusal.h"
#include "tracks/refused_file.h"
#include "tracks/runtime/level_pair.h"

#include <algorithm>

static std::vector<u8> takeInput(const PackageFile& file, std::vector<PackageInput>& inputs) {
    const auto input = std::ranges::find(inputs, file.role, &PackageInput::role);
    Refuse_If(input == inputs.end() || input->data.size() != file.bytes, "Missing, duplicate or incorrectly sized package input");
    std::vector<u8> data = std::move(input->data);
    // A used input is removed, so it can't serve two entries. As the counts are equal at the
    // start, a duplicate input leaves another role without one, and nothing is left over at the
    // end.
    inputs.erase(input);
    if (Sha256_Hex(data) != file.sha256) throw Refusal("Package " + file.role + " bytes do not match pin");
    return data;
}

std::shared_ptr<VerifiedPackage> VerifiedPackage_Build(CustomPackageManifest manifest, std::vector<PackageInput> inputs) {
    Refuse_If(inputs.size() != manifest.files.size(), "Input count does not match complete package");
    const auto package = std::make_shared<VerifiedPackage>();
    for (const PackageFile& file : manifest.files) Refusal_At(file.path, [&] { package->files.push_back(takeInput(file, inputs)); });
    package->report.levSha256 = manifest.file("lev")->sha256;
    package->report.vrmSha256 = manifest.file("vrm")->sha256;
    package->manifest = std::move(manifest);

    std::string refusal;
    // The pinned digests are already in the report at this point.
    if (!LevelReport_VerifyFiles(package->file("lev"), package->file("vrm"), package->report, &refusal)) throw Refusal(refusal);
    return package;
}

std::shared_ptr<VerifiedPackage> VerifiedPackage_Build(std::string_view text, std::string_view pin, std::vector<PackageInput> inputs) {
    Refuse_If(inputs.size() < 2 || inputs.size() > 32, "Expected complete input list and empty package output");
    return VerifiedPackage_Build(CustomPackage_ParseManifest(text, pin), std::move(inputs));
}

Bytes VerifiedPackage::file(std::string_view role) const {
    const PackageFile* entry = manifest.file(role);
    // The position of the entry in the manifest is also the index in `files`, so neither list may
    // be reordered or shortened alone.
    return entry ? Bytes(files[static_cast<std::size_t>(entry - manifest.files.data())]) : Bytes();
}

// A "sca" file in the manifest wins over attached music.
Bytes VerifiedPackage::soundArchive() const { return manifest.file("sca") ? file("sca") : Bytes(attachedSound); }

bool VerifiedPackage_AttachSoundArchive(VerifiedPackage& package, std::vector<u8> archive, i32 mediaId) {
    // An empty `attachedSound` means that nothing is attached, so an empty archive is refused.
    // Exactly 1048576 bytes are still accepted.
    if (!package.attachedSound.empty() || archive.empty() || archive.size() > MostSoundArchiveBytes) return false;
    package.attachedSound = std::move(archive);
    package.attachedMediaId = mediaId;
    return true;
}
