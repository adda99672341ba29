/*
 * Copies models out of other level files of the disc into `GameState::modelTable` and gathers
 * their textures in one picture. `borrow` takes one `Borrowing` through `Sources`: where a source
 * has a wanted model, both its files are read, the level copy is arranged and checked, and
 * `Pictures` redirects the texture layouts while the models are copied. The picture is uploaded
 * once, after the last source. After a saved state was loaded, `BorrowedModels_RestorePictures`
 * repeats the copying for the textures alone and leaves the table as it is.
 */
#include "ap/content/borrowed_models.h"

#include "ap/content/model_copy.h"
#include "ap/content/texture_reader.h"
#include "core/digest.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/game_state.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/mempack.h"
#include "psx/gpu/draw_splits.h"
#include "renderer/textures.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <vector>

using namespace ids;

namespace {
// Both files of a source need a pin here, because `readPinned` returns nothing for an entry
// without one. The source {7, 6}, for example, depends on the pins 7 and 6.
constexpr DiscFilePin Pins[] = {{7, 576392, ""},  {1, 551532, ""},  {6, 458808, ""}, {0, 458808, ""},
                                {25, 766928, ""}, {24, 458808, ""}, {117, 0, ""},    {116, 0, ""}};

struct Source {
    i32 level, pictures;  // index of the level and of its texture file in the game's archive
    std::initializer_list<i32> models;
    const char *taken, *missing;
};
constexpr const char *CratesTaken = "[TrackFill] retail time, weapon and Quenna crate models and textures loaded\n",
                     *CratesMissing = "[TrackFill] track fill unavailable: retail crate models or textures could not be verified and loaded\n";
// The index in this list becomes the `kind` of the texture cells, and the order of sources and
// models decides the order in which cells are filled.
constexpr Source Sources[] = {
    {1, 0, {Model::WeaponCrate, Model::FruitCrate}, CratesTaken, CratesMissing},
    {7, 6, {Model::TimeCrate1, Model::TimeCrate2, Model::TimeCrate3}, CratesTaken, CratesMissing},
    {25,
     24,
     {Model::LetterV, Model::LetterE, Model::LetterK},
     "[AP TRIAL LETTERS] retail V/E/K models and independent texture ready\n",
     "[AP TRIAL LETTERS] VEK Challenge unavailable: retail letter assets could not be verified/loaded; Trophy and Relic remain available\n"},
    {117, 116, {Model::QuennaFruit}, "[AP QUENNA] harvested the retail fruit\n", "[AP QUENNA] harvest failed (shape); packages keep the marker\n"}};

std::optional<std::vector<u8>> readPinned(i32 entry) {
    const auto pin = std::ranges::find(g_discFilePins, entry, &DiscFilePin::entry);
    // Without a pin `file` stays empty, so the next line returns before it reads through the end
    // iterator.
    auto file = pin == g_discFilePins.end() ? std::nullopt : Bigfile_ReadEntryAlloc(entry);
    if (!file || (pin->size && file->size() != pin->size)) return {};
    if (*pin->sha256 && !Sha256Hex_Equals(pin->sha256, Sha256_Hex(*file))) return {};
    return file;
}

// Collects textures of borrowed models in one picture, which the renderer keeps beside the video memory.
class Pictures {
public:
    void use(const std::vector<u8>* file, int number) { m_file = file, m_number = number; }

    // Copies the texture into the common picture and points the layout there. If the texture can't be copied, the layout stays as it is.
    void take(TextureLayout& layout) {
        const auto [u, v] = cornerOf(layout);
        // A cell that was filled earlier serves again if it comes from the same source and
        // contains the whole texture. Cells of other sources don't count, since the same page and
        // corner mean other texels in their files.
        for (std::size_t i = 0; i < m_faces.size(); ++i) {
            const CrateFace& known = m_faces[i];
            if (known.kind != m_number || known.u > u || known.v > v) continue;
            if (fits(layout, known) && Model_PatchFaceUv(layout, m_faces, int(i))) return;
        }
        // The corner moves left to a multiple of 4 and is capped so that the cell ends inside the
        // 256 texels of a page. With u = 70 the cell starts at 68, so the texture needs two more
        // texels of its width; therefore `fits` is asked again.
        const CrateFace face = {layout.page, layout.palette, u8(std::min(u & ~3, Farthest)), u8(std::min(int(v), Farthest)), u8(m_number)};
        if (m_faces.size() == MostFaces || !fits(layout, face)) return;
        const CrateFace alone[] = {face};
        // The new cell is first built alone in the scratch picture. If that fails, neither the
        // list of cells nor the common picture has changed.
        if (!Vrm_BuildAtlas(*m_file, alone, m_number, m_scratch->rgba)) return;
        m_faces.push_back(face);
        Vrm_BuildAtlas(*m_file, m_faces, m_number, m_texels->rgba);
        Model_PatchFaceUv(layout, m_faces, int(m_faces.size()) - 1);
    }
    void upload() const {
        // One texture serves all calls: it is created at the first upload and overwritten by later
        // ones.
        static u32 texture;
        if (m_faces.empty()) return;
        if (!texture) texture = Texture_CreateRgba(CrateAtlasSize, CrateAtlasSize);
        Texture_UpdateRgba(texture, CrateAtlasSize, CrateAtlasSize, m_texels->rgba);
        Gpu_SetTextureSourceC(texture, CrateAtlasSize, CrateAtlasSize);
    }

private:
    struct Texels {
        u32 rgba[CrateAtlasSize * CrateAtlasSize];
    };
    static constexpr std::size_t MostFaces = 16;
    static constexpr int Farthest = 256 - CrateCell;

    static std::pair<u8, u8> cornerOf(const TextureLayout& l) { return {std::min({l.u0, l.u1, l.u2}), std::min({l.v0, l.v1, l.v2})}; }
    static bool fits(const TextureLayout& l, const CrateFace& face) {
        return std::max({l.u0, l.u1, l.u2}) < face.u + CrateCell && std::max({l.v0, l.v1, l.v2}) < face.v + CrateCell;
    }

    const std::vector<u8>* m_file = nullptr;
    int m_number = 0;
    std::vector<CrateFace> m_faces;
    std::unique_ptr<Texels> m_texels = std::make_unique<Texels>(), m_scratch = std::make_unique<Texels>();
};

const ModelRecord* findModel(const LevelData& level, i32 id) {
    const LevelHeader& header = *level.header();
    // The search goes through the objects placed in the level, so a model that no object uses is
    // not found.
    const InstanceDef* const objects = level.find(header.instances, header.instanceCount);
    for (u32 i = 0; objects && i < header.instanceCount; ++i)
        if (const ModelRecord* const model = level.find(objects[i].model); model && model->id == id) return model;
    return nullptr;
}

class Borrowing {
public:
    Borrowing(GameState& game, bool isForPicturesOnly) : m_game(game), m_isForPicturesOnly(isForPicturesOnly) {}

    bool from(const Source& source, int number, std::span<const i32> models) {
        // For pictures only, the table already holds the model, so its presence must not count as
        // a reason to skip it.
        const auto isWanted = [&](i32 id) { return std::ranges::find(models, id) != models.end() && (m_isForPicturesOnly || !m_game.modelTable[id]); };
        if (std::ranges::none_of(source.models, isWanted)) return true;
        const bool isTaken = take(source, number, isWanted);
        if (!m_isForPicturesOnly) ApLog_WriteLine(isTaken ? source.taken : source.missing);
        return isTaken;
    }
    void finish() const { m_pictures.upload(); }

private:
    template <class Wanted> bool take(const Source& source, int number, Wanted isWanted) {
        const auto pictures = readPinned(source.pictures), file = readPinned(source.level);
        auto copy = file ? LevelCopy_Make(*file) : std::nullopt;
        if (!copy || !pictures) return false;
        const LevelData level = copy->data();
        Level_ArrangeHeader(level, g_levelPlaces);
        if (LevelGate_Pass(level).refusal) return false;
        // `pictures` is a local variable, so this pointer is good only until `take` returns; the
        // next source sets its own.
        m_pictures.use(&*pictures, number);
        // Stops at the first model that fails. Models of this source that were copied before it
        // stay in the table.
        return std::ranges::all_of(source.models, [&](i32 id) { return !isWanted(id) || take(level, id); });
    }
    bool take(const LevelData& level, i32 id) {
        const ModelRecord* const model = findModel(level, id);
        ModelCopy copy(level, [this](TextureLayout& layout) { m_pictures.take(layout); });
        if (!model || !copy.make(*model)) return false;
        if (!m_isForPicturesOnly) m_game.modelTable[id] = copy.place();
        return true;
    }
    GameState& m_game;
    bool m_isForPicturesOnly;
    Pictures m_pictures;
};

bool isBorrowed(const ModelRecord* model) {  // textures that were copied for borrowed models lie on `CratePage`
    const ModelLod* const lod = model && model->lodCount > 0 ? model->lods.get() : nullptr;
    const TextureLayout* const layout = lod && lod->textures ? lod->textures[0].get() : nullptr;
    return layout && (layout->page & ~(TexturePageLimit - 1)) == CratePage;
}

bool borrow(GameState& game, std::span<const i32> models, bool isForPicturesOnly) {
    Borrowing borrowing(game, isForPicturesOnly);
    bool isWhole = true;
    // `&=` still calls `from` after a failure, so one unreadable source doesn't keep the others
    // from being loaded.
    for (std::size_t i = 0; i < std::size(Sources); ++i) isWhole &= borrowing.from(Sources[i], int(i), models);
    borrowing.finish();
    return isWhole;
}
}  // namespace

std::span<const DiscFilePin> g_discFilePins = Pins;

bool BorrowedModels_Install(GameState& game, std::span<const i32> models) {
    if (std::ranges::all_of(models, [&](i32 id) { return bool(game.modelTable[id]); })) return true;
    return borrow(game, models, false);
}

void BorrowedModels_RestorePictures(GameState& game) {
    std::vector<i32> models;
    // Takes the models in the order of `Sources`, whatever order they were installed in.
    for (const Source& source : Sources)
        std::ranges::copy_if(source.models, std::back_inserter(models), [&](i32 id) { return isBorrowed(game.modelTable[id]); });
    if (!models.empty()) borrow(game, models, true);
}
