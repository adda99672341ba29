// Draws models without running a race. For each frame call `begin`, `prepare` for each model, `endModels` and `show`.
#pragma once
#include "core/ids/character.h"
#include "game/draw/model_modes.h"
#include "game/engine/driver.h"
#include "tests/support/level_scene.h"

class ModelScene : public LevelScene {
public:
    explicit ModelScene(int level = 0, u8 players = 1);

    // Searches the disc's models for one-player races; throws if there is no such model.
    ModelRecord* model(std::string_view name) const;
    ModelRecord* model(i32 id) const;
    Instance* add(ModelRecord* model, const LVec3& position, i32 yaw = 0, i32 scale = 3276);

    Driver& addKart(ids::CharacterId character, const LVec3& position, i32 yaw);  // unlike `add`, also gives the model its wheels

    void begin();                      // begins a frame without the level
    void prepare(Instance* instance);  // adds the model to the frame in every view, even where it can't be seen
    void endModels();                  // closes the list of models and creates their packets
    void show();                       // draws the prepared frame with the renderer

private:
    void prepare(Instance& instance, int view);
    u32 takeEntries(CameraView& view, i32 first, i32 last, i32 depth);

    u8* m_pack;
    InstanceDrawEntry* m_next = nullptr;
};

// Makes a ball of triangles with texture and normals, like the shiny models of the game.
ModelRecord* ModelScene_MakeBall(const TextureLayout& texture);
