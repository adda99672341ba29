/*
 * Builds three custom-track packages for tests and publishes them into one folder.
 * `Packages_Write` goes through `Courses` in order, has `make` turn each plan into level files
 * plus optional race rules and sound, and then stores the result and prints its pin. The sound
 * file is put together in memory as tagged chunks. The first package that cannot be published ends
 * the run with an exception.
 */
#include "packages.h"
#include "core/digest.h"
#include "core/files.h"
#include "plans.h"
#include "samples.h"
#include "songs.h"
#include "tracks/store/package_draft.h"
#include "tracks/store/package_folder.h"
#include <filesystem>
#include <iostream>
#include <nlohmann/json.hpp>

namespace {
struct Course {
    std::string_view plan, title, author;
    int laps;  // 0: the package doesn't set the number of laps
    bool hasSong;
};
// The first text must name a plan exactly, or `Plan_Named` throws. The three differ on purpose in
// laps and song, so packages with and without those parts are both made.
constexpr Course Courses[] = {
    {"lagoon", "Coral Lagoon", "Mira Tidewell", 2, true}, {"hills", "Barley Brow", "Otto Fennimore", 0, false}, {"night", "Neon Mile", "Juno Vance", 1, true}};
constexpr int RelicSecondsOfLap[] = {60, 48, 38};  // sapphire, gold, platinum

// `tag` must have four letters. The stored length is the one before padding, so a reader has to
// round it up to find the next chunk: 10 bytes of data are stored as 10 and take up 12.
void addChunk(Blob& file, std::string_view tag, const Blob& data) {
    Blob_AddBytes(file, tag.data(), tag.size());
    Blob_Add(file, u32(data.size()));
    Blob_Add(file, data);
    Blob_Pad(file, 4);
}

// Makes the sound file for a package: a song bank, and copies of the disc's first samples under new numbers.
Blob soundArchive() {
    constexpr std::size_t Sector = 2048;
    const std::vector<Blob>& samples = Samples_All();
    Blob bank, sizes, file = {'S', 'C', 'A', 1};
    Blob_Add(bank, u16(SpareSamples));
    // The copies are numbered from `SampleCount` up, after the disc's own samples, so they don't
    // replace any of those.
    for (u16 i = 0; i < SpareSamples; ++i) Blob_Add(bank, u16(SampleCount + i));
    // The sample data begins on a sector boundary, after the count and the list of numbers.
    Blob_Pad(bank, Sector);
    for (u16 i = 0; i < SpareSamples; ++i) {
        Blob_Add(bank, samples[i]);
        // Sizes are counted in units of 8 bytes, in the same order as the numbers in the bank.
        Blob_Add(sizes, u16(samples[i].size() / 8));
    }
    addChunk(file, "BANK", bank);
    addChunk(file, "CSEQ", Songs_Bank(Tune::Traveller, SampleCount));
    addChunk(file, "SIZE", sizes);
    return file;
}

PackageHolder make(const Course& course) {
    LevelFiles level = Level_Make(Plan_Named(course.plan));
    PackageDraft draft(level.level.file(), "track.lev", level.vram, "track.vrm");
    if (course.laps) {
        // At 960 ticks a second, two laps give 60 * 2 * 960 = 115200 ticks for sapphire, then
        // 92160 for gold and 72960 for platinum.
        const auto ticks = [&](int rank) { return RelicSecondsOfLap[rank] * course.laps * 960; };
        draft.addRace({course.laps, ticks(0), ticks(1), ticks(2)}, true);
    }
    if (course.hasSong) draft.add("sca", "music.sca", soundArchive());
    draft.add("presentation", "metadata/zantro-source.json", nlohmann::json{{"schema_version", 1}, {"provider", "zantro"}, {"author", course.author}});
    // The identity comes from the plan's name alone, so a new title or author leaves it the same.
    return draft.build(Uuid_OfUrl("https://tracks.example/" + std::string(course.plan)), "1.0.0", std::string(course.title));
}
}  // namespace

void Packages_Write(const std::string& folder) {
    const std::string absolute = std::filesystem::absolute(folder).lexically_normal().string();
    std::filesystem::create_directories(absolute);
    for (const Course& course : Courses) {
        const PackageHolder package = make(course);
        std::string error;
        // Courses after a failed one aren't made.
        if (PackageStore_PublishVerified(*package, absolute, &error) == Publishing::Failed) throw std::runtime_error(error);
        std::cout << package->manifest.pin << ' ' << course.title << '\n';
    }
}
