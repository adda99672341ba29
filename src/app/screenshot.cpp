/*
 * Saves the window's picture on request: a request sets a flag, which is cleared before the
 * picture is read, so several requests in one frame give one file.
 */
#include "app/screenshot.h"

#include "core/log.h"
#include "renderer/bmp.h"
#include "renderer/present.h"

#include <utility>

static bool s_isWanted;
void Screenshot_Request() { s_isWanted = true; }

void Screenshot_Serve() {
    constexpr const char* Name = "SCREENSHOT.BMP";
    if (!std::exchange(s_isWanted, false)) return;
    const CapturedPicture picture = Capture_ReadWindow();
    if (!Bmp_WriteRgb(Name, picture.pixels.data(), picture.width, picture.height)) NativeLog_PrintError("[VEK] %s can't be written\n", Name);
}
