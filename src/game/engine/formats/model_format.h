// How the disc's files store models.
#pragma once
#include "game/engine/formats/icon_format.h"

struct ModelFrame {  // the vertices follow, with three bytes each or packed
    i16 origin[3];
    u8 spare[18];
    u32 verticesAt;
};
static_assert(sizeof(ModelFrame) == 28);

struct ModelAnimation {  // the animation's frames follow this record
    char name[16];
    u16 frameCount;  // bit 15: only every second frame is stored
    u16 frameSize;
    ConsolePtr<u32> packing;  // a word for each vertex; null: the frames aren't packed
};
static_assert(sizeof(ModelAnimation) == 24);
inline u32 ModelAnimation_StoredFrames(const ModelAnimation& animation) {
    constexpr u32 HalfRate = 0x8000;
    const u32 count = animation.frameCount & ~HalfRate;
    return animation.frameCount & HalfRate ? count / 2 + 1 : count;
}

struct AnimatedTexture {      // the addresses of the frames follow, then the next record
    ConsolePtr<void> target;  // in a level the frame shown now; in a model the texture pointer that gets the frame; at the end of a chain its first record
    i16 frameCount, offset, shift, index;
};
static_assert(sizeof(AnimatedTexture) == 12);

struct ModelLod {
    char name[16];
    u32 spare16;
    u16 maxDistance, flags;  // flags: bit 0: the model always faces the camera; bit 1: the model's textures aren't animated
    i16 scale[3], pad30;
    ConsolePtr<u32> commands;
    ConsolePtr<ModelFrame> frame;  // the only frame, if this level of detail has no animations
    ConsolePtr<ConsolePtr<TextureLayout>> textures;
    ConsolePtr<u32> colours;
    ConsolePtr<u32> packing;  // a word for each vertex of `frame`; null: not packed
    u32 animationCount;
    ConsolePtr<ConsolePtr<ModelAnimation>> animations;
    ConsolePtr<AnimatedTexture> animatedTexture;
};
static_assert(sizeof(ModelLod) == 64 && offsetof(ModelLod, commands) == 32 && offsetof(ModelLod, animations) == 56);

struct ModelRecord {
    char name[16];
    i16 id, lodCount;
    ConsolePtr<ModelLod> lods;
};
static_assert(sizeof(ModelRecord) == 24);

namespace ModelCommand {  // bits in a word of ModelLod::commands; the first word is skipped
inline constexpr u32 NewStrip = 1u << 31, Fan = 1u << 30, FlipBackface = 1u << 29, TestBackface = 1u << 28, LitColours = 1u << 27, OldVertex = 1u << 26;
inline constexpr u32 End = 0xFFFFFFFFu;
inline constexpr u32 LastColour = 0xFFFFu;  // words up to this value set colours
constexpr u32 make(u32 bits, u32 stackIndex, u32 colour, u32 texture) { return bits | stackIndex << 16 | colour << 9 | texture; }
}  // namespace ModelCommand
