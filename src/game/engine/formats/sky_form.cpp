/*
 * Finds out in which order a sky record stores its words, and reads it into a Skybox. A form
 * combines one layout of the leading words with one layout of the sectors. SkyForm_Find() tries
 * the forms in ascending order and takes the first whose result passes isSky(); SkyForm_Read()
 * looks up the word positions of a form in the two tables.
 */
#include "game/engine/formats/sky_form.h"

#include "game/engine/formats/sky_gate.h"

#include <algorithm>

namespace {
constexpr u32 Sectors = std::size(Skybox{}.sectors);

struct Head {  // the words before the sectors: position of each word, -1 if the form lacks the word; size: number of these words
    i8 flags, vertexCount, vertices, size;
};
constexpr Head Heads[] = {{0, 1, 2, 3}, {0, 2, 1, 3}, {-1, 0, 1, 2}, {-1, 1, 0, 2}};

enum class Counts : u8 { Words, Halves };
// `count`, `triangles`: positions of the first sector's triangle count and triangle pointer; `step`: words from one sector's pointer to the next; `size`:
// number of words for all sectors
struct Body {
    u8 count, triangles, step;
    Counts counts;
    u8 size;
};
constexpr Body Bodies[] = {{0, 1, 2, Counts::Words, 16}, {1, 0, 2, Counts::Words, 16},  {0, 8, 1, Counts::Words, 16},
                           {8, 0, 1, Counts::Words, 16}, {0, 4, 1, Counts::Halves, 12}, {8, 0, 1, Counts::Halves, 12}};
static_assert(std::size(Heads) * std::size(Bodies) == SkyForms);

// With 6 bodies, form 8 means head 1 and body 2. Reordering either table changes what a form
// number stored in a level header means. The modulo keeps every u8 value inside the table.
const Head& headOf(u8 form) { return Heads[form / std::size(Bodies) % std::size(Heads)]; }
const Body& bodyOf(u8 form) { return Bodies[form % std::size(Bodies)]; }

bool isSky(const LevelData& level, const Skybox& sky) {
    constexpr u32 Most = 4096;
    if (sky.vertexCount < 3 || sky.vertexCount > Most || !level.find(sky.vertices, sky.vertexCount)) return false;
    const auto isSector = [&](const SkySector& sector) { return !sector.triangleCount || level.find(sector.triangles, sector.triangleCount); };
    // SkyGate_IsSound() comes last because it needs triangle lists that lie in the level. A sky
    // without a single triangle is refused, which also keeps a record of zeros from matching.
    return std::ranges::all_of(sky.sectors, isSector) && std::ranges::any_of(sky.sectors, [](const SkySector& sector) { return sector.triangleCount; }) &&
           SkyGate_IsSound(level, sky);
}
}  // namespace

u32 SkyForm_Bytes(u8 form) { return 4u * u32(headOf(form).size + bodyOf(form).size); }

Skybox SkyForm_Read(const u32* record, u8 form) {
    const Head& head = headOf(form);
    const Body& body = bodyOf(form);
    const u32* const parts = record + head.size;
    Skybox sky{head.flags < 0 ? 0 : record[head.flags], record[head.vertexCount], {}, {}};
    sky.vertices.raw = record[head.vertices];
    for (u32 i = 0; i < Sectors; ++i) {
        // Two counts share a word, the lower half first: sector 3 has the upper half of the second
        // word.
        const u32 halves = parts[body.count + i / 2] >> 16 * (i % 2) & 0xFFFF;
        sky.sectors[i].triangleCount = body.counts == Counts::Halves ? halves : parts[body.count + i * body.step];
        sky.sectors[i].triangles.raw = parts[body.triangles + i * body.step];
    }
    return sky;
}

std::optional<u8> SkyForm_Find(const LevelData& level, u32 offset) {
    for (u8 form = 0; form < SkyForms; ++form) {
        const u32* const record = level.at<u32>(offset, SkyForm_Bytes(form) / 4);
        if (record && isSky(level, SkyForm_Read(record, form))) return form;
    }
    return {};
}
