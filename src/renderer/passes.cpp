/*
 * Fills the viewport by drawing two triangles with a chosen shader program and texture. Each pass
 * selects its program, sets its uniforms, binds the texture and draws; the caller must have bound
 * the target and set the viewport before. The programs for video memory are compiled in
 * `Passes_Create`, those for images and filters when they are first needed. All handles are kept
 * in one static struct, which `Passes_Destroy` empties.
 */
#include "renderer/passes.h"

#include "core/log.h"
#include "renderer/gl.h"
#include "renderer/gl_state.h"
#include "renderer/renderer.h"
#include "renderer/shader.h"
#include "renderer/vram.h"

struct Passes {
    u32 quadArray = 0, quadBuffer = 0;
    u32 pack = 0, view = 0, image = 0;
    int packFlip = -1, viewRect = -1;
    // One program for each pair of filters. Handle 0 without `failed` means that the pair hasn't
    // been built yet.
    ScreenFilterProgram filters[static_cast<int>(ScreenFilter::Count)][static_cast<int>(ColourFilter::Count)] = {};
};
static Passes passes;

static void createQuad() {
    // The corners span OpenGL's whole clip space from -1 to 1, so the viewport alone decides which
    // pixels are filled.
    static const float corners[6][2] = {{-1, -1}, {1, -1}, {-1, 1}, {-1, 1}, {1, -1}, {1, 1}};
    gl.GenVertexArrays(1, &passes.quadArray);
    GlState_BindVertexArray(passes.quadArray);
    gl.GenBuffers(1, &passes.quadBuffer);
    gl.BindBuffer(GL_ARRAY_BUFFER, passes.quadBuffer);
    gl.BufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STATIC_DRAW);
    gl.EnableVertexAttribArray(kPosition);
    // The vertex array remembers this layout together with the buffer bound above, so
    // `Pass_DrawQuad` has to bind only the array.
    gl.VertexAttribPointer(kPosition, 2, GL_FLOAT, GL_FALSE, 0, nullptr);
}

void Passes_Create() {
    passes.pack = NativeRenderer_Shader_Compile(kPackBody, false);
    passes.view = NativeRenderer_Shader_Compile(kVramViewBody, false);
    passes.packFlip = gl.GetUniformLocation(passes.pack, "flipY");
    passes.viewRect = gl.GetUniformLocation(passes.view, "sourceRect");
    createQuad();
}

void Passes_Destroy() {
    // OpenGL ignores the deletion of program 0, so filters that were never built need no check.
    for (auto& row : passes.filters)
        for (ScreenFilterProgram& filter : row) gl.DeleteProgram(filter.handle);
    for (u32 program : {passes.pack, passes.view, passes.image}) gl.DeleteProgram(program);
    gl.DeleteVertexArrays(1, &passes.quadArray);
    gl.DeleteBuffers(1, &passes.quadBuffer);
    // Also clears the `failed` marks, so filters are tried again after the next `Passes_Create`.
    passes = {};
}

void Pass_DrawQuad() {
    GlState_BindVertexArray(passes.quadArray);
    gl.DrawArrays(GL_TRIANGLES, 0, 6);
}

void Pass_FromVram(const VramRect& rect) {
    GlState_UseProgram(passes.view);
    // A uniform is set in the current program, so the program must be selected first.
    gl.Uniform4f(passes.viewRect, rect.x, rect.y, rect.width, rect.height);
    GlState_BindTexture(Renderer_VramTexture());
    Pass_DrawQuad();
}

void Pass_ToVramPixels(u32 texture) {
    GlState_UseProgram(passes.pack);
    gl.Uniform1i(passes.packFlip, 1);
    GlState_BindTexture(texture);
    Pass_DrawQuad();
}

void Pass_Image(u32 texture) {
    if (!passes.image) passes.image = NativeRenderer_Shader_Compile(kImageBody, false);
    GlState_UseProgram(passes.image);
    GlState_BindTexture(texture);
    Pass_DrawQuad();
}

// Puts the two filter numbers as defines in front of the shared shader text, so each pair becomes
// a program of its own.
static void build(ScreenFilterProgram& filter, int screenFilter, int colourFilter) {
    const std::string defines = "#define SCREEN_FILTER " + std::to_string(screenFilter) + "\n#define COLOUR_FILTER " + std::to_string(colourFilter) + "\n";
    filter.handle = NativeRenderer_Shader_Compile((defines + kScreenFilterBody).c_str(), false);
    if (!Shader_IsLinked(filter.handle)) {
        NativeLog_Print("[VEK Renderer] [%s] - screen filter %d, colour filter %d unavailable, using the plain present\n", "NativeRenderer_ScreenFilterProgram",
                        screenFilter, colourFilter);
        gl.DeleteProgram(filter.handle);
        // The mark keeps a refused program from being compiled again, and logged again, at each
        // request.
        filter = {.handle = 0, .sourceSize = -1, .logicalSize = -1, .outputSize = -1, .failed = true};
        return;
    }
    filter.sourceSize = gl.GetUniformLocation(filter.handle, "sourceSize");
    filter.logicalSize = gl.GetUniformLocation(filter.handle, "logicalSize");
    filter.outputSize = gl.GetUniformLocation(filter.handle, "outputSize");
}

// Builds the program at the first request. The indexes aren't checked here; `ScreenFilter_Select`
// limits them with `known`. The result points into `passes`, so it must not be used after
// `Passes_Destroy`.
const ScreenFilterProgram* NativeRenderer_ScreenFilterProgram(int screenFilter, int colourFilter) {
    ScreenFilterProgram& filter = passes.filters[screenFilter][colourFilter];
    if (!filter.handle && !filter.failed) build(filter, screenFilter, colourFilter);
    return filter.failed ? nullptr : &filter;
}

// Option values out of range count as 0.
static int known(int option, int count) { return option >= 0 && option < count ? option : 0; }

const ScreenFilterProgram* ScreenFilter_Select(int sharpRequest) {
    const int screen = known(g_rendererOptions.screenFilter, static_cast<int>(ScreenFilter::Count));
    const int colour = known(g_rendererOptions.colourFilter, static_cast<int>(ColourFilter::Count));
    constexpr int fxaa = static_cast<int>(ScreenFilter::Fxaa);
    // Up to `Sharp` a program is needed only for a colour filter; without one, null makes the
    // caller copy the picture directly. A `sharpRequest` of 1 sets the lowest bit, so filter 0
    // becomes 1.
    if (screen <= static_cast<int>(ScreenFilter::Sharp)) return colour ? NativeRenderer_ScreenFilterProgram(screen | sharpRequest, colour) : nullptr;
    if (screen != fxaa) return NativeRenderer_ScreenFilterProgram(screen, colour);
    // FXAA takes two passes. The result is the program for the second one, which scales the
    // picture, but it is returned only if the FXAA program exists too. `presentFiltered` relies on
    // this and uses that program without a check.
    return NativeRenderer_ScreenFilterProgram(fxaa, 0) ? NativeRenderer_ScreenFilterProgram(static_cast<int>(ScreenFilter::SharpBilinear), colour) : nullptr;
}

void Pass_Filter(const ScreenFilterProgram& program, u32 texture, PictureSize source, PictureSize logical, PictureSize output) {
    const auto send = [](int location, PictureSize size) {
        if (location >= 0) gl.Uniform2f(location, static_cast<float>(size.width), static_cast<float>(size.height));
    };
    GlState_UseProgram(program.handle);
    send(program.sourceSize, source);
    send(program.logicalSize, logical);
    send(program.outputSize, output);
    GlState_BindTexture(texture);
    // Filtering is a setting of the texture, not of the program. It is put back to nearest after
    // the draw, as `NativeRenderer_InitRenderTarget` set it, so later passes don't read blurred
    // pixels.
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    Pass_DrawQuad();
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}
