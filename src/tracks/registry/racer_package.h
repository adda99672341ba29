// Custom racers as they are published.
#pragma once
#include "core/digest.h"
#include <optional>
#include <vector>

struct RacerFile {  // a file directly in the racer's folder
    std::string name, sha256;
    u32 bytes = 0;  // 0: no such file
};
struct RacerVoice : RacerFile {
    u8 flags = 0, volume = 0;  // flags: 4 speech, 2 plays until stopped
    u16 pitch = 0;             // 4096 plays 44,100 samples a second
    u16 life = 0;              // playing time, in 150ths of a second
};

struct RacerManifest {
    std::string id, name, shortName, version, authors;
    i32 character = 0;  // the game's racer on which this racer is based
    i32 engine = 0;     // EngineClass, which decides the kart's statistics
    bool hasWheels = true;
    i32 mask = -1;  // 1 Zeno, 0 Kolo, -1: the mask of `character`
    RacerFile model, portrait;
    RacerVoice voices[2];
};
RacerManifest RacerManifest_Parse(std::string_view text);  // throws if the text can't be used

struct NativeRacerCatalogueEntry {
    std::string id, name, authors, folder;
    i32 character = 0;
    u32 manifestBytes = 0;
    std::string manifestSha256;
};
// Throws if the text can't be used, for example if a racer has no `name`. Otherwise leaves out racers with invalid values.
std::vector<NativeRacerCatalogueEntry> RacerList_Parse(std::string_view text, std::size_t most);

inline constexpr std::size_t MostRacerManifestBytes = 65536, MostRacerModelBytes = 512 << 10, MostRacerVoiceBytes = 128 << 10;

// A racer's picture, byte for byte as in its file: 44 x 26 pixels of 16 colours.
struct RacerPortrait {
    static constexpr int Width = 44, Height = 26;
    char magic[4];
    u16 width, height;
    u16 colours[16];
    u8 pixels[Width * Height / 2];  // two pixels a byte, the left one in the low half

    bool isValid() const;
};
static_assert(sizeof(RacerPortrait) == 612);
std::optional<RacerPortrait> RacerPortrait_Read(Bytes file);
std::optional<RacerPortrait> RacerPortrait_ReadFile(const std::string& path);

bool RacerFiles_IsSafeFolderName(std::string_view name);
