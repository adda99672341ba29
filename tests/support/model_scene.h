// Models of the test disc before a plain background, prepared for one view without the rules for what is in sight.
#pragma once
#include "core/ids/character.h"
#include "game/draw/model_modes.h"
#include "game/engine/driver.h"
#include "tests/support/level_scene.h"

class ModelScene : public LevelScene {
public:
    explicit ModelScene(int level = 0, u8 players = 1);

    ModelRecord* model(std::string_view name) const;  // of a driver pack; ends the test program when there is none
    ModelRecord* model(i32 id) const;
    Instance* add(ModelRecord* model, const LVec3& position, i32 yaw = 0, i32 scale = 3276);

    Driver& addKart(ids::CharacterId character, const LVec3& position, i32 yaw);  // with wheels, in the players' bucket

    void begin();                      // a frame without the level
    void prepare(Instance* instance);  // for every view
    void endModels();                  // closes the list and draws the models
    void show();                       // the frame on the renderer

private:
    void prepare(Instance& instance, int view);
    u32 takeEntries(CameraView& view, i32 first, i32 last, i32 depth);

    u8* m_pack;
    InstanceDrawEntry* m_next = nullptr;
};

// A ball of triangles with texture and normals, as shiny models have them.
ModelRecord* ModelScene_MakeBall(const TextureLayout& texture);
