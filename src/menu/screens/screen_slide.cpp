/*
 * Times a screen's slide in, its rest and its slide out; the owner steps it once a frame and draws
 * at the offset it gives.
 */
#include "menu/screens/screen_slide.h"

#include "core/ids/sound.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"

static i32 duration() { return frames(SlideFrames); }

void Slide_Begin(ScreenSlide& slide) {
    slide = {ScreenSlide::In, 0, 0};
    Sound_PlayEffectDefault(ids::Sound::MenuSlide, SoundPlain);
}

// The frame count restarts at 0, so the offset begins at 0 and the screen doesn't jump.
void Slide_Leave(ScreenSlide& slide, bool forward) { slide = {ScreenSlide::Out, 0, forward}; }

bool Slide_Step(ScreenSlide& slide) {
    if (slide.stage == ScreenSlide::Open) return false;
    if (++slide.frame < duration()) return false;
    if (slide.stage == ScreenSlide::Out) return true;
    slide.stage = ScreenSlide::Open;
    return false;
}

i32 Slide_Offset(const ScreenSlide& slide) {
    constexpr i32 ScreenWidth = 512;
    if (slide.stage == ScreenSlide::Open) return 0;
    const i32 left = slide.stage == ScreenSlide::In ? duration() - slide.frame : slide.frame;
    // With 6 of 12 frames left on the way in, the offset is 512 * 36 / 144 = 128, so three
    // quarters are already done.
    const i32 offset = ScreenWidth * left * left / (duration() * duration());  // a screen slows down while it comes in, and speeds up while it leaves
    return slide.stage == ScreenSlide::Out && slide.forward ? -offset : offset;
}
