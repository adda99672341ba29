// A package of the smallest level, whole and consistent, until a test changes something.
#pragma once
#include "tracks/store/verified_package.h"
#include <filesystem>

class TestPackage {
public:
    TestPackage();
    TestPackage& add(const std::string& role, const std::string& path, std::vector<u8> data);  // or in place of the one it has
    TestPackage& add(const std::string& role, const std::string& path, const std::string& text);
    TestPackage& addRaceSettings(int laps);
    TestPackage& addRelicTargets(int laps, int sapphire, int gold, int platinum);

    std::string text() const;  // of the manifest, canonical
    std::string pin() const;
    std::vector<PackageInput> inputs() const;
    std::shared_ptr<VerifiedPackage> build() const;                 // throws when it is refused
    std::string writeTo(const std::filesystem::path& store) const;  // as an installed package; gives its folder

    std::string uuid = "12345678-9abc-4def-8123-456789abcdef", version = "1.0.0", title = "Maple Circuit";
    std::string levSha256() const;
    std::string vrmSha256() const;

private:
    struct File {
        std::string role, path;
        std::vector<u8> data;
    };
    const File& file(const std::string& role) const;
    std::vector<File> m_files;
};
