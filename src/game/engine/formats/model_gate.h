// Checks models before the game draws them.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

#include <unordered_map>

struct ModelNeeds {  // how many entries the commands of a model need in each list; bytes: length of the commands
    u32 vertices = 0, textures = 0, colours = 1, bytes = 4;
};
std::optional<ModelNeeds> ModelCommands_Read(const LevelData& file, const ModelLod& lod);  // none: the commands are damaged

class ModelGate {
public:
    ModelGate(const LevelData& file, WordRoles& roles) : m_file(file), m_roles(roles) {}

    // False: the model may not be shown. Damaged animated textures stop moving.
    bool pass(u32 offset);
    u32 commandsOf(u32 offset) const;  // number of commands in the longest level of detail; 0 also if the model wasn't checked

private:
    template <class T> T* claim(ConsolePtr<T> pointer, u64 count = 1, WordRole role = WordRole::Checked);
    bool hasFrame(u64 offset, ConsolePtr<u32> packing, u32 vertices);
    bool hasAnimation(ConsolePtr<ModelAnimation> pointer, u32 vertices);
    bool hasAnimations(const ModelLod& lod, u32 vertices);
    void holdFirstFrame(ModelLod& lod);
    bool hasTextures(const ModelLod& lod, u32 count);
    bool hasTextureChain(ConsolePtr<AnimatedTexture> first);
    bool isTextureChain(ConsolePtr<AnimatedTexture> first);
    bool passLod(ModelLod& lod);
    bool passLods(ModelLod* lods, i32 count);

    const LevelData& m_file;
    WordRoles& m_roles;
    struct Known {
        bool isSound;
        u32 commands;
    };
    std::unordered_map<u32, Known> m_known;  // results for the models checked so far, by offset
    std::unordered_map<u32, bool> m_chains;  // results for the animated textures checked so far, by the address of the first record
    u32 m_commands = 0;                      // Known::commands of the model being checked
};
