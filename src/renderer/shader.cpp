/*
 * Joins GLSL texts into vertex and fragment shaders, links them into programs and remembers the
 * uniform values last sent. `DrawProgram_Build` gets its handle from
 * `NativeRenderer_Shader_Compile`, then looks up the locations that the setters use later. Uniform
 * values belong to a program, so each `DrawProgram` keeps its own record of them. Errors are
 * logged but not returned: the caller still gets a handle and can ask `Shader_IsLinked`.
 */
#include "renderer/shader.h"

#include "renderer/gl.h"
#include "renderer/gl_state.h"
#include "renderer/renderer.h"
#include <string>

// A location below 0 means the linked program has no such uniform, so the call does nothing. If
// another program were in use, that one would get the value, while this record would wrongly count
// it as sent and skip it next time.
void UniformInt::set(int wanted) {
    if (location < 0 || (known && value == wanted)) return;
    gl.Uniform1i(location, wanted);
    value = wanted;
    known = true;
}

void UniformFloat2::set(float wantedX, float wantedY) {
    if (location < 0 || (known && x == wantedX && y == wantedY)) return;
    gl.Uniform2f(location, wantedX, wantedY);
    x = wantedX;
    y = wantedY;
    known = true;
}

constexpr GLsizei kLogBytes = 1024, kShortestLog = 8;  // error texts of the driver with at most `kShortestLog` characters aren't logged

bool NativeRenderer_Shader_CheckShaderStatus(u32 shader) {
    GLint compiled = 0;
    gl.GetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled) return true;
    char text[kLogBytes] = "";
    GLsizei length = 0;
    gl.GetShaderInfoLog(shader, kLogBytes, &length, text);
    if (length > kShortestLog) Renderer_LogError("NativeRenderer_Shader_CheckShaderStatus", text);
    return false;
}

bool Shader_IsLinked(u32 program) {
    GLint linked = 0;
    gl.GetProgramiv(program, GL_LINK_STATUS, &linked);
    return linked;
}

// A shader that failed to compile is attached all the same, and the failure then shows in the link
// status. `DeleteShader` only marks the shader: OpenGL keeps it while it is attached to the
// program.
static void attach(u32 program, GLenum kind, const std::string& source, const char* failure) {
    const u32 shader = gl.CreateShader(kind);
    const char* text = source.c_str();
    gl.ShaderSource(shader, 1, &text, nullptr);
    gl.CompileShader(shader);
    if (!NativeRenderer_Shader_CheckShaderStatus(shader)) Renderer_LogError("NativeRenderer_Shader_Compile", failure);
    gl.AttachShader(program, shader);
    gl.DeleteShader(shader);
}

static void link(u32 program) {
    gl.LinkProgram(program);
    if (Shader_IsLinked(program)) return;
    char text[kLogBytes] = "";
    GLsizei length = 0;
    gl.GetProgramInfoLog(program, kLogBytes, &length, text);
    if (length > kShortestLog) Renderer_LogError("NativeRenderer_Shader_CheckProgramStatus", text);
    Renderer_LogError("NativeRenderer_Shader_Compile", "Failed to link Shader!");
}

u32 NativeRenderer_Shader_Compile(const char* body, bool withPrimitiveStage) {
    std::string vertex = std::string(kVertexHeader) + "#define VERTEX\n";
    // With the primitive stage, `body` holds just a fragment shader. Without it, `body` goes into
    // both texts and selects its half with `#ifdef VERTEX`.
    vertex += withPrimitiveStage ? std::string(kPrimitiveVaryings) + kPrimitiveVertexStage : body;
    std::string fragment = std::string(kFragmentHeader) + "#define FRAGMENT\n";
    if (withPrimitiveStage) fragment += std::string(kPrimitiveVaryings) + kDitherBlock;
    fragment += body;

    const u32 program = gl.CreateProgram();
    attach(program, GL_VERTEX_SHADER, vertex, "Failed to compile Vertex Shader!");
    attach(program, GL_FRAGMENT_SHADER, fragment, "Failed to compile Fragment Shader!");
    static const char* const names[kAttributeSlots] = {"a_position", "a_texcoord", "a_color", "a_extra", "a_page_clut", "a_uv_limits"};
    // Bindings take effect at the next link, so this must come before `link`. The names must stay
    // in the order of `AttributeSlot`. Programs without the primitive stage bind slots 0 to 3.
    for (u32 slot = 0; slot < (withPrimitiveStage ? kAttributeSlots : kPageClut); ++slot) gl.BindAttribLocation(program, slot, names[slot]);
    link(program);
    if (!Shader_IsLinked(program)) return program;

    GlState_UseProgram(program);
    gl.Uniform1i(gl.GetUniformLocation(program, "s_texture"), 0);
    gl.Uniform1i(gl.GetUniformLocation(program, "s_rgLut"), 1);
    GlState_UseProgram(0);
    return program;
}

void DrawProgram_Build(DrawProgram& program, const char* body) {
    program = {};
    program.handle = NativeRenderer_Shader_Compile(body, true);
    const auto location = [&](const char* name) { return gl.GetUniformLocation(program.handle, name); };
    program.projection.location = location("Projection");
    program.bilinearFilter.location = location("bilinearFilter");
    program.texelSize.location = location("texelSize");
    program.psxSemiTransPass.location = location("psxSemiTransPass");
    program.textureWindow.location = location("textureWindow");
    program.psxDrawMaskSet.location = location("psxDrawMaskSet");
    program.psxTextureOutputStp.location = location("psxTextureOutputStp");
    program.disableDither.location = location("disableDither");
    program.depthPull.location = location("depthPull");
}

void DrawProgram_SetProjection(DrawProgram& program, int width, int height) {
    const float w = static_cast<float>(width > 0 ? width : 1), h = static_cast<float>(height > 0 ? height : 1);
    UniformFloat2& known = program.projection;
    // `x` and `y` hold the picture's size here, not the uniform's value, which is a matrix. Sizes
    // below 1 were raised to 1, so the divisions below can't be by zero.
    if (known.location < 0 || (known.known && known.x == w && known.y == h)) return;
    // From pixels, counted from the top left corner, to OpenGL's coordinates.
    const float matrix[16] = {2 / w, 0, 0, 0, 0, -2 / h, 0, 0, 0, 0, -1, 0, -1, 1, -0.0f, 1};
    // The matrix is stored column by column. At 320 by 240, x = 0 gives -1 and x = 320 gives 1,
    // while y = 0 gives 1 and y = 240 gives -1.
    gl.UniformMatrix4fv(known.location, 1, GL_FALSE, matrix);
    known = {known.location, w, h, true};
}
