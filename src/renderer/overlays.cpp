/*
 * Draws pictures over the frame in the window, or into the capture's framebuffer while capturing:
 * the controller with its pressed buttons, the canvas, or an image from the caller. They all go
 * through Renderer_DrawTextureQuad, which places a picture by using its rectangle as the viewport,
 * so y counts from the bottom. The textures are made at first use and live in `overlays` until
 * Overlays_Destroy.
 */
#include "renderer/overlays.h"

#include "core/dev_switches.h"
#include "renderer/canvas.h"
#include "renderer/draw.h"
#include "renderer/gl_state.h"
#include "renderer/pad_picture.h"
#include "renderer/passes.h"
#include "renderer/present.h"
#include "renderer/renderer.h"
#include "renderer/window_services.h"
#include <SDL3/SDL_mouse.h>
#include <SDL3/SDL_video.h>
#include <algorithm>

// A texture number of 0 means that the texture hasn't been created yet.
struct Overlays {
    u32 padPicture, glow, canvas, image;
    int imageWidth, imageHeight;
};
static Overlays overlays;

void Renderer_DrawTextureQuad(u32 texture, const PixelRect& rect) {
    if (!texture || rect.empty()) return;
    GlState_BindFramebuffer(Capture_IsEnabled() ? Capture_Framebuffer() : 0, rect);
    // The order matters: GlState_SetFlat turns blending off, and the next call turns it on again
    // for the picture's transparent parts.
    GlState_SetFlat();
    GlState_SetAlphaBlend();
    Pass_Image(texture);
}

static bool buildPadTextures() {
    if (overlays.padPicture) return true;
    const PadPicturePixels picture = PadPicture_Draw();
    overlays.padPicture = Texture_CreateLinearRgba(picture.width, picture.height, picture.rgba.data());
    overlays.glow = Texture_CreateLinearRgba(kGlowSize, kGlowSize, PadPicture_DrawGlow().data());
    return overlays.padPicture && overlays.glow;
}

// `x` and `y` are the centre of the box in the controller picture's own pixels, with y from the
// top. If `picture` is half that size, a box 104 wide at x 418 becomes 52 wide and starts 209 - 26
// = 183 pixels from the left edge of `picture`.
void Overlay_DrawMarkerBox(const PixelRect& picture, int x, int y, int width, int height) {
    constexpr int smallest = 4;
    if (!buildPadTextures()) return;
    // The products are kept undivided, so the size is rounded only once, and in 64 bits, so they
    // can't overflow.
    const i64 scaledWidth = static_cast<i64>(width) * picture.width, scaledHeight = static_cast<i64>(height) * picture.height;
    // Both tests ask whether the scaled box has at least 4 pixels; for whole numbers, "greater
    // than n - 1" is the same as "at least n". Smaller boxes are drawn 4 pixels large around the
    // same centre.
    const bool wide = scaledWidth >= smallest * kPadPictureWidth, high = scaledHeight > smallest * kPadPictureHeight - 1;
    const int w = wide ? static_cast<int>(scaledWidth / kPadPictureWidth) : smallest;
    const int h = high ? static_cast<int>(scaledHeight / kPadPictureHeight) : smallest;
    const int left = picture.x + picture.width * x / kPadPictureWidth - (wide ? static_cast<int>(scaledWidth / (2 * kPadPictureWidth)) : smallest / 2);
    const int top =
        picture.y + picture.height - picture.height * y / kPadPictureHeight - (high ? static_cast<int>(scaledHeight / (2 * kPadPictureHeight)) : smallest / 2);
    Renderer_DrawTextureQuad(overlays.glow, {left, top, w, h});
}

static void drawPressed(const PixelRect& picture, const PadPicture& pad) {
    struct Spot {
        u32 buttons;
        i16 x, y, width, height;
    };
    // Each row has a button mask, a centre and a size. A mask may hold several bits, and any one
    // of them lights the spot.
    static const Spot spots[] = {{0x01, 418, 312, 104, 104},     {0x02, 418, 461, 104, 104},  {0x04, 342, 387, 104, 104},    {0x08, 494, 387, 104, 104},
                                 {0x40000, 1253, 277, 112, 112}, {0x40, 1369, 387, 112, 112}, {0x4010, 1253, 500, 112, 112}, {0x8020, 1138, 387, 112, 112},
                                 {0x980, 418, 70, 170, 64},      {0x600, 1248, 70, 170, 64},  {0x2000, 742, 407, 86, 54},    {0x1000, 929, 408, 88, 58}};
    for (const Spot& spot : spots)
        if (pad.buttons & spot.buttons) Overlay_DrawMarkerBox(picture, spot.x, spot.y, spot.width, spot.height);

    constexpr int centre = 5760, reach = 45, stickY = 613, resting = 58, pushed = 116;
    // Maps a stick's 0 to 255 to a shift of -45 to 45 pixels: 128 * 45 is `centre`, so 128 gives
    // 0, and 255 gives 5715 / 127 = 45. For 0 the division cuts -45.35 to -45.
    const auto moved = [](u8 stick) { return (stick * reach - centre) / 127; };
    struct Stick {
        int x, y;
        u32 button;
    };
    for (const Stick& stick :
         {Stick{623 + moved(pad.leftX), stickY + moved(pad.leftY), 0x10000}, Stick{1047 + moved(pad.rightX), stickY + moved(pad.rightY), 0x20000}}) {
        // The small mark is drawn even without a press, to show where the stick is. A press adds
        // the larger one on top.
        Overlay_DrawMarkerBox(picture, stick.x, stick.y, resting, resting);
        if (pad.buttons & stick.button) Overlay_DrawMarkerBox(picture, stick.x, stick.y, pushed, pushed);
    }
}

void Present_PadOverlay() {
    constexpr int margin = 12, smallest = 120;
    PadPicture pad;
    const PixelRect& view = g_windowView.picture;
    // The textures come last in this test, so they aren't built before there is a controller state
    // to show.
    if (!g_renderer.glReady || view.empty() || !InputDisplay_GetPadState(pad) || !buildPadTextures()) return;
    // 22% of the view, at least 120 pixels, but never more than fits between the margins: a view
    // of 1920 gives 422, one of 400 gives 120, and one of 100 gives 76.
    const int width = std::min(std::max(view.width * 22 / 100, smallest), view.width - 2 * margin);
    // The picture sits in the lower left corner, and its height follows from the width to keep its
    // proportions.
    const PixelRect picture = {view.x + margin, view.y + margin, width, width * kPadPictureHeight / kPadPictureWidth};
    Renderer_DrawTextureQuad(overlays.padPicture, picture);
    drawPressed(picture, pad);
}

void Present_Canvas() {
    if (!g_canvas.shown) return;
    // Without a `mayStay` function the canvas stays until something else hides it. The question
    // comes before the test for unseen frames, so the canvas can also close during those.
    if (g_canvas.mayStay && !g_canvas.mayStay()) {
        Canvas_Hide();
        Window_ShowPointer(false);
        return;
    }
    if (!Dev_FrameIsSeen()) return;
    if (!overlays.canvas) overlays.canvas = Texture_CreateLinearRgba(kCanvasWidth, kCanvasHeight, nullptr);
    // Pixels are uploaded only after a change. Unseen frames return earlier and leave `isFresh`
    // set, so the change isn't lost.
    if (g_canvas.isFresh) Texture_UpdateRgba(overlays.canvas, kCanvasWidth, kCanvasHeight, g_canvas.pixels);
    g_canvas.isFresh = false;
    Renderer_DrawTextureQuad(overlays.canvas, g_windowView.picture);
}

// A click is the step from up to down between two calls, so poll this regularly; a press and
// release between two calls goes unnoticed. `x` and `y` are set only if the result is true.
bool Canvas_TakeClick(int& x, int& y) {
    static bool s_wasDown;
    float mouseX = 0, mouseY = 0;
    const bool isDown = SDL_GetMouseState(&mouseX, &mouseY) & SDL_BUTTON_LMASK, isClick = isDown && !s_wasDown;
    int width = 0, height = 0;
    // Stored before the early return, so a button held while the view is empty doesn't count as a
    // click later.
    s_wasDown = isDown;
    const PixelRect& view = g_windowView.picture;
    if (!isClick || view.empty() || !SDL_GetWindowSize(g_windowView.window, &width, &height) || !width || !height) return false;
    // SDL reports the mouse in window units, but the view is in pixels. With a window of 1000
    // units and 2000 pixels, and a view 1600 wide from 200, a mouse at 500 is pixel 1000, 800 into
    // the view, so x is half of kCanvasWidth. Clicks beside the picture aren't filtered out and
    // can give values outside the canvas.
    x = (int(mouseX) * g_windowView.pixelWidth / width - view.x) * kCanvasWidth / view.width;
    y = (int(mouseY) * g_windowView.pixelHeight / height - view.y) * kCanvasHeight / view.height;
    return true;
}

void Present_ImageOverViewport(const void* rgba, int width, int height) {
    if (!rgba || width < 1 || height < 1 || !g_renderer.glReady || g_windowView.picture.empty()) return;
    // The texture is kept while the size stays the same, so a series of equally large images only
    // uploads pixels. The image is stretched over the whole view, whatever its proportions.
    if (width != overlays.imageWidth || height != overlays.imageHeight) {
        Texture_Delete(overlays.image);
        overlays.image = Texture_CreateLinearRgba(width, height, nullptr);
        overlays.imageWidth = width;
        overlays.imageHeight = height;
    }
    Texture_UpdateRgba(overlays.image, width, height, rgba);
    Renderer_DrawTextureQuad(overlays.image, g_windowView.picture);
}

void Overlays_Destroy() {
    for (u32 texture : {overlays.padPicture, overlays.glow, overlays.canvas, overlays.image}) Texture_Delete(texture);
    // Clearing the numbers makes the next use create new textures. Clearing the image's size
    // matters as well: with the old size, the next image would seem to fit a texture that is gone.
    overlays = {};
}
