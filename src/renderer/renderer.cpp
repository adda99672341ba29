/*
 * Starts and stops the renderer. `NativeRenderer_InitialiseRender` opens the window's OpenGL
 * context, loads the functions and records the driver's names; `Renderer_CreateResources` needs
 * that context and builds shaders, targets and video memory in it. `glReady` is set once the start
 * has succeeded and decides whether `Renderer_DestroyIfCreated` has work to do.
 */
#include "renderer/renderer.h"

#include "core/log.h"
#include "core/window_view.h"
#include "platform/plat.h"
#include "renderer/draw.h"
#include "renderer/driver_leaks.h"
#include "renderer/extra_page.h"
#include "renderer/gl.h"
#include "renderer/gl_state.h"
#include "renderer/gpu_timer.h"
#include "renderer/overlays.h"
#include "renderer/passes.h"
#include "renderer/present.h"
#include "renderer/render_target.h"
#include "renderer/textures.h"
#include "renderer/vram.h"
#include "renderer/window.h"
#include <SDL3/SDL.h>
#include <cstdio>
#include <cstdlib>
#include <numeric>

RendererOptions g_rendererOptions;
RendererContext g_renderer;

void Renderer_LogError(const char* operation, const char* message) { NativeLog_PrintError("[VEK Renderer] [%s] - %s\n", operation, message); }

// The array's size comes from its type, and longer texts are cut to fit. OpenGL returns null if it
// can't answer, which is stored as "?".
template <std::size_t size> static void keep(char (&text)[size], GLenum name) {
    const GLubyte* value = gl.GetString(name);
    std::snprintf(text, size, "%s", value ? reinterpret_cast<const char*>(value) : "?");
}

bool NativeRenderer_InitialiseRender(const char* title, int width, int height, bool fullscreen) {
    g_windowView.pixelWidth = width;
    g_windowView.pixelHeight = height;
    if (width > 0 && height > 0) {
        // Reduces the size to its shape: 1280x720 has the divisor 80 and gives 16:9.
        // `wantedAspect` uses this if no other shape is chosen.
        const int divisor = std::gcd(width, height);
        g_renderer.aspectNumerator = width / divisor;
        g_renderer.aspectDenominator = height / divisor;
    }
    Plat_KeepFreedMemory();
    SDL_SetHint(SDL_HINT_WINDOW_ALLOW_TOPMOST, "0");
    // SDL applies these attributes when it creates the window and context, so they must be set
    // before that.
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 1);
    if (!NativeRenderer_InitialiseGLContext(title, fullscreen)) {
        Renderer_LogError("NativeRenderer_InitialiseRender", "Failed to Initialise GL Context!");
        return false;
    }
    if (!Gl_Load()) {
        Renderer_LogError("NativeRenderer_InitialiseRender", "Failed to Intialise GL extensions");
        return false;
    }
    keep(g_renderer.adapterName, GL_RENDERER);
    keep(g_renderer.vendorName, GL_VENDOR);
    keep(g_renderer.versionText, GL_VERSION);
    char shading[160];
    keep(shading, GL_SHADING_LANGUAGE_VERSION);
    NativeLog_Print("[VEK Renderer] *Video adapter: %s by %s\n", g_renderer.adapterName, g_renderer.vendorName);
    NativeLog_Print("[VEK Renderer] *OpenGL version: %s\n", g_renderer.versionText);
    NativeLog_Print("[VEK Renderer] *GLSL version: %s\n", shading);
    // A driver may return function addresses for extensions that it doesn't support, so the
    // extension itself is checked too.
    g_renderer.hasDebugGroups = gl.PushDebugGroup && gl.PopDebugGroup && Gl_HasExtension("GL_KHR_debug");
    g_renderer.glReady = true;
    return true;
}

static void drawFirst() {  // the driver finishes loading here, so that the game's first frame doesn't have to wait
    const DriverLeaks leaks;
    Target_FillFromVram(g_targets.scene, Display_Area());
}

void Renderer_CreateResources() {
    GlState_Forget();
    // OpenGL expects rows to start at multiples of 4 bytes by default; tightly packed rows of
    // other lengths would be read askew.
    gl.PixelStorei(GL_UNPACK_ALIGNMENT, 1);
    Textures_Create();
    Draw_Create();
    Passes_Create();
    GLint major = 0, minor = 0;
    gl.GetIntegerv(GL_MAJOR_VERSION, &major);
    gl.GetIntegerv(GL_MINOR_VERSION, &minor);
    // Version 3.3 is passed as 33.
    GpuTimer_Create(10 * major + minor);
    // Shapes in front of the near plane or behind the far plane keep their pixels, with their
    // depth limited, instead of being cut off.
    gl.Enable(GL_DEPTH_CLAMP);
    for (RenderTarget* target : {&g_targets.scene, &g_targets.area, &g_targets.filterSource, &g_targets.fxaa, &g_targets.capture})
        NativeRenderer_InitRenderTarget(*target);
    Vram_Create();
    // Uses the scene target and video memory, so both must exist by now.
    drawFirst();
    GlState_BindVertexArray(0);
    gl.BindBuffer(GL_ARRAY_BUFFER, 0);
    Capture_FollowSwitches();
    Window_RefreshPixelSize();
}

void Renderer_DestroyResources() {
    // Cleared first, so a later `Renderer_DestroyIfCreated` doesn't release everything twice.
    g_renderer.glReady = false;
    GpuTimer_Release();
    Overlays_Destroy();
    Draw_Destroy();
    for (RenderTarget* target : {&g_targets.scene, &g_targets.area, &g_targets.filterSource, &g_targets.fxaa, &g_targets.capture})
        RenderTarget_Release(*target);
    Passes_Destroy();
    ExtraPage_Destroy();
    Vram_Destroy();
    Textures_Destroy();
    GlState_Forget();
}

void Renderer_DestroyIfCreated() {
    if (g_renderer.glReady) Renderer_DestroyResources();
}
