/*
 * Shows the pages of the pause menu that list what has been won: one for each hub, one with totals
 * and one with relics by tier and keys. A thread owns a fixed set of turning 3D icons.
 * Pause_DrawPage hides them all and the page then takes as many as it needs, so nothing about the
 * icons carries over between frames except their angle. Pause_UpdatePages runs once per frame,
 * opens the pages if there is no thread yet, reads the pad and moves the slide between two pages
 * along. Counts and names come from the seed where there is one, otherwise mostly from the saved
 * progress.
 */
#include "game/draw/hud/pause_pages.h"

#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/asks/hub_doors.h"
#include "game/asks/menus.h"
#include "game/asks/seed_display.h"
#include "game/asks/seed_races.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_icons.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/icon_pieces.h"
#include "game/engine/cards/progress.h"
#include "game/engine/controller.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/engine/transform.h"
#include "game/world/hub/hub_races.h"
#include "game/world/hub/reward_models.h"
#include "game/world/race/track_names.h"

#include <algorithm>
#include <cstdio>
#include <string>

using namespace ids;

namespace {
// Without a seed, a hub's page needs at most 4 tracks * 3 prizes = 12 icons, and the page of
// totals needs 4 + 5 = 9. Pages 0 to 4 are the hubs, so the totals follow as page 5.
constexpr i32 IconCount = 14, Hubs = 5, TracksOfHub = 4, Cups = 5, CountersPage = 5;
constexpr i32 SlideFrames = 8;  // duration of a change of page, in 1/30 s
constexpr i32 RowX = 214, RowY = 44, RowHeight = 34;

struct PauseSlot {
    i16 model;  // value of ids::Model, -1 for none; nothing reads this
    u16 flags;  // 1: shown
    u32 angle, spare;
    Ptr<Instance> instance;
};
// 2 + 2 + 4 + 4 + 4 bytes, which requires a Ptr to take only four.
static_assert(sizeof(PauseSlot) == 16);
struct PauseIcons {
    PauseSlot slot[IconCount];
};

// Runs as the pause thread's callback. Hidden icons turn too, so all stay at the same angle and an
// icon doesn't jump when it moves to another slot. A full turn is 4096, which 64 per 1/30 s
// completes in 64 steps, or about 2 seconds.
void turnIcons(Thread* thread) {
    constexpr i32 Spin = 64;
    PauseIcons& icons = *Thread_Object<PauseIcons>(thread);
    for (PauseSlot& slot : icons.slot) {
        if (!slot.instance) continue;
        slot.angle += u32(perFrame(Spin));
        Matrix_FromAngles(slot.instance->matrix, {0, i16(slot.angle & 0xFFF), 0});
    }
}

// Empties the slot first, so that a failed birth leaves a null instance, which the other functions
// skip. The icon starts hidden and without a prize.
void birthIcon(PauseSlot& slot, Thread* thread) {
    constexpr u32 Look = InstanceFlag::BlendIcon | InstanceFlag::ViewRelative | InstanceFlag::Hidden;
    constexpr i8 InFront = -100;
    GameState& game = Game();
    slot = {-1, 0, 0, 0, nullptr};
    Instance* const instance = Birth3D(game.modelTable[Model::PauseIcon], "pause", thread);  // `showIcon` gives it the model of a prize
    if (!instance) return;
    instance->flags |= Look;
    instance->otBiasNear = InFront;
    // Only the first view entry shows the icon, through the HUD's own view. The others get none,
    // or split screens would draw it more than once.
    for (i32 i = 0; i < game.playerCount; ++i) instance->views()[i].view = i ? nullptr : &game.hudView;
    std::fill(std::begin(instance->scale), std::end(instance->scale), i16(4096));
    slot.instance = instance;
}

void open() {
    constexpr u32 Flags = u32(sizeof(PauseIcons)) << ThreadFlag::ObjectSizeShift | ThreadFlag::LargeStack | Bucket::Pause;
    GameState& game = Game();
    Hud_Block().pages = {};
    // Starts at the page of the current hub; levels outside the range of hubs get the first or
    // last hub's page. Both page numbers are set alike, because Pause_UpdatePages starts a slide
    // as soon as they differ.
    game.pausePage = Hud_Block().pages.shown = i16(std::clamp(game.levelId - Level::PrismHollow, 0, Hubs - 1));
    Thread* const thread = Thread_Birth(Flags, callback<turnIcons>, "PAUSE", nullptr);
    if (!thread) return;
    game.race.pauseThread = thread;
    const ObjectPool& pool = Pool_Of(PoolId::Instance);
    ApLog_Print("[AP POOL] pause open lvl=%d instpool=%d/%d before +%d t=%u\n", game.levelId, pool.takenList.count, pool.freeList.count, IconCount,
                u32(game.frameCount));
    for (PauseSlot& slot : Thread_Object<PauseIcons>(thread)->slot) birthIcon(slot, thread);
}

// Gives all slots back. Without this, showIcon would find no free slot after a few frames.
void hideIcons() {
    if (!Game().race.pauseThread) return;
    for (PauseSlot& slot : Thread_Object<PauseIcons>(Game().race.pauseThread)->slot) {
        slot.flags = 0;
        if (slot.instance) slot.instance->flags |= InstanceFlag::Hidden;
    }
}

struct IconLook {
    i32 model;
    u32 colour;
    i16 scale;
};
constexpr IconLook TrophyIcon = {Model::Trophy, 0, 6144}, KeyIcon = {Model::Key, 0x0DCA6000, 1536}, CrystalIcon = {Model::Crystal, 0x0D22FFF0, 1536};
// The colour says which token it is; the model is the same for all.
constexpr IconLook tokenIcon(u32 colour) { return {Model::Token, colour, 3072}; }
constexpr IconLook gemIcon(i32 cup) { return {Model::Gem, RewardColours[cup], 1536}; }
constexpr IconLook relicIcon(i32 tier) { return {Model::Relic, RelicColours[tier], 1536}; }

// Takes the first free slot and gives it the look of a prize. If the model isn't loaded or all
// slots are taken, the icon is left out.
void showIcon(const IconLook& look, i32 x, i32 y) {
    constexpr i32 Depth = 512, Distance = 256;
    ModelRecord* const model = Game().modelTable[look.model];
    if (!Game().race.pauseThread || !model) return;
    auto& slots = Thread_Object<PauseIcons>(Game().race.pauseThread)->slot;
    auto* const slot = std::find_if(std::begin(slots), std::end(slots), [](const PauseSlot& s) { return s.instance && !(s.flags & 1); });
    if (slot == std::end(slots)) return;
    Instance& instance = *slot->instance;
    slot->model = i16(look.model);
    slot->flags = 1;
    instance.model = model;
    // Colour 0 stands for a look without the blending flag, as the trophy has.
    HudIcon_SetLook(instance, look.colour, look.colour ? InstanceFlag::BlendIcon : 0);
    instance.flags &= ~InstanceFlag::Hidden;
    // Turns a point of the screen into a place in front of the camera, whose middle is at (256,
    // 108). At a depth of 512 with a distance of 256, offsets double: x = 306 is 50 right of the
    // middle and becomes 100.
    instance.matrix.t = {Depth * (x - 256) / Distance, Depth * (y - 108) / Distance, Depth};
    std::fill(std::begin(instance.scale), std::end(instance.scale), look.scale);
}

// Rows of the multiworld make the menu wider, so the pages move to the right.
i32 besideMenu() { return ApHub_Access().seedLoaded ? 36 : 0; }

void drawCounter(const IconLook& icon, i32 x, i32 y, i32 count) {
    char text[32];
    std::snprintf(text, sizeof text, "x%d", count);
    showIcon(icon, x, y);
    Hud_DrawLabel(text, x, y + 16, TextColour::AlignCentre | TextColour::White);
}

std::string nameOf(i32 pad) {
    const SeedPad* const seed = SeedPad_Find(pad);
    if (seed && seed->races[0] == HubRace::None) return "NO ENTRY";  // the seed has no race on this pad; the tracker uses the same words
    return seed ? TrackNames_Normalise(seed->name) : TrackNames_Title(pad);
}

// First asks whether the pad has such a race at all. With a seed, its list of races decides.
// Without one, pads below GemCup0 have trophy, token and relic, and the others gem cup and
// crystal.
bool isWon(i32 pad, HubRace race) {
    const SeedPad* const seed = SeedPad_Find(pad);
    const bool isOfTracks = race != HubRace::GemCup && race != HubRace::Crystal;
    if (seed ? std::ranges::count(seed->races, race) == 0 : isOfTracks != (pad < PadNumber::GemCup0)) return false;
    const bool isAnyRelic = !seed && race == HubRace::Relic;  // true: the lowest relic is enough for the icon
    return isAnyRelic ? RewardBit_IsDone(RewardBit::relic(0, pad)) : HubRace_IsWon(pad, race);
}

// Highest relic tier won on the pad; 0 also without a relic, and for pads of a seed.
i32 bestRelic(i32 pad) {
    // Goes down from the highest tier to the first one won: with tier 1 won but not 2, the result
    // is 1. Tier 0 isn't tested, so whether there is a relic at all has to come from isWon, as in
    // drawPad.
    i32 tier = SeedPad_Find(pad) || pad >= PadNumber::GemCup0 ? 0 : 2;
    while (tier && !RewardBit_IsDone(RewardBit::relic(tier, pad))) --tier;
    return tier;
}

// Builds the looks of all five prizes for any pad and shows those that are won. Trophy, gem and
// crystal share column 0. The gem's index is kept within the cups, because pads of tracks, whose
// number is below GemCup0, come through here too.
void drawPad(i32 pad, HudSpot name, i32 width, HudSpot icons, i32 step) {
    const struct {
        HubRace race;
        i32 column;
        IconLook look;
    } prizes[] = {{HubRace::Trophy, 0, TrophyIcon},
                  {HubRace::GemCup, 0, gemIcon(std::max(pad - PadNumber::GemCup0, 0) % Cups)},
                  {HubRace::Crystal, 0, CrystalIcon},
                  {HubRace::Token, 1, tokenIcon(Token_ColourOf(pad))},
                  {HubRace::Relic, 2, relicIcon(bestRelic(pad))}};
    char text[64];
    // The page has moved right by besideMenu(), so the name gets that much less room.
    Font_TruncateToWidth(nameOf(pad).c_str(), text, sizeof text, width - besideMenu(), Font::Small);
    Hud_DrawLabel(text, name.x, name.y, TextColour::White);
    for (const auto& prize : prizes)
        if (isWon(pad, prize.race)) showIcon(prize.look, icons.x + prize.column * step, icons.y);
}

void drawHub(i32 hub, i32 offset) {
    constexpr i32 IconStep = 36, CupHeight = 26, NameWidth = 280, CupWidth = 230, GemX = 470;
    const i32 x = RowX + offset;
    for (i32 row = 0; row < TracksOfHub && hub > 0; ++row) {
        const i32 y = RowY + row * RowHeight;
        // Hub pages count from 1 here: hub 2, row 1 is track (2 - 1) * 4 + 1 = 5 of the list.
        drawPad(LevelOfApTrack[std::size_t((hub - 1) * TracksOfHub + row)], {i16(x), i16(y)}, NameWidth, {i16(x + 12), i16(y + 18)}, IconStep);
    }
    for (i32 cup = 0; cup < Cups && !hub; ++cup) {  // hub 0 has the gem cups
        const i32 y = RowY + cup * CupHeight;
        // The offset already contains besideMenu(), which is taken off again to keep the icons at
        // 470, near the right edge of the screen. The negative step puts further columns to the
        // left for the same reason.
        drawPad(PadNumber::GemCup0 + cup, {i16(x), i16(y)}, CupWidth, {i16(GemX + offset - besideMenu()), i16(y + 4)}, -IconStep);
    }
}

void drawCounters(i32 offset) {
    constexpr i32 Line = 80, TokenLine = 140;
    // With the wider menu the row starts at 214 + 20 + 36 = 270, and steps of 50 put the fifth
    // counter at 470. Steps of 56 would take it to 494, close to the edge at 512.
    const i32 step = besideMenu() ? 50 : 56, first = RowX + 20 + offset;
    const Completion& done = Game().completion;
    const ApHudFacts& seed = ApHud_Facts();
    drawCounter(TrophyIcon, first, Line, seed.seedLoaded ? seed.trophies : done.trophies);
    drawCounter(KeyIcon, first + step, Line, done.keys);
    drawCounter(relicIcon(0), first + 2 * step, Line, seed.seedLoaded ? seed.relics[0] + seed.relics[1] + seed.relics[2] : done.relics);
    drawCounter(gemIcon(0), first + 3 * step, Line, done.gems);
    // The last column shows the crystals' count if the progress holds fewer colours than there are
    // cups.
    for (i32 cup = 0; cup < Cups; ++cup)
        drawCounter(tokenIcon(RewardColours[cup]), first + cup * step, TokenLine, cup < i32(std::size(done.colours)) ? done.colours[cup] : done.crystals);
}

// Counts the tracks on which this tier has been won, for games without a seed.
i32 relicsOfTier(i32 tier) {
    i32 count = 0;
    for (i32 level = 0; level < ApTrackCount; ++level) count += RewardBit_IsDone(RewardBit::relic(tier, level));
    return count;
}

void drawRelicsAndKeys(i32 offset) {
    constexpr i32 Step = 70, Line = 80;
    const ApHudFacts& seed = ApHud_Facts();
    for (i32 tier = 0; tier < 3; ++tier)
        drawCounter(relicIcon(tier), RowX + 20 + offset + tier * Step, Line, seed.seedLoaded ? seed.relics[tier] : relicsOfTier(tier));
    drawCounter(KeyIcon, RowX + 20 + offset + 3 * Step, Line, Game().completion.keys);
}

const char* titleOf(i32 page) {
    // Needs the texts' numbers to follow each other: page 6 takes the one after PausePage5.
    return page < CountersPage ? TrackNames_Title(Level::PrismHollow + page) : Text_LookupString(Text::PausePage5 + page - CountersPage);
}
}  // namespace

// Darkens the frozen picture behind a page, so that the page can be read over the map and the counters.
static void shade(const ScreenRect& rect) {
    constexpr i32 EntriesPast = 1;  // ordering-table entries by which the dark area lies behind the page's text
    // Each pass halves the brightness, so two leave a quarter: 200 becomes 100 and then 50.
    for (int twice = 0; twice < 2; ++twice)
        Prim_AddTranslucentRect(rect, BoxColour::Black, PrimBlend::Half, Game().textOtEntry + EntriesPast, Game().drawBuffer->primitives);
}

void Pause_DrawPage(i32 page, i32 offset) {
    constexpr i32 TitleX = 256, TitleY = 15, ArrowY = 22;
    offset += besideMenu();
    const char* const title = titleOf(page);
    const i32 half = Font_MeasureAll(title, Font::Big) / 2;
    // Must come before the page is drawn, since showIcon only takes slots that aren't shown. A
    // second page drawn in the same frame would take the icons away from the first.
    hideIcons();
    Font_DrawString(title, TitleX + offset, TitleY, Font::Big, TextColour::AlignCentre | TextColour::Orange);
    Menu_DrawArrowPair(TitleX + offset - half - 20, TitleX + offset + half + 18, ArrowY);
    // This area stays in place during a slide, while the one behind the rows moves with the page.
    shade({16, 10, 480, 24});  // behind the title
    shade({i16(RowX + offset - 12), RowY - 6, 294, 170});
    if (page < CountersPage) return drawHub(page, offset);
    page == CountersPage ? drawCounters(offset) : drawRelicsAndKeys(offset);
}

// In the first half the old page moves out, in the second the new one comes in from the opposite
// side. With 8 frames, a step of 128 and direction 1, framesLeft 7, 6 and 5 put the old page at
// 128, 256 and 384; then 4 puts the new one at -512, and 0 brings it to rest at 0. At 60 frames
// per second the change of pages comes one frame earlier.
PageSlide Pause_SlideAt(i32 framesLeft, i32 direction) {
    const i32 all = frames(SlideFrames), step = perFrame(128);
    if (framesLeft > all / 2 + (fps60Mode ? 1 : 0)) return {(all - framesLeft) * step * direction, false};
    return {-framesLeft * step * direction, true};
}

// Changes only the wanted page; Pause_UpdatePages starts the slide. Left wins if both are pressed.
static void flipPages() {
    GameState& game = Game();
    auto& pages = Hud_Block().pages;
    const u32 pressed = Globals().controllers->pads[0].pressed;
    if (!(pressed & (PadBit::Left | PadBit::Right))) return;
    pages.direction = pressed & PadBit::Left ? -1 : 1;
    // PausePages is added so that the sum isn't negative: Left on page 0 leads to the last page.
    game.pausePage = i16((game.pausePage + pages.direction + PausePages) % PausePages);
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

static void tellOfTracker() {
    constexpr i32 X = 18, Y = 201, Margin = 6;
    const std::string prompt = UiText_MapPadGlyphs("[ MAP TRACKER");
    Font_DrawString(prompt.c_str(), X, Y, Font::Small, TextColour::White);
    shade({X - Margin, Y - 2, i16(Font_ShownWidth(prompt, Font::Small) + 2 * Margin), 12});
}

void Pause_UpdatePages() {
    GameState& game = Game();
    auto& pages = Hud_Block().pages;
    if (ApHud_Facts().planBound) tellOfTracker();
    // Has to come before flipPages, because opening sets the wanted page and would undo a press
    // from this frame.
    if (!game.race.pauseThread) open();
    flipPages();
    // A new slide waits until the last one has ended. Presses during a slide add up in pausePage,
    // and a single further slide then goes straight to that page.
    if (!pages.framesLeft && game.pausePage != pages.shown) {
        pages.from = pages.shown;
        pages.shown = game.pausePage;
        pages.framesLeft = frames(SlideFrames);
        // The frame that starts a slide still shows the old page at rest; movement begins with the
        // next call.
        return Pause_DrawPage(pages.from, 0);
    }
    if (!pages.framesLeft) return Pause_DrawPage(pages.shown, 0);
    // Counts down before asking for the place, so the last frame of the slide has 0 left and shows
    // the new page exactly where it stays.
    const PageSlide slide = Pause_SlideAt(--pages.framesLeft, pages.direction);
    Pause_DrawPage(slide.incoming ? pages.shown : pages.from, slide.offset);
}
