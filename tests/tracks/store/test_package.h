// Makes a valid track package with a `SmallLevel`.
#pragma once
#include "tracks/store/verified_package.h"
#include <filesystem>

class TestPackage {
public:
    TestPackage();
    TestPackage& add(const std::string& role, const std::string& path, std::vector<u8> data);  // replaces the file if this role already has one
    TestPackage& add(const std::string& role, const std::string& path, const std::string& text);
    TestPackage& addRaceSettings(int laps);
    TestPackage& addRelicTargets(int laps, int sapphire, int gold, int platinum);

    std::string text() const;  // the text of manifest.json in its canonical form, whose digest is the pin
    std::string pin() const;
    std::vector<PackageInput> inputs() const;
    std::shared_ptr<VerifiedPackage> build() const;                 // checks the package as the program does; throws if it is refused
    std::string writeTo(const std::filesystem::path& store) const;  // creates the package's folder, named by its pin, and returns the path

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
