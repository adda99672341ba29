// Models of custom racers: a file with the length of the data, the data, the length of its relocation words, and these.
#include "core/files.h"
#include "game/engine/formats/model_format.h"
#include "game/engine/loading/bigfile.h"
#include "game/world/kart/racers.h"
#include "psx/console_space.h"

#include <cstring>

namespace {
// `Lengths` is the size of the two length words, 4 bytes each.
constexpr std::size_t LargestFile = 4 << 20, Lengths = 8;

// Copies the bytes because the second length stands behind data of any length, so its address need
// not be a multiple of 4.
u32 wordAt(Bytes bytes, std::size_t at) {
    u32 word;
    std::memcpy(&word, bytes.data() + at, sizeof word);
    return word;
}

struct Parts {
    Bytes data, relocations;
};
// The two parts and both lengths must fill the file exactly: 1000 bytes of data and 40 of
// relocations need 1048 bytes.
bool takeApart(Bytes file, Parts& parts) {
    if (file.size() <= Lengths) return false;
    const std::size_t data = wordAt(file, 0);
    // Subtracting from the file size can't wrap after the check above, and the limit keeps the
    // second length word inside the file.
    if (data > file.size() - Lengths || data < sizeof(ModelRecord)) return false;
    const std::size_t relocations = wordAt(file, 4 + data);
    if (relocations != file.size() - Lengths - data || relocations % 4) return false;
    parts = {file.subspan(4, data), file.subspan(8 + data, relocations)};
    return Relocations_AreValid(parts.relocations, parts.data);
}

// The data moves to its final block first, since relocation turns offsets into pointers that
// depend on that address.
ModelRecord* place(const Parts& parts) {
    void* const block = Arena_Alloc(u32(parts.data.size()));
    if (!block) return nullptr;
    std::memcpy(block, parts.data.data(), parts.data.size());
    std::vector<u32> offsets(parts.relocations.size() / sizeof(u32));
    std::memcpy(offsets.data(), parts.relocations.data(), parts.relocations.size());
    Asset_RelocatePointers(block, offsets.data(), u32(offsets.size()));
    return static_cast<ModelRecord*>(block);
}

// Scales to five eighths: 4096 becomes 2560.
void shrink(ModelRecord& model) {  // models are made for menus, where karts are larger
    for (i32 lod = 0; lod < model.lodCount; ++lod)
        for (i16& scale : model.lods.get()[lod].scale) scale = i16(scale * 5 >> 3);
}

// Reads a file at most once. A failure is remembered, so later calls return null without touching
// the disk. The model is shrunk only when it is first loaded; doing so on each call would make it
// smaller every time.
ModelRecord* load(RacerModelFile& file, bool smaller) {
    if (file.model || file.failed || file.path.empty()) return file.model;
    const auto bytes = File_ReadWhole(file.path, LargestFile);
    Parts parts;
    if (bytes && takeApart(*bytes, parts)) file.model = place(parts);
    file.failed = !file.model;
    if (file.model && smaller) shrink(*file.model);
    return file.model;
}
RacerEntry* entry(i32 slot) { return slot >= 0 && slot < Racers_Count() ? &Racers_Table()[std::size_t(slot)] : nullptr; }
}  // namespace

ModelRecord* Racer_RaceModel(i32 slot) {
    RacerEntry* const racer = entry(slot);
    return racer ? load(racer->raceModel, !racer->keepsSize) : nullptr;
}
ModelRecord* Racer_MenuModel(i32 slot) {
    RacerEntry* const racer = entry(slot);
    return racer ? load(racer->menuModel, false) : nullptr;
}
