// The gate for models, wherever they come from: after it, drawing follows their pointers unasked.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

#include <unordered_map>

struct ModelNeeds {  // of a model's commands
    u32 vertices = 0, textures = 0, colours = 1, bytes = 4;
};
std::optional<ModelNeeds> ModelCommands_Read(const LevelData& file, const ModelLod& lod);  // none: they lead out of the file

class ModelGate {
public:
    ModelGate(const LevelData& file, WordRoles& roles) : m_file(file), m_roles(roles) {}

    // False: it may not be shown. Animated textures that are damaged stand still.
    bool pass(u32 offset);
    u32 commandsOf(u32 offset) const;  // of one that was asked for, seen from where it has most

private:
    template <class T> T* claim(ConsolePtr<T> pointer, u64 count = 1, WordRole role = WordRole::Checked);
    bool hasFrame(u64 offset, ConsolePtr<void> packed, u32 vertices);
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
    std::unordered_map<u32, Known> m_known;  // models that were asked for already
    std::unordered_map<u32, bool> m_chains;  // and animated textures
    u32 m_commands = 0;                      // of the one that is looked at
};
