/*
 * Works out the vertex format from sample frames, as no field is read that names it. `look`
 * gathers samples from each kart, and `result`, called after that, tries every candidate packing
 * word: `fits` drops those whose stream has the wrong length, and `strays` ranks the rest by how
 * many coordinates leave the range of a byte. With the winner the models are then drawn as
 * triangles, and the sign of their volume tells whether height comes last.
 */
#include "game/engine/formats/frame_search.h"

#include "game/engine/formats/model_gate.h"

#include <algorithm>

void FrameSearch::add(const LevelData& file, Sample sample, ConsolePtr<u32> packing, u32 frames) {
    const u64 at = u64(reinterpret_cast<const u8*>(sample.frame) - file.bytes.data());
    if (packing.raw) sample.packed = file.find(packing, sample.vertices);
    // A packed sample needs all its frames inside the file, a plain one just the vertices of its
    // first frame. The test of `frameSize` also keeps the subtraction in `fits` above 0, and it
    // turns away a packed still, whose size is given as 0.
    const bool isWhole = packing.raw ? sample.packed && sample.frameSize > sizeof(ModelFrame) && file.at<u8>(at, u64(frames) * sample.frameSize)
                                     : file.at<u8>(at + sample.frame->verticesAt, 3 * u64(sample.vertices)) != nullptr;
    // `fits` counts the space for vertices from the end of the header, so they have to begin right
    // there.
    if (isWhole && sample.frame->verticesAt == sizeof(ModelFrame)) m_samples.push_back(sample);
}

void FrameSearch::addLod(const LevelData& file, const ModelLod& lod) {
    const auto needs = ModelCommands_Read(file, lod);
    if (!needs) return;
    const Sample still = {file.find(lod.commands) + 1, file.find(lod.frame), nullptr, needs->vertices, 0};
    if (!lod.animationCount && still.frame) return add(file, still, lod.packing, 1);
    const auto* const all = file.find(lod.animations, lod.animationCount);
    for (u32 i = 0; all && i < lod.animationCount; ++i) {
        const ModelAnimation* const one = file.find(all[i]);
        // An animation's first frame lies directly behind its record. One frame for each animation
        // is enough as a sample.
        const auto* const first = one ? file.at<ModelFrame>(file.offsetOf(all[i].raw) + u64(sizeof *one)) : nullptr;
        if (first) add(file, {still.commands, first, nullptr, needs->vertices, one->frameSize}, one->packing, ModelAnimation_StoredFrames(*one));
    }
}

void FrameSearch::look(LevelCopy&& kart) {
    // The copy is stored first and read afterwards, because the samples keep pointers into its
    // bytes.
    const LevelData file = m_karts.emplace_back(std::move(kart)).data();
    const ModelRecord* const model = file.at<ModelRecord>(0);
    const ModelLod* const lods = model && model->lodCount > 0 ? file.find(model->lods, u64(model->lodCount)) : nullptr;
    for (i32 i = 0; lods && i < model->lodCount; ++i) addLod(file, lods[i]);
}

// Plausible forms of the word for a packed vertex. Three widths of 3 bits leave 23 bits for three bases, so one base is narrower.
static std::vector<PackedWord> possibleWords() {
    enum { Width, Base };
    constexpr struct {
        int kind, number;
    } Orders[][6] = {{{Base, 0}, {Base, 1}, {Base, 2}, {Width, 0}, {Width, 1}, {Width, 2}},  // the word's fields, from its highest bit down
                     {{Width, 0}, {Width, 1}, {Width, 2}, {Base, 0}, {Base, 1}, {Base, 2}},
                     {{Width, 0}, {Base, 0}, {Width, 1}, {Base, 1}, {Width, 2}, {Base, 2}},
                     {{Base, 0}, {Width, 0}, {Base, 1}, {Width, 1}, {Base, 2}, {Width, 2}}};
    std::vector<PackedWord> words;
    for (const auto& order : Orders)
        for (int variant = 0; variant < 12; ++variant) {
            // The 12 variants combine three choices: which base is narrow, whether the coordinates
            // run backwards, and whether the narrow base lacks its lowest bit. Variant 10 has
            // narrow base 1, reversed order and a shift of 1.
            const int narrow = variant % 3;
            const bool isReversed = variant / 3 % 2;
            PackedWord word{};
            u32 left = 32;
            for (const auto& field : order) {
                const int number = isReversed ? 2 - field.number : field.number;
                const u8 bits = field.kind == Width ? 3 : number == narrow ? 7 : 8;
                // Fields are laid down from bit 32: a first field of 7 bits gets shift 25. Widths
                // and bases take 9 + 23 bits, so the last field ends at shift 0.
                left -= bits;
                (field.kind == Width ? word.width : word.base)[number] = {u8(left), bits};
            }
            word.baseShift[narrow] = variant >= 6;
            words.push_back(word);
        }
    return words;
}

bool FrameSearch::fits(const PackedWord& word) const {
    constexpr u32 Spare = 8;  // bytes; a frame may end with a few spare words
    return std::ranges::all_of(m_samples, [&](const Sample& sample) {
        if (!sample.packed) return true;
        const u32 bytes = PackedFrame_Bytes(sample.packed, sample.vertices, word), space = sample.frameSize - u32(sizeof(ModelFrame));
        // The first comparison keeps the unsigned difference from wrapping. With 100 bytes of
        // space, streams of 92 to 100 bytes pass.
        return bytes <= space && space - bytes <= Spare;
    });
}

// Counts coordinates that don't fit into a byte. The right form has next to none. A coordinate that is stored as a signed byte, not as a difference, decides
// whether the range of the following ones begins at -256 or at 0.
u32 FrameSearch::strays(const PackedWord& word) const {
    constexpr i32 Range = 256;
    constexpr u32 Alone = 7;
    const FrameForm form{false, true, word};
    u32 count = 0;
    for (const Sample& sample : m_samples) {
        if (!sample.packed) continue;
        FrameReader reader(*sample.frame, sample.packed, form);
        i32 lowest[3] = {};
        for (u32 i = 0; i < sample.vertices; ++i) {
            reader.next();
            for (int k = 0; k < 3; ++k) {
                // A width field of 7 means 8 bits, which replace the sum. If they give -20, the
                // following sums should lie in -256 to -1; if they give 20, in 0 to 255.
                if ((sample.packed[i] >> word.width[k].shift & Alone) == Alone) lowest[k] = reader.sum(k) < 0 ? -Range : 0;
                // As an unsigned number, a sum below the range becomes huge, so one comparison
                // tests both ends. From -256 on, -20 gives 236 and passes, while 3 gives 259 and
                // counts.
                count += u32(reader.sum(k) - lowest[k]) >= u32(Range);
            }
        }
    }
    return count;
}

namespace {
struct Point {
    i64 x, y, z;
};

class Volume {  // `sum` is above 0 if the drawn shape is inside out
public:
    void take(u32 command, const Point& point) {
        // A strip drops its oldest corner, a fan keeps its first one: after A, B, C the point D
        // makes B, C, D in a strip and A, C, D in a fan. Below three points both must shift, or
        // the corners of the strip before would stay.
        if (!(command & ModelCommand::Fan) || m_length < 3) m_corner[0] = m_corner[1];
        m_corner[1] = m_corner[2];
        m_corner[2] = point;
        if (command & ModelCommand::NewStrip || !m_length) {
            m_first = command;
            m_length = 1;
        } else if (++m_length >= 3) {
            // The first triangle takes its flags from the command that began the strip, each later
            // one from its own command.
            add(m_length == 3 ? m_first : command);
        }
    }
    i64 sum() const { return m_sum; }

private:
    void add(u32 command) {
        // A triangle that is drawn from both sides doesn't tell which side is outside.
        if (!(command & ModelCommand::TestBackface)) return;
        const auto& [a, b, c] = m_corner;
        // Six times the signed volume between the triangle and the origin. Over a closed shape the
        // pieces add up to the volume, wherever the origin lies, and swapping two axes turns the
        // sign round.
        const i64 piece = a.x * (b.y * c.z - b.z * c.y) + a.y * (b.z * c.x - b.x * c.z) + a.z * (b.x * c.y - b.y * c.x);
        m_sum += command & ModelCommand::FlipBackface ? -piece : piece;
    }
    Point m_corner[3] = {};
    u32 m_length = 0, m_first = 0;
    i64 m_sum = 0;
};
}  // namespace

// True: the models look inside out, so this disc stores height last.
bool FrameSearch::isInsideOut(const FrameForm& form) const {
    i64 inside = 0;
    for (const Sample& sample : m_samples) {
        if (sample.packed && !form.knowsPacked) continue;
        FrameReader reader(*sample.frame, sample.packed, form);
        // A command names its slot with 8 bits, hence 256 slots. A command with `OldVertex` takes
        // the point from its slot and must not advance the reader, or all later vertices would
        // shift.
        Point held[256] = {};
        Volume volume;
        for (const u32* command = sample.commands; *command != ModelCommand::End; ++command) {
            if (*command <= ModelCommand::LastColour) continue;
            Point& point = held[*command >> 16 & 0xFF];
            if (!(*command & ModelCommand::OldVertex)) {
                const SVec3 vertex = reader.next();
                point = {vertex.x, vertex.y, vertex.z};
            }
            volume.take(*command, point);
        }
        inside += volume.sum();
    }
    return inside > 0;
}

FrameForm FrameSearch::result() const {
    constexpr u32 Few = 50;  // one coordinate in this many may be out of range
    FrameForm form{};
    u32 coordinates = 0, fewest = ~0u;
    for (const Sample& sample : m_samples) coordinates += sample.packed ? 3 * sample.vertices : 0;
    for (const PackedWord& word : possibleWords()) {
        // Without packed samples `fits` would accept every word, so `coordinates` is tested first.
        // Then `fewest` stays at its highest value and packed frames count as unreadable.
        const u32 count = coordinates && fits(word) ? strays(word) : ~0u;
        if (count < fewest) form.packed = word, fewest = count;
    }
    // Of 6000 coordinates 120 may stray; below 50 coordinates the division gives 0 and none may.
    form.knowsPacked = fewest <= coordinates / Few;
    // Has to come last: it decodes packed samples with the chosen word, and skips them if
    // `knowsPacked` is false. `heightLast` is still false here, so the volume is measured in the
    // order x, y, z.
    form.heightLast = isInsideOut(form);
    return form;
}

std::vector<std::string> FrameForm_Describe(const FrameForm& form) {
    std::vector<std::string> lines;
    if (form.heightLast) lines.push_back("models: the height of a vertex comes last");
    if (form.knowsPacked) lines.push_back("models: packed animations are understood");
    return lines;
}
