/*
 * Makes the download of a custom racer from a kart model of the test disc, a painted face and a
 * generated sound. The constructor fills `files` first and writes the manifest last, because the
 * manifest holds the size and hash of each file. `listed` then hashes the manifest in turn. A test
 * that changes a file afterwards therefore breaks the match with its manifest entry.
 */
#include "tests/support/made_racer.h"

#include "core/ids/archive.h"
#include "game/engine/formats/model_format.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"

#include <cstring>

using nlohmann::json;

// Indexed by character number without a check, so `MadeRacer` accepts 0 to 7.
static constexpr const char* Templates[] = {"dax", "malgrim", "throk", "mirren", "gorvin", "gatorion", "frostbit", "mewla"};

static std::vector<u8> kartOf(int character) {
    const DiscReader disc(TestDisc_Image());
    const ArchiveReader archive(*disc.file("BIGFILE.BIG"));
    const auto entry = archive.entry(ids::Archive::SingleModel0 + character);
    std::vector<u8> file(entry.begin(), entry.end());
    // The game shrinks the models of custom racers to 5/8 of their size.
    const u32 lods = Reader_Get<u32>(file, 4 + offsetof(ModelRecord, lods));
    for (int lod = 0; lod < Reader_Get<i16>(file, 4 + offsetof(ModelRecord, lodCount)); ++lod)
        for (int axis = 0; axis < 3; ++axis) {
            // Offsets in the model count from behind the file's first four bytes, hence the 4.
            u8* const at = file.data() + 4 + lods + lod * sizeof(ModelLod) + offsetof(ModelLod, scale) + axis * 2;
            i16 scale;
            std::memcpy(&scale, at, 2);
            // Enlarging by 8/5 cancels that shrinking: 4096 becomes 6553, and 5/8 of this is 4095.
            // The scale must be below 20480 for the result to fit in 16 bits.
            scale = i16(scale * 8 / 5);
            std::memcpy(at, &scale, 2);
        }
    return file;
}

static std::vector<u8> face() {
    RacerPortrait portrait = {{'C', 'D', 'P', '1'}, RacerPortrait::Width, RacerPortrait::Height, {0x8000, 0x83E0, 0xFFFF, 0x801F}, {}};
    for (int y = 0; y < RacerPortrait::Height; ++y)
        for (int x = 0; x < RacerPortrait::Width; ++x) {
            const bool isEye = y > 6 && y < 12 && (x / 8 == 1 || x / 8 == 3), isMouth = y > 17 && y < 21 && x > 10 && x < 34;
            // Each byte holds two pixels, the even column in its low half. An eye pixel (colour 2)
            // in an odd column adds 0x20.
            portrait.pixels[(y * RacerPortrait::Width + x) / 2] |= u8((isEye ? 2 : isMouth ? 3 : 1) << (x % 2 * 4));
        }
    const u8* const bytes = reinterpret_cast<const u8*>(&portrait);
    return {bytes, bytes + sizeof portrait};
}

static std::vector<u8> voice(int seconds) {
    // A block of 16 bytes holds 28 samples. One second at 11025 Hz gives 393 whole blocks, or 6288
    // bytes.
    std::vector<u8> blocks(std::size_t(seconds) * 11025 / 28 * 16, 0);
    for (std::size_t at = 0; at < blocks.size(); at += 16) {
        blocks[at] = 2;
        // Each half byte is a sample, 7 or -7. Two bytes of each kind in turn make a square wave
        // that repeats every eight samples.
        for (int i = 2; i < 16; ++i) blocks[at + i] = i % 4 < 2 ? 0x77 : 0x99;
    }
    // This is the second byte of the last block. There must be at least one block, so `seconds`
    // can't be 0.
    blocks[blocks.size() - 15] = 1;  // marks the end of the sample
    return blocks;
}

MadeRacer::MadeRacer(int character) {
    files.model = kartOf(character);
    files.portrait = face();
    files.voices[0] = voice(1);
    const auto pin = [](const char* path, const std::vector<u8>& data) { return json{{"path", path}, {"bytes", data.size()}, {"sha256", Sha256_Hex(data)}}; };
    files.manifest =
        json{{"schema_version", 1},
             {"id", id},
             {"name", name},
             {"short_name", "Rosa"},
             {"template", Templates[character]},
             {"engine", "speed"},
             {"files", {{"model", pin("kart.mdl", files.model)}, {"portrait", pin("face.bin", files.portrait)}, {"voice_0", pin("one.adp", files.voices[0])}}}}
            .dump();
}

json MadeRacer::listed() const {
    // The character number isn't stored, so the template is read back from the manifest.
    return {{"id", id},
            {"name", name},
            {"folder", folder},
            {"template", json::parse(files.manifest)["template"]},
            {"manifest", {{"sha256", Sha256_Hex(Bytes_Of(files.manifest))}, {"bytes", files.manifest.size()}}}};
}
