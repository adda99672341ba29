/*
 * Runs the credits: names scroll by while one dancer after another appears beside them, trailed by
 * fading copies, and then the next level is requested. ApCredits_Start resets the shared
 * CreditsState, builds the text, places the camera and starts a thread. That thread's update
 * advances the counters on whole frames, but draws in every call. Players with all sapphire relics
 * also get a caption for each dancer and a different ending. Credits_End marks the state as ended,
 * and the thread removes itself in its next update.
 */
#include "game/world/scene/credits.h"
#include "core/table.h"
#include "game/engine/cards/saved_games.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "game/asks/seed_scenes.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/picture/credits_text.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/engine/transition.h"
#include "game/engine/view/camera_view.h"
#include "game/engine/whole_frame.h"
#include "game/world/camera/camera_script.h"
#include "game/world/race/track_names.h"
#include "game/world/scene/scene.h"
#include "game/world/weapons/weapon_birth.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <string>

using namespace ids;

namespace {
// At 30 steps a second a dancer with a story stays for about 6.7 seconds.
constexpr i32 StoryFrames = 200;

struct Story {  // text: caption for this dancer, for players with all sapphire relics
    i32 model;
    const char* text;
};
// Dancers appear in this order. Without stories the scrolling time is divided by the number of
// entries, so a further entry shortens each dance.
constexpr auto Stories = Table_Of<Story>({
    {Model::Podium0 + 0, "Dax still starts the day with a lap around the shore."},
    {Model::Podium0 + 1, "Malgrim's kart drives by itself. It has not come home."},
    {Model::Podium0 + 2, "Throk opened a driving school. It is being repaired."},
    {Model::Podium0 + 3, "Mirren holds the record of Maple Circuit, and its keys."},
    {Model::Podium0 + 4, "Gorvin found the shortest way. It goes through a house."},
    {Model::Podium0 + 5, "Gatorion drives a bus now. It is always early."},
    {Model::Podium0 + 6, "Frostbit sells ice. In summer he drives very fast."},
    {Model::Podium0 + 7, "Mewla sleeps all day and still comes in second."},
    {Model::Podium0 + 8, "Dapperton buys a hat for every lost race. He needs room."},
    {Model::Podium0 + 9, "Grand Ogu is back in his ziggurat. Mind the ramp."},
    {Model::Podium0 + 10, "Loony Lope was seen going the wrong way, in good spirits."},
    {Model::Podium0 + 11, "Scaly Sal repairs karts. Some even go forwards again."},
    {Model::Podium0 + 12, "Tickard keeps the time. Nobody knows where."},
    {Model::Podium0 + 13, "Pip Flipper swam home, with the kart."},
    {Model::Podium0 + 14, "Fake Dax signs more autographs than the real one."},
    {Model::Podium0 + 15, "Zyrox practises. The neighbours have written a letter."},
    {Model::Lirra0, "And whoever held a flag or an umbrella went home late."},
});

void addLines(std::string& out, const char* heading, i32 first, i32 count) {
    out += "~00" + std::string(heading) + "\n~04";
    // Entries with an empty text are left out, so they don't leave blank rows.
    for (i32 i = 0; i < count; ++i)
        if (const char* const line = Text_LookupString(first + i); *line) out += std::string(line) + "\n";
    out += "\n";
}

std::string s_names;  // all text that scrolls by

void writeNames() {
    constexpr i32 Tracks = 18, Hubs = 5;
    s_names = ApCredits_PrependSection() + "~00VELOCITY EDGE KARTS\n\n";
    addLines(s_names, "THE RACERS", Text::CharacterName0, CharacterCount);
    addLines(s_names, "THE TRACKS", ClientText::LevelTitle0, Tracks);
    // The count is the distance between two level numbers, so the arenas have to stay in one run
    // that ends just before the first hub.
    addLines(s_names, "THE ARENAS", levelTitle(Level::BlastYard), Level::PrismHollow - Level::BlastYard);
    addLines(s_names, "THE HUBS", levelTitle(Level::PrismHollow), Hubs);
    s_names += "~00AND THE FASTEST OF ALL\n~04YOU\n\n\n~00THANK YOU FOR PLAYING\n";
}

// Reads the camera in viewRecords[0], so the camera has to be in place before the first dancer is
// born.
Thread* birthDancer(i32 model, i32 right, const char* name) {
    constexpr i32 Down = -112, Away = 600;
    const CameraView& view = Game().viewRecords[0];
    const LVec3 at = CameraView_PointBefore(view, right, Down, Away);
    return Cutscene_BirthObject(model, name, {{i16(at.x), i16(at.y), i16(at.z)}, {0, view.angles.y, 0}, {}}, 0, SceneScript::Joy);
}

void dismiss(Ptr<Thread>& dancer) {
    if (dancer) dancer->flags |= ThreadFlag::Dead;
    dancer = nullptr;
}

// True: the last dancer has finished.
bool stepDancers(CreditsState& s, i32 frames) {
    constexpr i32 Last = i32(std::size(Stories)) - 1;
    // At the start number is -1, which skips the wait and brings the first dancer at once. After
    // the last dancer's time is up, each further call returns true again, so update can go on
    // waiting for the text.
    if (s.number >= 0 && ++s.storyFrames < frames) return false;
    if (s.number >= Last) return true;
    s.storyFrames = 0;
    Credits_SetDancer(Stories[++s.number].model);
    return false;
}

// An echo is a copy behind the dancer.

constexpr i32 Echoes = i32(std::size(CreditsState{}.echoes)), One = 4096;

// Gap between echo `n` and the figure in front of it, in 4096ths of that figure's distance from the camera.
constexpr i32 gapBefore(i32 n) { return n ? One / 8 : One * 3 / 10; }
// Multiplies the gaps up to echo n, in 4096ths of the dancer's distance: echo 0 is at 5324, about
// 1.3 times as far, and echo 1 at 5989.
constexpr i32 distanceOf(i32 n) { return (n ? distanceOf(n - 1) : One) * (One + gapBefore(n)) / One; }

// n: number of the echo, from 0; full: the dancer's own scale
void echo(Instance& to, const Instance& from, i32 full, i32 n) {
    constexpr i32 Scale0 = 4396, Wider = 300, Darker = 630;
    const SVec3& eye = Game().viewRecords[0].position;
    // Moves a coordinate away from the camera along the line through the figure in front, so the
    // echo stays behind it in the picture.
    const auto behind = [n](i32 from, i32 by) { return from + (from - by) * gapBefore(n) / One; };
    to.model = from.model;
    to.matrix = from.matrix;
    to.matrix.t = {behind(from.matrix.t.x, eye.x), behind(from.matrix.t.y, eye.y), behind(from.matrix.t.z, eye.z)};
    to.animIndex = from.animIndex;
    to.animFrame = from.animFrame;
    to.colour = from.colour;
    to.flags = InstanceFlag::VisibleMask | (from.model ? 0 : InstanceFlag::Hidden);
    to.fade = i16(Darker * (n + 1));
    // Multiplying by the distance cancels the shrinking that comes with it. What remains is the
    // first factor, 4396 / 4096 for echo 0, so each echo shows as a rim around the figure in
    // front. A full scale of 4096 gives 5713 here.
    Instance_SetScale(to, full * (Scale0 + Wider * n) / One * distanceOf(n) / One);
}

void stepEchoes(CreditsState& s) {  // call 30 times a second
    constexpr i32 Grow = 75, Fade = 157;
    const Instance* const dancer = s.dancer ? s.dancer->instance.get() : nullptr;
    if (!dancer || !s.echoes[Echoes - 1]) return;
    const i32 full = dancer->scale[0];
    // Goes from the last echo to the first, so that each one copies the figure in front before
    // that figure is overwritten.
    for (i32 n = Echoes - 1; n > 0; --n) {
        Instance& here = *s.echoes[n];
        // On every fourth step an echo takes over the pose in front; on the three between it only
        // grows and fades towards the next echo's values. Echo 1 starts with fade 1260 and reaches
        // 1731, close to the 1890 of echo 2. Echo 0 follows the dancer in each step.
        if (s.scroll & 3) {
            Instance_SetScale(here, here.scale[0] + full * Grow / 4096);
            here.fade = i16(here.fade + Fade);
        } else {
            echo(here, *s.echoes[n - 1], full, n);
        }
    }
    echo(*s.echoes[0], *dancer, full, 0);
}

// The relics are 18 consecutive bits from Sapphire0, and a single missing one is enough for false.
bool hasAllSapphires() {
    constexpr i32 Tracks = 18;
    for (i32 bit = RewardBit::Sapphire0; bit < RewardBit::Sapphire0 + Tracks; ++bit)
        if (!WordBits_Has(Progress_Adventure().rewardBits, bit)) return false;
    return true;
}
void update(Thread* thread) {
    constexpr i32 Settling = 60;
    CreditsState& s = Credits_State();
    if (s.ended) {
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    const bool tellsStories = hasAllSapphires();
    bool danced = false;
    if (isWholeFrame()) {
        ++s.scroll;
        // Without the stories, the dances together last as long as the text scrolls.
        danced = stepDancers(s, tellsStories ? StoryFrames : Credits_TextFrames(s_names.c_str()) / i32(std::size(Stories)));
        stepEchoes(s);
    }
    const bool scrolls = Credits_DrawText(s_names.c_str(), s.scroll, tellsStories);
    // number is -1 until the first dancer has been chosen, and would then point before the table.
    if (tellsStories && s.number >= 0 && Transition_IsCovering()) Credits_DrawCaption(Stories[s.number].text, s.storyFrames);
    // Leaving counts only after more than 60 steps, about two seconds.
    const bool skipped = s.scroll > Settling && Scene_IsLeft();
    // Without a skip, both the last dance and the text have to be finished, whichever takes
    // longer.
    if (skipped || (danced && !scrolls)) Credits_End();
}

}  // namespace

bool Credits_SetDancer(i32 model) {
    // The sideways distance grows as the factor falls: 2048 gives 440, 1536 gives 586.
    const i32 aside = 440 * 2048 / Widescreen_Factor2048();  // distance from the middle of the picture to the dancer, who stands beside the names
    CreditsState& s = Credits_State();
    dismiss(s.dancer);
    s.dancer = birthDancer(model, -aside, "g-dancer");
    // A failed birth leaves dancer null. stepDancers ignores the result and keeps counting, and
    // stepEchoes skips its work until there is a dancer again.
    if (!s.dancer) ApLog_Print("[AP CREDITS] dancer birth NULL model=%d level=%d (no dancer, epilogue goes on)\n", model, Game().levelId);
    return s.dancer;
}

void ApCredits_Start() {
    constexpr i16 AboveTheLevel = 8000, Level = 2048;
    constexpr u8 Night[] = {10, 12, 32};
    GameState& game = Game();
    CreditsState& s = Credits_State();
    s = {};
    // Set after the reset, which would leave 0 and make stepDancers wait out a dancer that was
    // never born.
    s.number = -1;
    writeNames();
    game.gameMode2 |= GameMode2::CreditsRunning;
    game.viewRecords[0].position = {0, AboveTheLevel, 0};
    game.viewRecords[0].angles = {Level, 0, 0};
    for (DisplayBuffer& buffer : game.displayBuffers) std::copy(std::begin(Night), std::end(Night), buffer.draw.colour);
    Thread* const thread = Thread_Birth(ThreadFlag::SmallStack | Bucket::Camera, callback<update>, "credits", nullptr);
    // The echoes are born without a model; echo gives them one once there is a dancer to copy.
    for (Ptr<Instance>& one : s.echoes)
        if (!(one = Birth3D(nullptr, "creditghost", thread))) ApLog_Print("[AP POOL] Credit ghost birth NULL (crash averted)\n");
}

void Credits_End() {
    GameState& game = Game();
    GameGlobals& g = Globals();
    CreditsState& s = Credits_State();
    // Makes a second call harmless, so the volumes are restored and a level is requested once per
    // run.
    if (s.ended) return;
    s.ended = 1;
    Scene_State().over = 1;
    Sound_RestoreVolumes();
    game.gameMode2 &= ~(GameMode2::FreezePodium | GameMode2::CreditsRunning);
    if (!(game.gameMode & GameMode::Adventure)) return ApLevel_RequestLoad(Level::MainMenu);
    // In an adventure the way leads back to the hub, unless all sapphire relics are won and
    // ApScene_EndsInHub doesn't ask for the hub. Only then is the scrapbook opened.
    if (ApScene_EndsInHub(hasAllSapphires()) || !hasAllSapphires()) return ApLevel_RequestLoad(Level::PrismHollow);
    // The unlock bit has to be set before MemCardFlow_StoreSlots, or the stored progress would
    // lack it.
    WordBits_Set(Progress_Records().unlockBits, UnlockBit::Scrapbook);
    MemCardFlow_StoreSlots();
    g.mainMenuScreen = MenuPage::Scrapbook;
    ApLevel_RequestLoad(Level::Scrapbook);
}
