// Builds the renderer's shader programs.
#pragma once
#include "renderer/draw_split.h"
#include <string>

enum AttributeSlot { kPosition, kTexcoord, kColour, kExtra, kPageClut, kUvLimits, kAttributeSlots };

// An integer uniform. Its program must be in use when `set` is called.
struct UniformInt {
    int location = -1, value = 0;
    bool known = false;
    void set(int wanted);
};
struct UniformFloat2 {
    int location = -1;
    float x = 0, y = 0;
    bool known = false;
    void set(float wantedX, float wantedY);
};

struct DrawProgram {
    u32 handle = 0;
    UniformFloat2 projection;  // a matrix for a picture of x by y pixels
    UniformInt bilinearFilter, psxSemiTransPass, psxDrawMaskSet, psxTextureOutputStp, disableDither, textureWindow;
    UniformFloat2 texelSize, depthPull;  // depthPull.x above 0 moves triangles a little nearer; below 0 puts those without depth behind all others
};

// Returns a handle even after an error; `Shader_IsLinked` shows whether the program works.
u32 NativeRenderer_Shader_Compile(const char* body, bool withPrimitiveStage);
bool NativeRenderer_Shader_CheckShaderStatus(u32 shader);
bool Shader_IsLinked(u32 program);
void DrawProgram_Build(DrawProgram& program, const char* body);
void DrawProgram_SetProjection(DrawProgram& program, int width, int height);

// GLSL source texts
extern const char* const kVertexHeader;
extern const char* const kFragmentHeader;
extern const char* const kPrimitiveVaryings;
extern const char* const kPrimitiveVertexStage;
extern const char* const kDitherBlock;
extern const char* const kPackBody;
extern const char* const kVramViewBody;
extern const char* const kImageBody;
extern const char* const kScreenFilterBody;
std::string Shader_DrawBody(TextureKind kind, bool filtered);
