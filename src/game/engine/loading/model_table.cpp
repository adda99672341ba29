/*
 * Keeps the tables that lead from a number to a loaded model, icon or icon group, and searches the
 * loaded data by name. Registering writes pointers into the tables of the GameState, so a later
 * entry with the same id replaces an earlier one. Indexing icons also gives groups without a table
 * a copy in Icon_MadeGroups. The searches for models and single icons by name walk the loaded
 * lists themselves, whereas the lookups of groups need the index to be filled first.
 */
#include "game/engine/loading/model_table.h"

#include "core/ids/character.h"
#include "core/ids/icon.h"
#include "core/table.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <span>

namespace {
// The loops over model lists stop after MostModels entries, even if the closing 0 is absent.
constexpr i32 ModelIds = 226, MostModels = 511;

void registerModel(GameState& game, ModelRecord* model) {
    if (model && model->id >= 0 && model->id < ModelIds) game.modelTable[model->id] = model;
}

// Compares all 16 bytes, including those behind the end of the text, so the wanted name must be
// filled up with zeros.
bool hasName(const ModelRecord* model, const char (&name)[16]) { return model && std::memcmp(model->name, name, sizeof name) == 0; }

FoundModel findIn(const ConsolePtr<ModelRecord>* list, const char (&name)[16]) {
    for (i32 i = 0; list && i < MostModels && list[i]; ++i)
        if (hasName(list[i], name)) return {list[i], i};
    return {};
}

// If the header or its entries can't be had, the span is empty, and callers can loop over it
// without a check.
std::span<IconEntry> iconsOf(const LevelHeader* file, ConsolePtr<IconHeader> address) {
    const IconHeader* const header = Level_Part(file, address);
    IconEntry* const entries = header ? Level_Part(file, header->entries, header->count) : nullptr;
    return {entries, entries ? header->count : 0};
}

// On some discs a group holds its icons itself, without a table. Null: no space is left for a new table.
IconGroup* withTable(IconGroup* group) {
    MadeIconGroups& made = Icon_MadeGroups();
    const u32 count = u32(std::abs(group->count));
    if (group->count >= 0) return group;
    if (count > std::size(made.icons) - made.used) return nullptr;
    // A count of -5 means that five icon pointers begin at the place of the field `icons` itself,
    // so the field's address is taken here, not its value.
    const auto* const icons = reinterpret_cast<const ConsolePtr<IconEntry>*>(&group->icons);
    // The id serves as an index, so the caller has to check its range first.
    IconGroup& own = made.groups[group->id] = *group;
    // The group in the file stays as it is. Its copy gets a positive count and a real table, so
    // Icon_At needs no special case for it.
    own.count = i16(count);
    own.icons = made.icons + made.used;
    std::copy(icons, icons + count, made.icons + made.used);
    made.used += count;
    return &own;
}
}  // namespace

void Models_Clear(GameState& game) { std::fill_n(game.modelTable, ModelIds, nullptr); }

void Models_ClearIndex(GameState& game) {
    std::fill(std::begin(game.iconTable), std::end(game.iconTable), nullptr);
    std::fill(std::begin(game.iconGroups), std::end(game.iconGroups), nullptr);
    // Groups in the index may point into the made icons, so this space may be handed out again
    // only once the index is empty.
    Icon_MadeGroups().used = 0;
}

void Models_RegisterList(GameState& game, const ConsolePtr<ModelRecord>* list) {
    for (i32 i = 0; list && i < MostModels && list[i]; ++i) registerModel(game, list[i]);
}

void Models_RegisterLevel(GameState& game, const LevelHeader* level) {
    // The racers' models go first, so a model of the level with the same id takes the place of a
    // racer's.
    for (ModelRecord* const model : Globals().driverModels) registerModel(game, model);
    // One entry more than modelCount is asked for, to take in the 0 that ends the list.
    if (level) Models_RegisterList(game, Level_Part(level, level->models, std::size_t(level->modelCount) + 1));
}

void Models_RegisterPack(GameState& game, const DriverPack* pack) {
    if (pack) Models_RegisterList(game, pack->models());
}

void Models_IndexIcons(GameState& game, const LevelHeader* file, ConsolePtr<IconHeader> address) {
    for (IconEntry& icon : iconsOf(file, address))
        if (icon.id >= 0 && icon.id < i32(std::size(game.iconTable))) game.iconTable[icon.id] = &icon;

    const IconHeader* const header = Level_Part(file, address);
    const ConsolePtr<IconGroup>* const groups = header ? Level_Part(file, header->groups, header->groupCount) : nullptr;
    for (u32 i = 0; groups && i < header->groupCount; ++i) {
        IconGroup* const group = Level_Part(file, groups[i]);
        // Once the space for made icons is used up, the entry becomes null, and Icon_At reports
        // the group as missing.
        if (group && group->id >= 0 && group->id < i32(std::size(game.iconGroups))) game.iconGroups[group->id] = withTable(group);
    }
}

// The racers' own models are searched before the pack, and the pack before the level; the first
// match decides.
FoundModel Model_FindByName(const char (&name)[16]) {
    const GameGlobals& g = Globals();
    for (i32 i = 0; i < i32(std::size(g.driverModels)); ++i)
        if (hasName(g.driverModels[i], name)) return {g.driverModels[i], i};
    if (g.driverPack)
        if (const FoundModel found = findIn(g.driverPack->models(), name); found.model) return found;
    const LevelHeader* const level = Game().level;
    return level ? findIn(Level_Part(level, level->models, std::size_t(level->modelCount) + 1), name) : FoundModel{};
}

KartNames g_kartNames;

ModelRecord* Model_FindKart(i32 character) {
    char name[16] = {};
    const std::string_view usual = Table_At(ids::CharacterTable, character).model;
    // A name of 16 characters leaves no room for a closing 0. That is enough here, because hasName
    // compares a fixed number of bytes.
    std::copy_n(usual.begin(), std::min(usual.size(), sizeof name), name);
    if (const auto& found = Table_At(g_kartNames, character); found[0]) std::copy_n(found, sizeof name, name);
    return Model_FindByName(name).model;
}

IconEntry* Icon_At(i32 group, i32 number) {
    const IconGroup* const icons = group >= 0 && group < i32(std::size(Game().iconGroups)) ? Game().iconGroups[group] : nullptr;
    return icons && icons->icons && number >= 0 && number < icons->count ? icons->icons[number].get() : nullptr;
}

IconEntry* Icon_FindByName(const char* name) {
    const LevelHeader* const level = Game().level;
    const Ptr<const DriverPack> pack = Globals().driverPack;
    // The level comes before the pack here, the other way round than in Model_FindByName. The
    // comparison ends at a closing 0, so the bytes behind it don't matter.
    for (const std::span<IconEntry> icons :
         {level ? iconsOf(level, level->icons) : std::span<IconEntry>(), pack ? iconsOf(pack.as<LevelHeader>(), pack->icons) : std::span<IconEntry>()})
        for (IconEntry& icon : icons)
            if (std::strncmp(icon.name, name, sizeof icon.name) == 0) return &icon;
    return nullptr;
}

IconGroup* IconGroup_FindByName(const char* name) {
    for (IconGroup* const group : Game().iconGroups)
        if (group && std::strncmp(group->name, name, sizeof group->name) == 0) return group;
    return nullptr;
}

// Nobody knows the groups' numbers on all discs. Particles have few pictures; a group with more shows tyres or letters.
IconGroup* IconGroup_ForParticles(i32 number) {
    constexpr i32 MostPictures = 16;
    // The number must be a valid index of iconGroups; an empty place there gives null.
    const Ptr<IconGroup> group = Game().iconGroups[number];
    return group && group->count <= MostPictures ? group.get() : nullptr;
}

ConsolePtr<IconEntry>* IconGroup_Tyres() {
    constexpr i32 Frames = 17;  // no other group has exactly as many pictures
    for (const IconGroup* const group : Game().iconGroups)
        if (group && group->count == Frames && group->icons) return group->icons.get();
    OwnTyres& own = Icon_MadeGroups().tyres;
    OwnTyres_Fill(own);
    return own.list;
}
