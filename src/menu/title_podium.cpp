#include "menu/title_podium.h"

#include "core/ids/archive.h"
#include "core/log.h"
#include "game/draw/extra_pictures.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/model_gate.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/mempack.h"

#include <cstring>

using namespace ids;

namespace {
constexpr VramRect Place = {512, 0, 384, 256};

// Loads the file's picture into the renderer's extra page. False: the file has no picture for `Place`, or loading has failed.
bool loadPicture(const std::vector<u8>& file) {
    u32 size = 0;
    std::memcpy(&size, file.data(), 4);
    if (size != VramImageList) return false;
    for (std::size_t at = 4; at + 4 <= file.size(); at += (size + 3) & ~3u) {
        std::memcpy(&size, file.data() + at, 4);
        at += 4;
        VramImage image;
        if (size < sizeof image || size > file.size() - at) return false;
        std::memcpy(&image, file.data() + at, sizeof image);
        const VramRect rect = {i16(image.x), i16(image.y), i16(image.width), i16(image.height)};
        if (rect != Place || size < sizeof image + 2u * Place.width * Place.height) continue;
        std::vector<u16> texels(std::size_t(Place.width) * Place.height);
        std::memcpy(texels.data(), file.data() + at + sizeof image, texels.size() * 2);
        return ExtraPicture_Load(Place, texels.data());
    }
    return false;
}

void useExtraPage(const LevelData& file, const ModelLod& lod) {
    const auto needs = ModelCommands_Read(file, lod);
    const auto* const textures = needs ? file.find(lod.textures, needs->textures) : nullptr;
    for (u32 i = 0; textures && i < needs->textures; ++i)
        if (TextureLayout* const layout = file.find(textures[i])) layout->page |= ExtraPageMark;
}

ModelRecord* loadModel() {
    constexpr u32 Room = 131072;
    u32 size = 0;
    void* const room = AllocMem(Room);
    auto* const model = static_cast<ModelRecord*>(Bigfile_ReadEntry(Archive::TitlePicture1, true, room, Room, &size));
    const LevelData file = {{reinterpret_cast<u8*>(model), model ? size : 0}, model ? PsxSpace_ToConsole(model) : 0};
    if (!model || size < sizeof *model || model->lodCount < 1 || !ModelGate_PassAlone(file)) {
        MemPack_ReallocLast(0);
        return nullptr;
    }
    for (i32 i = 0; i < model->lodCount; ++i) useExtraPage(file, model->lods[i]);
    return model;
}
}  // namespace

ModelRecord* TitlePodium_Load() {
    static bool isMissing = false;
    if (isMissing) return nullptr;
    const auto picture = Bigfile_ReadEntryAlloc(Archive::TitlePicture0);
    ModelRecord* const model = picture && picture->size() >= 8 && loadPicture(*picture) ? loadModel() : nullptr;
    isMissing = !model;
    if (!model) ApLog_Print("[AP] Title Lope: podium files unreadable, keeping Dax\n");
    return model;
}
