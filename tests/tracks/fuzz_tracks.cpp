/*
 * Feeds randomly damaged level files, texture files and manifests to the code that reads them, and
 * looks at no result, so a round passes when the calls come back. Fuzz_Run owns the one random
 * generator and hands it to a round function, which passes it on to every helper; a fixed seed
 * therefore fixes the whole chain of damage. Each round starts from a good file, spoils a copy
 * with one to four changes and then reads it.
 */
#include "tests/tracks/fuzz_tracks.h"

#include "core/ids/archive.h"
#include "core/refusal.h"
#include "tests/support/test_level.h"
#include "tests/tracks/small_level.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/runtime/lev_facts.h"
#include "tracks/runtime/level_pair.h"
#include "tracks/store/package_icon.h"
#include "tracks/store/race_files.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>

using File = std::vector<u8>;

void Fuzz_Run(void (*once)(std::mt19937& random), int rounds) {
    const char* const seconds = std::getenv("VEK_FUZZ_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? std::atoi(seconds) : 0);
    // The fixed seed makes a failure repeatable; a timed run takes a fresh seed, so that each one
    // tries other damage.
    std::mt19937 random(seconds ? std::random_device()() : 14);
    int done = 0;
    for (; done < rounds || std::chrono::steady_clock::now() < end; ++done) once(random);
    if (seconds) std::printf("%d damaged files\n", done);
}

static std::size_t below(std::mt19937& random, std::size_t limit) { return random() % limit; }

static File copyOf(std::span<const u8> file) { return {file.begin(), file.end()}; }

// Half the time the byte gets a random value, otherwise one of its bits is flipped. The file must
// not be empty.
static void changeByte(std::mt19937& random, File& file) {
    u8& byte = file[below(random, file.size())];
    byte = random() % 2 ? static_cast<u8>(random()) : static_cast<u8>(byte ^ 1u << random() % 8);
}

// Overwrites an aligned word in the first `within` bytes, with values at which offset and length
// checks tend to break: zero, the largest ones, and ones close to the file's size. The file needs
// at least 4 bytes. With 10 bytes the position is drawn from 0 to 6 and rounded down to 0 or 4, so
// the write ends inside the file.
static void changeWord(std::mt19937& random, File& file, std::size_t within) {
    const u32 size = static_cast<u32>(file.size());
    const std::array<u32, 10> words = {0, 1, 0xFFFFFFFF, 0x7FFFFFFF, 0x0FFFFFFF, size, size - 8, size - 12, static_cast<u32>(random() % size), 65536};
    const std::size_t at = below(random, std::min(within, file.size() - 3)) & ~3u;
    std::memcpy(&file[at], &words[random() % words.size()], 4);
}

static void damage(std::mt19937& random, File& file) {
    static constexpr std::size_t HeaderBytes = 404;
    for (std::size_t changes = 1 + random() % 4; changes > 0; --changes) {
        switch (random() % 8) {
        case 0: changeByte(random, file); break;
        // Cuts off up to 63 bytes but leaves 4, which changeWord needs if it comes next.
        case 1: file.resize(std::max<std::size_t>(4, file.size() - below(random, std::min<std::size_t>(64, file.size())))); break;
        case 2:
        case 3: changeWord(random, file, HeaderBytes); break;
        default: changeWord(random, file, file.size()); break;
        }
    }
}

void FuzzTracks_Level(std::mt19937& random) {
    static const int s_entry = ids::Archive::level(3);
    const bool isSmall = random() % 32 != 0;  // complete levels take long, so they are used rarely
    LevelPair pair;
    pair.lev = isSmall ? SmallLevel().file() : copyOf(TestLevel_File(s_entry + 1));
    pair.vrm = isSmall ? SmallVrm_List({SmallVrm_Image(640, 0, 4, 4), SmallVrm_Image(0, 0, 2, 2)}) : copyOf(TestLevel_File(s_entry));
    // Levels are damaged in three of four rounds and textures in one of four, so in 3 of 16 rounds
    // both stay whole and the readers get past their first checks.
    if (random() % 4) damage(random, pair.lev);
    if (random() % 4 == 0) damage(random, pair.vrm);
    LevelPair_Verify(pair);
    LevelPair_ListWeaponCrates(pair);
    Lev_RoadDigest(pair.lev);
    if (isSmall) return;
    IconPicture picture;
    IconPicture_Compose(pair.lev, pair.vrm, picture);
}

void Fuzz_DamageText(std::mt19937& random, std::string& text) {
    static constexpr std::array<const char*, 12> Pieces = {"\"", "{", "}", "[", "]", ",", ":", "\\u0000", "\xF0\x9F", "99999999999999999999", "1e999", "null"};
    for (std::size_t changes = 1 + random() % 4; changes > 0; --changes) {
        // `length` may be 0 and never reaches past the end: at the last character it is 0 or 1.
        const std::size_t at = below(random, text.size()), length = below(random, std::min<std::size_t>(text.size() - at, 40) + 1);
        switch (random() % 4) {
        case 0: text[at] = static_cast<char>(random()); break;
        case 1: text.replace(at, length, Pieces[random() % Pieces.size()]); break;
        case 2: text.insert(at, text.substr(below(random, text.size()), length)); break;
        // Erases at least one character. Where `length` already reaches the end it is at least 1;
        // elsewhere there is room for one more.
        default: text.erase(at, length + (text.size() == length + at ? 0 : 1)); break;
        }
        // The next change, and the next caller, need a character to pick, since below() divides by
        // the size.
        if (text.empty()) text = " ";
    }
}

void FuzzTracks_Manifest(std::mt19937& random) {
    static const std::string s_good = TestPackage().add("presentation", "metadata/seed-source.json", "{}").addRaceSettings(3).text();
    std::string text = s_good;
    Fuzz_DamageText(random, text);
    // A refusal isn't required, since some changes keep the manifest valid.
    Refusal_Catch(nullptr, [&] { return CustomPackage_ParseManifest(text, Sha256_Hex(Bytes_Of(text))); });
    // The same damaged text now serves as the race settings of a package whose manifest is whole,
    // so the damage reaches the reader of laps too.
    TestPackage package;
    CustomPackage_GetRaceLaps(*package.add("race_settings", "a.json", text.substr(0, 4000)).build());
}
