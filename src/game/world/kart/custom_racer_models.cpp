// Loads and checks the models of custom racers.
#include "core/files.h"
#include "core/ids/archive.h"
#include "core/suspect.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/mempack.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/racer_model.h"
#include "psx/console_space.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr std::size_t LargestFile = 4 << 20;

// memory for the level's files, which are loaded after the racers
i32 leftForLevel() {
    // A custom level's file is counted on top of the usual 3 MiB; without one nothing is added.
    constexpr i32 Usual = 3 << 20;
    const auto custom = CustomTrack_LevelFile(ids::Archive::level(Game().levelId) + 1);
    return Usual + (custom ? i32(custom->size()) : 0);
}

LevelData dataAt(void* block, std::size_t size) { return {{static_cast<u8*>(block), size}, PsxSpace_ToConsole(block)}; }

// Copies the model to `block` and checks the copy, too: at another address, other numbers look like pointers. Null: the model isn't sound.
ModelRecord* place(RacerEntry& racer, const RelocatableFile& parts, void* block) {
    std::memcpy(block, parts.payload.data(), parts.payload.size());
    std::vector<u32> offsets(parts.map.size() / sizeof(u32));
    // Copied into a vector of u32, since the bytes of the map needn't be aligned for reading as
    // u32.
    std::memcpy(offsets.data(), parts.map.data(), parts.map.size());
    Asset_RelocatePointers(block, offsets.data(), u32(offsets.size()));
    // The check has to follow the relocation, because only then does the block hold the pointers
    // that belong to this address.
    if (ModelGate_PassAlone(dataAt(block, parts.payload.size()))) return static_cast<ModelRecord*>(block);
    // Bad lasts until the table is read again: readModel then returns at once without opening the
    // file. The block stays with the caller, who has to release it.
    racer.modelState = RacerEntry::ModelState::Bad;
    return nullptr;
}

// Scales by 5/8, so 4096 becomes 2560. It changes the model in place and must therefore run just
// once for each loaded copy.
void shrink(ModelRecord& model) {  // models without `keepsSize` are larger than the game's karts
    for (i32 lod = 0; lod < model.lodCount; ++lod)
        for (i16& scale : model.lods.get()[lod].scale) scale = i16(scale * 5 >> 3);
}

RacerEntry* entry(i32 slot) { return slot >= 0 && slot < Racers_Count() ? &Racers_Table()[std::size_t(slot)] : nullptr; }

// Checks the file, since it may come from a stranger.
bool readModel(RacerEntry& racer, std::vector<u8>& file, RelocatableFile& parts) {
    using State = RacerEntry::ModelState;
    if (racer.modelState == State::Bad || racer.modelPath.empty()) return false;
    file = File_ReadLinked(racer.modelPath, LargestFile).value_or(std::vector<u8>());
    const bool isModel = RacerModel_IsSound(file);
    racer.modelState = isModel ? State::Good : State::Bad;
    // Can be dereferenced without a test, as RacerModel_IsSound returns true only if this search
    // has found something.
    if (isModel) parts = *Relocations_Find(file);
    return isModel;
}

struct MenuModel {
    i32 slot;
    ModelRecord* model;
};
constexpr std::size_t MostMenuModels = 8;  // twice the number of racers that a menu shows together
std::vector<MenuModel> s_menuModels;       // the model that was asked for last is at the end
}  // namespace

bool RacerModel_IsSound(std::span<const u8> file) {
    const auto found = Relocations_Find(file);
    // A payload shorter than a ModelRecord is rejected before a copy is made. The check runs on
    // that copy, so the bytes of the file stay as they were read.
    auto copy = found && found->payload.size() >= sizeof(ModelRecord) ? LevelCopy_Make(file, {}, sizeof(ModelRecord)) : std::nullopt;
    return copy && ModelGate_PassAlone(copy->data());
}

bool Racer_HasModel(i32 slot) {
    RacerEntry* const racer = entry(slot);
    std::vector<u8> file;
    RelocatableFile parts;
    // A model known to be good costs no file access. Otherwise the file is read and dropped again,
    // and only the verdict in `modelState` remains.
    return racer && (racer->modelState == RacerEntry::ModelState::Good || readModel(*racer, file, parts));
}

ModelRecord* Racer_LoadRaceModel(i32 slot) {
    RacerEntry* const racer = entry(slot);
    std::vector<u8> file;
    RelocatableFile parts;
    // The size is known only after reading, so memory is checked last. The model is refused if the
    // level's files would no longer fit behind it.
    if (!racer || !readModel(*racer, file, parts) || MemPack_FreeBytes() < i32(parts.payload.size()) + leftForLevel()) return nullptr;
    ModelRecord* const model = place(*racer, parts, AllocMem(i32(parts.payload.size())));
    if (!model) {
        // Gives back the block from AllocMem, so nothing else may be allocated between the two
        // calls.
        MemPack_ReallocLast(0);
        return nullptr;
    }
    if (!racer->keepsSize) shrink(*model);
    Suspect_Set({SuspectKind::Racer, racer->name, racer->id});
    return model;
}

ModelRecord* Racer_MenuModel(i32 slot) {
    const auto found = std::ranges::find(s_menuModels, slot, &MenuModel::slot);
    if (found != s_menuModels.end()) {
        // Moves the model to the end and keeps the order of the rest: asking for A in A, B, C
        // gives B, C, A. The front is thus the one unused for longest.
        std::rotate(found, found + 1, s_menuModels.end());
        return s_menuModels.back().model;
    }
    RacerEntry* const racer = entry(slot);
    std::vector<u8> file;
    RelocatableFile parts;
    if (!racer || !readModel(*racer, file, parts)) return nullptr;
    if (s_menuModels.size() == MostMenuModels) {
        // Pointers returned earlier for this model end here. A model survives until eight other
        // racers have been asked for after it.
        PsxSpace_Free(s_menuModels.front().model);
        s_menuModels.erase(s_menuModels.begin());
    }
    void* const block = Arena_Alloc(u32(parts.payload.size()));
    ModelRecord* const model = block ? place(*racer, parts, block) : nullptr;
    if (model) {
        if (!racer->keepsSize) shrink(*model);
        return s_menuModels.emplace_back(slot, model).model;
    }
    if (block) PsxSpace_Free(block);
    return nullptr;
}

// Ends all pointers that Racer_MenuModel has returned. Racers_Forget needs this because the models
// are filed by slot, and a slot may hold another racer once the table is read again.
void Racer_ReleaseMenuModels() {
    for (const MenuModel& shown : s_menuModels) PsxSpace_Free(shown.model);
    s_menuModels.clear();
}
