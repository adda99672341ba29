/*
 * Plays a film as a full screen of the main menu, one stage a frame at most apart from the step
 * from opening to playing. The menu's callback fades the old picture out, opens the film, shows it
 * until it ends or is skipped, fades again and requests the next level. The stage and the passed
 * time are static, so `MovieScreen_Open` must reset them.
 */
#include "menu/screens/movie_screen.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "game/draw/movie_preview.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/loading/movie.h"
#include "game/engine/picture/prims.h"
#include "game/engine/sound/xa.h"
#include "menu/game_menu.h"
#include "menu/screens/main_menu.h"
#include "psx/gpu/widescreen.h"

using namespace ids;

namespace {
// The stages run in this order, but a film that cannot be opened goes from `Open` to `Leave`.
// `Left` does nothing, so the level is requested once even if the callback runs again.
enum class Stage { Begin, FadeOut, Open, Play, End, Leave, Left };
Stage s_stage;
i32 s_passed;  // time since the film's begin, in ticks

constexpr i16 Dark = 0, Plain = 4096, FadeStep = 272;

void fadeTo(i16 target) {
    CameraView& view = Game().viewRecords[0];
    view.fadeTarget = target;
    view.fadeStep = FadeStep;
}
// Sets level and target together, so the change is immediate and `isFading` is false afterwards.
void setFade(i16 level) { Game().viewRecords[0].fade = Game().viewRecords[0].fadeTarget = level; }
bool isFading() { return Game().viewRecords[0].fade != Game().viewRecords[0].fadeTarget; }

void drawPicture() {  // 4:3; black bars fill a wider screen
    constexpr ScreenRect Screen{0, 0, 512, 216};
    // A factor of 1536 gives a width of 384 and a left edge of (512 - 384) / 2 = 64.
    const i32 width = Screen.width * Widescreen_Factor2048() / 2048;
    Movie_AddPicture({i16((Screen.width - width) / 2), Screen.y, i16(width), Screen.height}, Game().textOtEntry);
    if (width < Screen.width) Prim_AddGouraudRect(Screen, {0, 0, 0, 0}, Game().textOtEntry, Game().drawBuffer->primitives);
}

bool isSkipped() { return Globals().tapped & (PadBit::MenuConfirm | PadBit::MenuBack | PadBit::Start); }

bool play() {
    s_passed += Game().frameTicks;
    // The last picture stays while the movie is ahead of its sound, and in every second frame at 60 frames a second.
    const bool isShownAgain = Movie_TextureId() && (Movie_IsAhead(s_passed) || (fps60Mode && (Game().frameCount & 1)));
    // A new picture is decoded only if the last one is not shown again. False ends the film: it
    // was skipped or no further picture came.
    if (isSkipped() || (!isShownAgain && !Movie_DecodeToTexture())) return false;
    drawPicture();
    return true;
}

void leave(GameMenu* menu) {
    // From an adventure the way leads back to the hub, otherwise to the main menu.
    const bool adventure = Game().gameMode & GameMode::Adventure;
    Movie_Close();
    GameMenu_Close(menu);
    Globals().mainMenuScreen = MenuPage::Main;
    ApLevel_RequestLoad(adventure ? Level::PrismHollow : Level::MainMenu);
}
}  // namespace

void MovieScreen_Open() {
    s_stage = Stage::Begin;
    s_passed = 0;
    MainMenu_OpenScreen(callback<MovieScreen_Run>, "movie");
}

void MovieScreen_Run(GameMenu* menu) {
    switch (s_stage) {
    case Stage::Begin:
        fadeTo(Dark);
        Xa_HandleEvent(AudioEvent::Silence);
        s_stage = Stage::FadeOut;
        break;
    case Stage::FadeOut:
        if (!isFading()) s_stage = Stage::Open;
        break;
    case Stage::Open:
        s_stage = Movie_OpenTestStr() ? Stage::Play : Stage::Leave;
        if (s_stage != Stage::Play) break;
        setFade(Plain);
        [[fallthrough]];  // the first picture appears immediately
    case Stage::Play:
        if (play()) break;
        fadeTo(Dark);
        s_stage = Stage::End;
        break;
    case Stage::End:
        // The last picture has to be drawn in every frame of the fade.
        drawPicture();
        if (!isFading()) s_stage = Stage::Leave;
        break;
    case Stage::Leave:
        setFade(Dark);
        leave(menu);
        s_stage = Stage::Left;
        break;
    case Stage::Left: break;
    }
}
