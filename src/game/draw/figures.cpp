/*
 * Loads character models from the archive along with the one picture that holds their textures,
 * and enters them in the model table for a podium or the credits. The picture goes to the
 * renderer's extra page, and the texture layouts of each model are then marked so that they point
 * there. Figures_Bind works out which ids the scene needs and the table lacks, and loads them one
 * by one; a character whose figure can't be used gets a kart. Models take memory from the selected
 * pack, so the pack is switched before loading and switched back afterwards.
 */
#include "game/draw/figures.h"

#include "core/ids/archive.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/draw/extra_pictures.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/model_gate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/mempack.h"
#include "psx/gpu/draw_splits.h"

#include <algorithm>
#include <cctype>
#include <cstring>

using namespace ids;

namespace {
constexpr VramRect Picture = {512, 0, 384, 256};  // place in the video memory for which the figures were made
// Highest id that counts as a figure. It also sizes the table of files, so an id must be checked
// against it before it serves as an index.
constexpr i32 LastFigure = Model::PodiumStand;

// Walks a list of images: a tag word, then a byte count and the data of each image. The first
// image that covers exactly `Picture` is handed to the renderer, others are skipped. False: no
// file, a wrong tag, a block that runs past the end, or no such image.
bool loadPicture() {
    const auto file = Bigfile_ReadEntryAlloc(Archive::TitlePicture0);
    u32 size = 0;
    if (!file || file->size() < 8) return false;
    std::memcpy(&size, file->data(), 4);
    if (size != VramImageList) return false;
    // Blocks are padded to four bytes: a count of 10 moves `at` on by 12.
    for (std::size_t at = 4; at + 4 <= file->size(); at += (size + 3) & ~3u) {
        std::memcpy(&size, file->data() + at, 4);
        at += 4;
        VramImage image;
        // `at` can't be beyond the end of the file here, so the subtraction doesn't wrap.
        if (size < sizeof image || size > file->size() - at) return false;
        std::memcpy(&image, file->data() + at, sizeof image);
        const VramRect rect = {i16(image.x), i16(image.y), i16(image.width), i16(image.height)};
        // At two bytes a texel, 384 x 256 texels need 196608 bytes behind the image's header.
        if (rect != Picture || size < sizeof image + 2u * Picture.width * Picture.height) continue;
        std::vector<u16> texels(std::size_t(Picture.width) * Picture.height);
        std::memcpy(texels.data(), file->data() + at + sizeof image, texels.size() * 2);
        Gpu_LoadExtraPicture(Picture, texels.data());
        return true;
    }
    return false;
}

// Bits 0 to 3 of `page` count steps of 64 across, bit 4 selects the lower half, and bits 7 and 8
// hold the colour depth. Page 0x0A starts at x = 640, which is inside. A palette must lie in the
// picture too: 0x0020 means x = 512, y = 0.
bool isInPicture(const TextureLayout& layout) {
    constexpr i32 PageWidth = 64, PageHeight = 256, DirectColours = 2, PaletteStep = 16;
    const auto holds = [](i32 x, i32 y) { return x >= Picture.x && x < Picture.x + Picture.width && y >= Picture.y && y < Picture.y + Picture.height; };
    const bool hasPalette = (layout.page >> 7 & 3) < DirectColours;
    return holds((layout.page & 15) * PageWidth, (layout.page >> 4 & 1) * PageHeight) &&
           (!hasPalette || holds((layout.palette & 63) * PaletteStep, layout.palette >> 6));
}

// False: the model has textures that aren't in the figures' picture.
bool useExtraPage(const LevelData& file, const ModelLod& lod) {
    const auto needs = ModelCommands_Read(file, lod);
    const auto* const textures = needs ? file.find(lod.textures, needs->textures) : nullptr;
    for (u32 i = 0; textures && i < needs->textures; ++i) {
        TextureLayout* const layout = file.find(textures[i]);
        if (!layout || ExtraPicture_IsPage(layout->page)) continue;  // several textures may share a layout
        // Layouts marked before this return keep their mark, but `loadModel` then gives up the
        // whole model.
        if (!isInPicture(*layout)) return false;
        layout->page |= ExtraPageMark;
    }
    return true;
}

// Reads the file into a block of fixed size, checks it, and cuts the block to the size of the
// file. Null: too little memory, no file, or a model that fails a check.
ModelRecord* loadModel(i32 archiveFile) {
    constexpr i32 Room = 1 << 18, LeftForRace = 1 << 20;
    u32 size = 0;
    // 256 KiB for reading plus 1 MiB that must remain: 1310720 bytes have to be free.
    if (MemPack_FreeBytes() < Room + LeftForRace) return nullptr;
    void* const room = AllocMem(Room);
    auto* const model = static_cast<ModelRecord*>(Bigfile_ReadEntry(archiveFile, true, room, Room, &size));
    const LevelData file = {{reinterpret_cast<u8*>(model), model ? size : 0}, model ? PsxSpace_ToConsole(model) : 0};
    // The order counts: the size is checked before `lodCount` is read, and the gate must pass the
    // file before `lods` is followed. `useExtraPage` comes last, since it changes the layouts.
    const bool isSound = model && size >= sizeof *model && ModelGate_PassAlone(file) && model->lodCount > 0 &&
                         std::all_of(model->lods.get(), model->lods.get() + model->lodCount, [&](const ModelLod& lod) { return useExtraPage(file, lod); });
    // Resizes the latest block, so nothing else may be left allocated after `AllocMem` above.
    MemPack_ReallocLast(isSound ? i32(size) + 4 : 0);
    return isSound ? model : nullptr;
}

// Discs may number the figures' files differently. So a file is known by the id of the model with which it begins.
using FigureFiles = std::array<i16, LastFigure + 1>;
// The result is indexed by model id, and 0 means that no file was found. If two files begin with
// the same id, the first one counts.
FigureFiles findFiles() {
    FigureFiles files = {};
    for (i32 file = Archive::TitlePicture0 + 1; file < Archive::MenuExtra; ++file) {
        const auto start = Bigfile_ReadStart(file);
        ModelRecord model;
        if (!start) continue;
        std::memcpy(&model, start->data() + 4, sizeof model);
        const bool isFigure = std::isalnum(u8(model.name[0])) && model.id >= Model::Podium0 && model.id <= LastFigure && model.lodCount > 0;
        if (isFigure && !files[std::size_t(model.id)]) files[std::size_t(model.id)] = i16(file);
    }
    return files;
}

// `id` must be between Podium0 and LastFigure. The archive is searched only at the first call,
// since the table is static.
ModelRecord* loadFigure(i32 id) {
    static const FigureFiles files = findFiles();
    ModelRecord* const figure = files[std::size_t(id)] ? loadModel(files[std::size_t(id)]) : nullptr;
    // Ids from Podium0 on follow the order of the characters. Ids beyond them, such as the stand,
    // have no kart to take their place and can end up null.
    const i32 character = id - Model::Podium0;
    if (figure || character >= CharacterCount) return figure;
    NativeLog_Print("[VEK] No figure for character %d, who comes with the kart\n", character);
    u32 size;
    ModelRecord* const kart = Model_FindKart(character);
    return kart ? kart : static_cast<ModelRecord*>(LoadQueue_LoadRamFile(nullptr, Archive::SingleModel0 + character, &size));
}

std::vector<i32> figuresFor(const GameState& game) {
    std::vector<i32> ids;
    if (game.gameMode2 & GameMode2::CreditsScene) {
        for (i32 character = 0; character < CharacterCount; ++character) ids.push_back(Model::Podium0 + character);
        ids.push_back(Model::Lirra0);
    } else if (game.sceneWord && (game.gameMode & GameMode::Hub)) {
        ids.assign(std::begin(game.podiumPlaces), std::end(game.podiumPlaces));
        ids.push_back(Model::PodiumStand);
    }
    // The range is tested first, because only an id within it may index the table. Models that are
    // already there are kept.
    std::erase_if(ids, [&](i32 id) { return id < Model::Podium0 || id > LastFigure || game.modelTable[id]; });
    return ids;
}
}  // namespace

// Without the picture, no model is read, since its textures would have nothing to show.
ModelRecord* Figure_Load(i32 archiveFile) { return loadPicture() ? loadModel(archiveFile) : nullptr; }

void Figures_Bind(GameState& game) {
    const std::vector<i32> ids = figuresFor(game);
    if (ids.empty()) return;
    const i32 memory = Globals().mempackNumber;
    MemPack_Select(0);  // has more space than the memory of a hub
    loadPicture();
    for (const i32 id : ids) game.modelTable[id] = loadFigure(id);
    MemPack_Select(memory);
}

// Only the picture is read again; the model table is left as it is.
void Figures_RestorePicture(const GameState& game) {
    if ((game.gameMode2 & GameMode2::CreditsScene) || game.sceneWord) loadPicture();
}
