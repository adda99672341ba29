#include "tests/tracks/store/test_package.h"

#include "tests/tracks/small_level.h"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>

TestPackage::TestPackage() {
    add("vrm", "original/track.vrm", SmallVrm_Image(640, 0, 4, 4));
    add("lev", "original/track.lev", SmallLevel().file());
}

TestPackage& TestPackage::add(const std::string& role, const std::string& path, std::vector<u8> data) {
    std::erase_if(m_files, [&](const File& file) { return file.role == role; });
    m_files.push_back({role, path, std::move(data)});
    return *this;
}

TestPackage& TestPackage::add(const std::string& role, const std::string& path, const std::string& text) {
    return add(role, path, std::vector<u8>(text.begin(), text.end()));
}

TestPackage& TestPackage::addRaceSettings(int laps) {
    const nlohmann::json settings = {{"schema_version", 1}, {"lev_sha256", levSha256()}, {"vrm_sha256", vrmSha256()}, {"laps", laps}};
    return add("race_settings", "metadata/race.json", settings.dump());
}

TestPackage& TestPackage::addRelicTargets(int laps, int sapphire, int gold, int platinum) {
    const nlohmann::json targets = {
        {"schema_version", 1}, {"ticks_per_second", 960}, {"lev_sha256", levSha256()}, {"vrm_sha256", vrmSha256()}, {"laps", laps}, {"sapphire", sapphire},
        {"gold", gold},        {"platinum", platinum}};
    return add("relic_targets", "metadata/relic.json", targets.dump());
}

const TestPackage::File& TestPackage::file(const std::string& role) const { return *std::ranges::find(m_files, role, &File::role); }
std::string TestPackage::levSha256() const { return Sha256_Hex(file("lev").data); }
std::string TestPackage::vrmSha256() const { return Sha256_Hex(file("vrm").data); }

std::string TestPackage::text() const {
    std::vector<File> files = m_files;
    std::ranges::sort(files, {}, &File::role);
    std::string text = R"({"compatibility":{"apworld_contract":1,"native_contract":1},"files":[)";
    for (const File& f : files)
        text += std::string(&f == &files[0] ? "" : ",") + R"({"bytes":)" + std::to_string(f.data.size()) + R"(,"path":")" + f.path + R"(","role":")" + f.role +
                R"(","sha256":")" + Sha256_Hex(f.data) + R"("})";
    return text + R"(],"package_uuid":")" + uuid + R"(","schema_version":1,"title":)" + nlohmann::json(title).dump() + R"(,"version":")" + version + R"("})";
}

std::string TestPackage::pin() const { return Sha256_Hex(Bytes_Of(text())); }

std::vector<PackageInput> TestPackage::inputs() const {
    std::vector<PackageInput> inputs;
    for (const File& f : m_files) inputs.push_back({f.role, f.data});
    return inputs;
}

std::shared_ptr<VerifiedPackage> TestPackage::build() const { return VerifiedPackage_Build(text(), pin(), inputs()); }

std::string TestPackage::writeTo(const std::filesystem::path& store) const {
    const std::filesystem::path folder = store / pin();
    const auto write = [&](const std::string& path, const char* data, std::size_t size) {
        std::filesystem::create_directories((folder / path).parent_path());
        std::ofstream(folder / path, std::ios::binary).write(data, static_cast<std::streamsize>(size));
    };
    for (const File& f : m_files) write(f.path, reinterpret_cast<const char*>(f.data.data()), f.data.size());
    write("manifest.json", text().data(), text().size());
    return folder.string();
}
