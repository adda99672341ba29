/*
 * Takes a frame from its start to the window. `Frame_BeginOnce` computes where the picture lies in
 * the window and prepares the scene target; `Present_Frame` scales that scene into the window, by
 * filter programs or a plain copy, and falls back to video memory if there is no scene. Overlays
 * follow, then `Present_SwapWindow` shows the result. While captures are enabled, the output goes
 * to a texture first and is copied to the window from there, so it can be read back. The steps
 * share `g_windowView` and `g_targets`.
 */
#include "renderer/present.h"

#include "core/dev_switches.h"
#include "core/log.h"
#include "core/perf.h"
#include "core/window_view.h"
#include "renderer/draw.h"
#include "renderer/gl.h"
#include "renderer/gl_state.h"
#include "renderer/gpu_timer.h"
#include "renderer/overlays.h"
#include "renderer/passes.h"
#include "renderer/render_target.h"
#include "renderer/renderer.h"
#include "renderer/vram.h"
#include "renderer/window.h"
#include <SDL3/SDL_video.h>
#include <algorithm>
#include <iterator>

// `frameBegun` is true from `Frame_BeginOnce` to `Frame_Done`; `capturing` redirects the output to
// the capture target.
static bool frameBegun, capturing;

// True in a developer's fast run with a hidden window, unless captures are enabled. Frames aren't brought to the window while this is true.
static bool nobodyLooks() { return Dev_Hidden() && Dev_FastMode() && !capturing; }

static PictureSize wantedAspect() {
    const auto option = static_cast<std::size_t>(g_rendererOptions.aspect);
    // Option 0 and unknown values give the shape that was requested when the renderer started. A
    // negative option becomes a huge number in the cast and so ends up here too.
    if (option == 0 || option >= std::size(PictureShapes)) return {g_renderer.aspectNumerator, g_renderer.aspectDenominator};
    return {PictureShapes[option].width, PictureShapes[option].height};
}

void Present_ComputeViewport() {
    WindowView& view = g_windowView;
    int width = 0, height = 0;
    // If the size can't be read or is zero, the last known size stays in use.
    if (view.window && SDL_GetWindowSizeInPixels(view.window, &width, &height) && width > 0 && height > 0) {
        view.pixelWidth = width;
        view.pixelHeight = height;
    }
    const VramRect display = Display_Area();
    view.displayWidth = display.width;
    view.displayHeight = display.height;

    const PictureSize aspect = wantedAspect();
    // The whole window is the fallback if the size or the shape is unusable; the return below also
    // prevents a division by zero.
    view.picture = {0, 0, view.pixelWidth, view.pixelHeight};
    if (view.pixelWidth < 1 || aspect.width < 1 || aspect.height < 1) return;
    // Tries the full width first, then the full height if that is too tall. A window of 1920x1080
    // with shape 4:3 gives h = 1440, which is too much, so h = 1080 and w = 1440, with x = 240.
    // The products are 64 bits wide so that they can't overflow.
    int w = view.pixelWidth, h = static_cast<int>(static_cast<i64>(w) * aspect.height / aspect.width);
    if (h > view.pixelHeight) {
        h = view.pixelHeight;
        w = static_cast<int>(static_cast<i64>(h) * aspect.width / aspect.height);
    }
    // Very narrow windows could round a side down to 0.
    w = std::max(w, 1);
    h = std::max(h, 1);
    view.picture = {(view.pixelWidth - w) / 2, (view.pixelHeight - h) / 2, w, h};
}

static void clearBox(const PixelRect& box) {
    if (box.empty()) return;
    // `glClear` ignores the viewport; only the scissor box limits it. The scissor test must
    // therefore be on when this is called.
    GlState_SetScissorBox(box.x, box.y, box.width, box.height);
    gl.Clear(GL_COLOR_BUFFER_BIT);
}

static void clearBars() {
    const WindowView& v = g_windowView;
    const PixelRect& p = v.picture;
    if (p == PixelRect{0, 0, v.pixelWidth, v.pixelHeight}) return;
    const int right = p.x + p.width, top = p.y + p.height;
    GlState_BindFramebuffer(0, p);
    GlState_SetScissor(true);
    gl.ClearColor(0, 0, 0, 1);
    // The side bars take the full height, the other two only the width of the picture, so no pixel
    // is cleared twice. For a picture of 1440x1080 in 1920x1080, the sides are 240 wide and the
    // last two boxes are empty.
    clearBox({0, 0, p.x, v.pixelHeight});
    clearBox({right, 0, v.pixelWidth - right, v.pixelHeight});
    clearBox({p.x, 0, p.width, p.y});
    clearBox({p.x, top, p.width, v.pixelHeight - top});
    GlState_SetScissor(false);
}

static void followWindowOptions() {
    const PerfSection section(PerfSlot::PlatformBeginScene);
    const bool fast = Dev_FastMode();
    // A fast run must not wait for the screen, so it overrides the player's vsync option.
    Window_SetSwapMode(fast ? 0 : g_rendererOptions.vsync);
    const bool focus = g_windowView.window && SDL_GetWindowFlags(g_windowView.window) & SDL_WINDOW_INPUT_FOCUS;
    Audio_FollowFocus(focus);
}

static void resizeScene(const VramRect& display) {
    // A chosen scale is limited to 4. Without one, a hidden fast run gets 1 from the bool, and all
    // others get 0, which means that the scene follows the picture's size.
    const int scale = g_rendererOptions.renderScale ? std::min(g_rendererOptions.renderScale, 4) : nobodyLooks();
    if (scale > 0) return RenderTarget_Resize(g_targets.scene, scale * display.width, scale * display.height);
    const PixelRect& picture = g_windowView.picture;
    // Never smaller than the console's display area: a display of 320x240 in a picture of 200x150
    // still gets 320x240.
    RenderTarget_Resize(g_targets.scene, std::max<int>(display.width, picture.width), std::max<int>(display.height, picture.height));
}

static void Frame_Begin() {
    followWindowOptions();
    const PerfSection section(PerfSlot::RendererBeginScene);
    GpuTimer_BeginQuery();
    // Must come before `clearBars` and `resizeScene`, which both read the picture's place.
    Present_ComputeViewport();
    // The frame still counts as begun, but the scene target keeps its old size and contents.
    if (!Dev_FrameIsSeen()) return;
    clearBars();

    const VramRect display = Display_Area();
    const DisplayGround ground = Display_Ground();
    resizeScene(display);
    Vram_FlushIfPending();
    // If the ground clears, only depth is reset here, and the colour is handed to `Vram_FillRect`
    // at the end. Otherwise the scene starts with what video memory holds in the display area.
    if (ground.clears)
        Target_ClearDepth(g_targets.scene);
    else
        Target_FillFromVram(g_targets.scene, display);
    if (g_renderer.wireframe) {
        gl.PolygonMode(GL_FRONT_AND_BACK, GL_LINE);
        gl.ClearColor(0.1f, 0.1f, 0.1f, 1);
        gl.Clear(GL_COLOR_BUFFER_BIT);
    }
    if (ground.clears) Vram_FillRect(display, ground.red, ground.green, ground.blue);
}

void Frame_BeginOnce() {
    if (frameBegun) return;
    // Set before the work starts, so a nested call returns at once and `Scene_FillRect` already
    // takes effect while the frame is being prepared.
    frameBegun = true;
    Frame_Begin();
}

bool Frame_IsPending() { return frameBegun; }
void Frame_Done() { frameBegun = false; }

void Scene_FillRect(const VramRect& rect, u8 red, u8 green, u8 blue) {
    if (!frameBegun || g_targets.scene.empty()) return;
    const PixelRect box = Picture_ToTarget(rect, Display_Area(), g_targets.scene);
    if (box.empty()) return;
    // Keeps the upper five bits, as the console's 16-bit pixels do: 255 becomes 248, and 7 becomes
    // 0.
    const auto part = [](u8 channel) { return static_cast<float>(channel & 0xF8) / 255.0f; };
    RenderTarget_Bind(g_targets.scene);
    GlState_SetFlat();
    GlState_SetScissor(true);
    gl.ClearColor(part(red), part(green), part(blue), 0);
    clearBox(box);
    GlState_SetScissor(false);
}

void Present_BindOutput() {
    const WindowView& view = g_windowView;
    // The capture target has the size of the whole window, not of the picture, so the same
    // rectangle is valid in both. `Renderer_BlitToWindow` depends on that.
    if (capturing) RenderTarget_Resize(g_targets.capture, view.pixelWidth, view.pixelHeight);
    GlState_BindFramebuffer(capturing ? g_targets.capture.framebuffer : 0, view.picture);
}

static void Renderer_BlitToWindow() {
    const PixelRect& picture = g_windowView.picture;
    GlState_Blit(g_targets.capture.framebuffer, picture, 0, picture, false);
}

static void drawOverlays() {
    Present_Canvas();
    Present_PadOverlay();
    // The copy comes last, so that overlays drawn into the capture target reach the window as
    // well.
    if (capturing) Renderer_BlitToWindow();
}

static void presentFiltered(const ScreenFilterProgram& program, const RenderTarget& source, PictureSize logical) {
    const PerfSection section(PerfSlot::RendererDrawTriangles);
    const PixelRect& picture = g_windowView.picture;
    const PictureSize size = {source.width, source.height}, output = {picture.width, picture.height};
    const RenderTarget* from = &source;
    GlState_SetFlat();
    // FXAA works at the source's own size and writes to a texture, which then replaces the source
    // for the scaling pass. Its program can't be null here, because `ScreenFilter_Select` returned
    // one for this option.
    if (g_rendererOptions.screenFilter == static_cast<int>(ScreenFilter::Fxaa)) {
        RenderTarget_Resize(g_targets.fxaa, size.width, size.height);
        RenderTarget_Bind(g_targets.fxaa);
        Pass_Filter(*NativeRenderer_ScreenFilterProgram(static_cast<int>(ScreenFilter::Fxaa), 0), static_cast<u32>(source.texture), size, logical, output);
        from = &g_targets.fxaa;
    }
    // Must follow the FXAA pass, which binds a different target and viewport.
    Present_BindOutput();
    Pass_Filter(program, static_cast<u32>(from->texture), size, logical, output);
}

static void presentPlain(const RenderTarget& source, bool isSmooth) {
    Present_BindOutput();
    GlState_Blit(source.framebuffer, {0, 0, source.width, source.height}, capturing ? g_targets.capture.framebuffer : 0, g_windowView.picture, isSmooth);
}

void Present_Frame() {
    if (nobodyLooks()) return;
    const PixelRect& picture = g_windowView.picture;
    const RenderTarget& scene = g_targets.scene;
    const VramRect display = Display_Area();
    // Without a scene, video memory is shown instead; `Present_VramRect` does nothing if the
    // picture is empty.
    if (scene.empty() || picture.empty()) return Present_VramRect(display);
    if (const ScreenFilterProgram* program = ScreenFilter_Select(0))
        presentFiltered(*program, scene, {display.width, display.height});
    else
        presentPlain(scene, g_rendererOptions.screenFilter != static_cast<int>(ScreenFilter::Sharp));
    drawOverlays();
}

void Present_VramRect(const VramRect& rect) {
    if (rect.empty() || g_windowView.picture.empty() || nobodyLooks()) return;
    Vram_FlushIfPending();
    GlState_SetFlat();
    RenderTarget_Resize(g_targets.filterSource, rect.width, rect.height);
    RenderTarget_Bind(g_targets.filterSource);
    Pass_FromVram(rect);  // converts each pixel of the console once, whatever the window's size
    // Unlike `Present_Frame`, this asks for sharp pixels, both in the choice of the program and in
    // the plain copy.
    if (const ScreenFilterProgram* program = ScreenFilter_Select(1))
        presentFiltered(*program, g_targets.filterSource, {rect.width, rect.height});
    else
        presentPlain(g_targets.filterSource, false);
    drawOverlays();
}

static void narrowToConsoleShape(PixelRect& picture) {
    // A picture of 1920x1080 becomes 1440 wide with shape 4:3 and moves right by 240. A narrower
    // one stays as it is.
    const int width = std::min(picture.width, picture.height * PictureShapes[0].width / PictureShapes[0].height);
    picture.x += (picture.width - width) / 2;
    picture.width = width;
}

void Present_StillPicture(const VramRect& rect) {
    followWindowOptions();
    Present_ComputeViewport();
    // The narrowing has to come after the viewport is computed, which would undo it, and before
    // the bars are cleared, so that they also cover the strips it frees.
    narrowToConsoleShape(g_windowView.picture);
    if (!nobodyLooks()) clearBars();
    Present_VramRect(rect);
}

bool Present_WaitUntilDrawn(double milliseconds) {
    // These functions are null if the driver doesn't offer them.
    if (!gl.FenceSync || !gl.ClientWaitSync || !gl.DeleteSync) return true;
    const GLsync fence = gl.FenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    // The flush bit sends the fence to the driver; without it the wait might run its full time for
    // commands that were never submitted. OpenGL counts in nanoseconds, so 16 ms become
    // 16,000,000. A negative time counts as 0, which only asks for the present state.
    const GLenum result = gl.ClientWaitSync(fence, GL_SYNC_FLUSH_COMMANDS_BIT, static_cast<GLuint64>(std::max(milliseconds, 0.0) * 1e6));
    gl.DeleteSync(fence);
    // Only a timeout gives false; a failed wait counts as drawn, so a caller that repeats the call
    // doesn't hang.
    return result != GL_TIMEOUT_EXPIRED;
}

void Present_SwapWindow() {
    if (nobodyLooks()) return;
    const PerfSection section(PerfSlot::SwapWindow);
    SDL_GL_SwapWindow(g_windowView.window);
}

void Capture_SetEnabled(bool enabled) { capturing = enabled; }
void Capture_FollowSwitches() { Capture_SetEnabled(Dev_Switches().shotPresented && Dev_Switches().shotDir); }
bool Capture_IsEnabled() { return capturing; }
u32 Capture_Framebuffer() { return g_targets.capture.framebuffer; }

// Leaves `target` bound with its full viewport, so whoever draws afterwards has to bind their own
// target again. Four bytes per pixel mean that rows need no padding under OpenGL's default
// alignment.
static CapturedPicture readTarget(const RenderTarget& target, const PixelRect& rect) {
    CapturedPicture picture = {rect.width, rect.height, std::vector<u8>(static_cast<std::size_t>(rect.width) * static_cast<std::size_t>(rect.height) * 4)};
    RenderTarget_Bind(target);
    gl.ReadPixels(rect.x, rect.y, rect.width, rect.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    return picture;
}

CapturedPicture Capture_ReadViewport() {
    if (!capturing || g_targets.capture.empty() || g_windowView.picture.empty()) return {};
    return readTarget(g_targets.capture, g_windowView.picture);
}

CapturedPicture Capture_ReadWindow() {
    const PixelRect all = {0, 0, g_windowView.pixelWidth, g_windowView.pixelHeight};
    // An empty `RenderTarget` has framebuffer 0, which is the window itself.
    return all.empty() ? CapturedPicture{} : readTarget(capturing ? g_targets.capture : RenderTarget{}, all);
}

CapturedPicture Capture_ReadScene() {
    const RenderTarget& scene = g_targets.scene;
    return scene.empty() ? CapturedPicture{} : readTarget(scene, {0, 0, scene.width, scene.height});
}
