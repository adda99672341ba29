/*
 * Offers two separate services. The texture search walks from a level's instances to a model, its
 * LODs and their texture layouts, and checks each step against the file's bounds through
 * `LoadedFile`. The measuring functions decode the vertices of the first LOD's first frame in
 * `measure` and derive sizes from the bounds; they follow the model's pointers directly, so these
 * must be valid.
 */
#include "ap/content/model_reader.h"

#include "game/engine/formats/frame_reader.h"
#include <algorithm>

namespace {

// The command limit ends the walk through a list that has no end mark.
constexpr u32 MostCommands = 2048, TextureNumber = 0x1FF;
constexpr u16 BlendMask = 3 << 5, Opaque = 3 << 5;

// A file in the console's memory. `get` returns null for data that doesn't lie completely inside the file.
class LoadedFile {
public:
    LoadedFile(const void* start, u32 size) : m_start(console_ptr::encode(start)), m_size(size) {}

    template <class T> const T* get(ConsolePtr<T> pointer, u32 index = 0) const {
        // Computed in 64 bits, so a large index can't wrap around. In a file of 100 bytes, an
        // 8-byte item at offset 92 is accepted and one at 93 gives null. A pointer below the start
        // would wrap in the subtraction, hence the separate test.
        const u64 offset = u64(pointer.raw - m_start) + u64(index) * sizeof(T);
        return pointer.raw >= m_start && offset + sizeof(T) <= m_size ? pointer.get() + index : nullptr;
    }

private:
    u32 m_start, m_size;
};

// Texture numbers count from 1, and 0 means no texture, so the largest number is also the count of
// table entries: numbers 3, 7 and 0 give 7. The walk starts at word 1, as the list's first word
// isn't a command.
u32 mostTextures(const LoadedFile& file, const ModelLod& lod) {
    u32 most = 0;
    for (u32 i = 1; i <= MostCommands; i++) {
        const u32* command = file.get(lod.commands, i);
        if (!command || *command == ModelCommand::End) break;
        if (*command > ModelCommand::LastColour) most = std::max(most, *command & TextureNumber);
    }
    return most;
}

bool describe(const TextureLayout& layout, int size, TextureRegion& out) {
    const auto [left, right] = std::minmax({layout.u0, layout.u1, layout.u2});  // without u3: a triangle has no fourth corner
    const auto [top, bottom] = std::minmax({layout.v0, layout.v1, layout.v2});
    const int mode = layout.page >> 7 & 3;
    // The corners are inclusive: 0 to 63 is 64 texels.
    if (right - left + 1 != size || bottom - top + 1 != size) return false;
    if (mode > 1 || (layout.page & BlendMask) != Opaque) return false;
    // Splits the packed words into places in video memory. Page 0x7A gives x = 10 * 64 = 640 and y
    // = 256, with both blend bits set and mode 0.
    out = {u16((layout.page & 15) * 64),
           u16((layout.page >> 4 & 1) * 256),
           u16((layout.palette & 63) * 16),
           u16(layout.palette >> 6),
           left,
           top,
           u16(size),
           u16(size),
           u8(mode)};
    return true;
}

bool findInLod(const LoadedFile& file, const ModelLod& lod, int size, TextureRegion& out) {
    const u32 count = mostTextures(file, lod);
    for (u32 i = 0; i < count; i++) {
        const ConsolePtr<TextureLayout>* entry = file.get(lod.textures, i);
        // A table that leaves the file ends the search, while a single bad layout is just passed
        // over.
        if (!entry) return false;
        const TextureLayout* layout = file.get(*entry);
        if (layout && describe(*layout, size, out)) return true;
    }
    return false;
}

const ModelFrame* firstFrame(const ModelLod& lod, const u32*& packed) {
    const ModelAnimation* const animation = lod.animationCount && lod.animations ? lod.animations[0].get() : nullptr;
    // The packing has to belong to the frame that is returned: the LOD's own for its own frame,
    // else the animation's.
    packed = (lod.frame || !animation ? lod.packing : animation->packing);
    if (lod.frame) return lod.frame;
    // The first frame lies directly behind the animation's header. The top bit of `frameCount`
    // isn't part of the count: 0x8003 means 3 frames, 0x8000 none.
    return animation && animation->frameCount & 0x7FFF ? reinterpret_cast<const ModelFrame*>(animation + 1) : nullptr;
}

u32 vertexCount(const ModelLod& lod) {
    u32 count = 0;
    if (!lod.commands) return 0;
    for (u32 i = 1; i <= MostCommands && lod.commands[i] != ModelCommand::End; i++)
        count += lod.commands[i] > ModelCommand::LastColour && !(lod.commands[i] & ModelCommand::OldVertex);
    return count;
}

struct ModelBounds {
    u8 low[3], high[3];  // smallest and largest coordinates, counted from the frame's origin
};

bool measure(const ModelRecord& model, const ModelFrame*& frame, ModelBounds& out) {
    if (model.lodCount < 1 || !model.lods) return false;
    const u32* packed;
    frame = firstFrame(*model.lods, packed);
    const u32 count = vertexCount(*model.lods);
    if (!frame || !count) return false;
    FrameReader reader(*frame, packed);
    // Starts inside out, so the first vertex sets both limits.
    out = {{255, 255, 255}, {0, 0, 0}};
    for (u32 i = 0; i < count; i++) {
        const SVec3 vertex = reader.next();
        for (int axis = 0; axis < 3; axis++) {
            // Takes the origin off again, which leaves a coordinate that fits a byte.
            const u8 step = u8((&vertex.x)[axis] - frame->origin[axis]);
            out.low[axis] = std::min(out.low[axis], step);
            out.high[axis] = std::max(out.high[axis], step);
        }
    }
    return true;
}

}  // namespace

bool Model_FindTexturePage(const LevelHeader* level, u32 fileSize, i32 modelId, bool small, TextureRegion& out) {
    const LoadedFile file(level, fileSize);
    // Must come before the level's header is read, as a shorter file doesn't contain all of it.
    if (fileSize < sizeof *level) return false;
    for (u32 i = 0; i < level->instanceCount; i++) {
        const InstanceDef* instance = file.get(level->instances, i);
        if (!instance) return false;
        const ModelRecord* model = file.get(instance->model);
        if (!model || model->id != modelId) continue;
        for (int lod = 0; lod < model->lodCount; lod++) {
            const ModelLod* found = file.get(model->lods, u32(lod));
            if (found && findInLod(file, *found, small ? 16 : 64, out)) return true;
        }
        // Further instances of the same model aren't searched.
        return false;
    }
    return false;
}

bool Model_LargestSpan(const ModelRecord& model, i16 origin[3], i32& span) {
    const ModelFrame* frame;
    ModelBounds bounds;
    if (!measure(model, frame, bounds)) return false;
    std::copy_n(frame->origin, 3, origin);
    span = 0;
    for (int axis = 0; axis < 3; axis++) span = std::max(span, bounds.high[axis] - bounds.low[axis]);
    // False as well when all vertices lie on one point, so the caller can divide by the span.
    return span != 0;
}

bool Model_GroundOffsets(const ModelRecord& model, ModelHeights& out) {
    const ModelFrame* frame;
    ModelBounds bounds;
    out = {};
    if (!measure(model, frame, bounds)) return false;
    const i32 scale = model.lods->scale[1];
    // A scale of 4096 is 1.0. With origin -20, steps 0 to 60 and scale 8192, low is -40 and high
    // 80, so lift is 40, top 80 and height 120.
    const i32 low = (frame->origin[1] + bounds.low[1]) * scale / 4096, high = (frame->origin[1] + bounds.high[1]) * scale / 4096;
    out = {std::max(0, -low), high, (bounds.high[1] - bounds.low[1]) * scale / 4096};
    return true;
}
