#include "menu/text/message_feed.h"

#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/features.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/settings.h"
#include "game/asks/menus.h"
#include "game/draw/hud/end_panels.h"
#include "game/draw/hud/race_hud.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/sound/sound.h"
#include "game/world/scene/mask_hint.h"
#include "menu/text/ui_text.h"
#include <algorithm>

using namespace ids;

namespace {
constexpr i32 LineHeight = 12, MostLines = 5, Left = 16, WholeWidth = 480, MenuWidth = 364, RaceTop = 68;
// In hubs, the lines are usually at the lower left; during a race, they are higher and beside the standings.
constexpr i32 HubRow = 200, AboveHubName = 180, ResultsRow = 172, RaceRow = 104, RaceLeft = 92, RaceWidth = 404;
constexpr i32 AboveHintRow = HintTextTop - 16;
constexpr i32 ShownFor = 480, Between = 24;  // ShownFor: time of a line; Between: least time between new lines; in 1/60 s
i32 s_delay;                                 // frames until the next line may appear

i32 framesFrom60(i32 at60) { return fps60Mode ? at60 : at60 / 2; }

i32 linesThatFit(i32 y, FeedPlace place) {
    if (place != FeedPlace::Race) return MostLines;
    return y < RaceTop ? 0 : std::min(MostLines, (y - RaceTop) / LineHeight + 1);
}

void letOneIn(i32 most, FeedPlace place) {
    const auto entries = ApFeed_Entries();
    const auto isVisible = [](const FeedEntry& entry) { return entry.isShown && !entry.isDone; };
    const auto waiting = std::ranges::find(entries, false, &FeedEntry::isShown);
    if (s_delay > 0) --s_delay;
    if (s_delay > 0 || waiting == entries.end() || std::ranges::count_if(entries, isVisible) >= most) return;
    waiting->isShown = true;
    waiting->framesLeft = framesFrom60(ShownFor);
    s_delay = framesFrom60(Between);
    if (waiting->hasSound && place != FeedPlace::Race) Sound_PlayEffectDefault(Sound::Notice, SoundPlain);
}

void age() {
    for (FeedEntry& entry : ApFeed_Entries()) {
        // `framesLeft` is 0 if the same message has arrived again; the line then stays for its full time once more
        if (entry.isShown && !entry.framesLeft) entry.framesLeft = framesFrom60(ShownFor);
        if (entry.isShown && --entry.framesLeft <= 0) entry.isDone = true;
    }
    ApFeed_Compact();
}

// If a long line has an ending such as " FROM ANN", cuts the middle and keeps the ending.
std::string shortened(const FeedEntry& entry) {
    if (!entry.tail || Font_ShownWidth(entry.text, Font::Small) <= MenuWidth) return entry.text;
    const std::string tail = "..." + entry.text.substr(entry.tail);
    const i32 width = MenuWidth - Font_ShownWidth(tail, Font::Small);
    std::size_t head = entry.tail;
    while (head && Font_ShownWidth(std::string_view(entry.text).substr(0, head), Font::Small) > width) --head;
    return entry.text.substr(0, head) + tail;
}

void drawLine(const FeedEntry& entry, i32 y, i32 number, FeedPlace place) {
    const bool isMenu = place == FeedPlace::Menu, isHub = Game().gameMode & GameMode::Hub, isBeside = place == FeedPlace::Race && !isHub;
    const i32 width = isMenu || isHub ? MenuWidth : isBeside ? RaceWidth : WholeWidth;  // a hub's map and a race's standings need space beside the lines
    const std::string text = isMenu ? shortened(entry) : entry.text;
    TextBox box{isBeside ? RaceLeft : Left, y, width, Font::Small, entry.colour, TextMode::Cycle, ScrollSlot::Feed0 + number};
    if (isMenu) box.mode = TextMode::Cut, box.slot = ScrollSlot::None;
    UiText_DrawClipped(text, box);
    ++box.x, ++box.y;  // the shadow: the same text in black, one point further right and down
    box.flags = TextColour::Black;
    UiText_DrawClipped(text, box);
}

// True while the player drives the wrong way. The blinking words "WRONG WAY" then take the place of the feed's lines.
bool showsWrongWay(const GameState& game) { return game.drivers[0] && (game.drivers[0]->kartFlags & KartFlag::WrongWay); }

void drawInGame(GameState& game) {
    if (game.playerCount != 1 || (game.gameMode & (GameMode::AnyPause | GameMode::MenuScene | GameMode::Cutscene))) return;
    if (Menu_FillsScreen() || Globals().loadStep >= LoadStep::Begin) return;  // the font may be missing while the next level loads
    const bool isHub = game.gameMode & GameMode::Hub;
    if (!isHub && game.startCountdown > 0) return;  // the start lights take the place of the messages
    if (isHub) {
        if (game.gameMode2 & GameMode2::FreezePodium) return;  // the text of a scene takes the place of the messages
        if (!HintSequence_IsIdle()) return MessageFeed_Draw(AboveHintRow, FeedPlace::Menu);
        MessageFeed_Draw(HubName_IsShown(game) ? AboveHubName : HubRow, FeedPlace::Race);
    } else if (!(game.gameMode & GameMode::RaceOver)) {
        if (!showsWrongWay(game)) MessageFeed_Draw(RaceRow, FeedPlace::Race);
    } else if (!RaceEnd_ShowsReward(game)) {
        const bool isCrystal = game.gameMode & GameMode::Crystal;
        MessageFeed_Draw(isCrystal ? HubRow : ResultsRow, isCrystal ? FeedPlace::Menu : FeedPlace::LowMenu);
    }
}
}  // namespace

void MessageFeed_Draw(i32 y, FeedPlace place) {
    if (!ContentPlan_IsSeedLoaded() || !g_settings.itemFeed) return;
    const i32 most = linesThatFit(y, place);
    if (!most) return;
    letOneIn(most, place);
    age();
    const auto entries = ApFeed_Entries();
    i32 row = i32(std::ranges::count_if(entries, &FeedEntry::isShown)), number = 0;
    for (const FeedEntry& entry : entries)
        if (entry.isShown) drawLine(entry, y - LineHeight * --row, number++, place);
}

extern const ApFeature ApMessageFeed{.levelLoaded = [](GameState&) { ApFeed_DropMoments(); }, .draw = drawInGame};
