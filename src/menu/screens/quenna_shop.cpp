/*
 * Runs a shop page as a per-frame menu callback: a frame fits the cursor to the current slots,
 * settles a purchase that is under way, handles the buttons and then draws. The slots are asked
 * for anew by level at each use, so no copy can go stale. What lasts between frames is the cursor,
 * the location of the awaited purchase and a status text that expires. Buying merely sends a
 * request; the result is read from the session in a later frame.
 */
#include "menu/screens/quenna_shop.h"

#include "ap/contract/seed.h"
#include "ap/runtime/quenna_shop.h"
#include "ap/session/ap_session.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "game/world/dev/dev_screen.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/menu_sound.h"
#include "menu/text/ui_text.h"

#include <algorithm>
#include <cstdio>
#include <string>

using namespace ids;

namespace {
constexpr i32 VisibleRows = 9, Middle = 256;

struct {
    i32 row, first;    // row: the marked slot; first: top visible slot
    i64 pending = -1;  // location whose purchase was begun on this screen and has no result yet; -1: none
    std::string status;
    // Counts down once a frame; while it isn't 0, `status` takes the place of the button prompt.
    i32 statusFrames;
} s_shop;

std::span<const PlanShopSlot> slots() { return QuennaShop_Slots(Game().levelId); }

void say(std::string text) {
    s_shop.status = std::move(text);
    // The unit is 1/30 s, so the text stays for 5 seconds whatever the frame rate.
    s_shop.statusFrames = frames(150);
}

void refuse(std::string text) {
    Menu_Play(Sound::MenuRefuse);
    say(std::move(text));
}

// The status timer comes before the early return, so a text expires even when no purchase is under
// way.
void watchPurchase() {
    if (s_shop.statusFrames) --s_shop.statusFrames;
    if (s_shop.pending < 0 || ApSession_IsShopBuyPending() || !ApSession_IsQuennaShopKnown()) return;  // waits for the answer, if need be over a new connection
    // The outcome is judged by whether the slot now counts as bought, not by a reply of its own.
    // That is why the shop's state must be known again before this point.
    if (ApSession_IsShopSlotBought(s_shop.pending)) {
        Menu_Play(Sound::Notice);
        say("BOUGHT!");
    } else {
        refuse("SOMEONE SPENT THAT FRUIT FIRST, TRY AGAIN");
    }
    s_shop.pending = -1;
}

// Relies on keepCursorInside having run earlier in the frame: once the list is known not to be
// empty, `row` is a valid index.
void buy() {
    if (slots().empty()) return refuse("SHOP UNAVAILABLE");
    if (!ApSession_IsSlotConnected()) return refuse("SHOP NEEDS A CONNECTION");
    const PlanShopSlot& slot = slots()[std::size_t(s_shop.row)];
    switch (ApSession_BuyShopSlot(slot.location, slot.price, slot.unlockBanked)) {
    case ShopBuy::Sent:
        // The location is kept rather than the row, so the player can move the cursor while
        // waiting and the right slot still shows "...".
        s_shop.pending = slot.location;
        Menu_Play(Sound::MenuChoose);
        return say("BUYING...");
    case ShopBuy::NotPossible: return refuse("LOADING YOUR WALLET");
    case ShopBuy::Busy: return refuse("PLEASE WAIT");
    case ShopBuy::NotOnSale: return refuse("ON SALE AT " + std::to_string(slot.unlockBanked) + " COLLECTED");
    case ShopBuy::TooDear: return refuse("NOT ENOUGH QUENNA");
    case ShopBuy::AlreadyBought: return refuse("SOLD");
    }
}

void move(i32 by) {
    const i32 count = i32(slots().size());
    // With no slots the remainder below would divide by zero.
    if (!count) return;
    // Adding `count` keeps the dividend from going negative: with 12 slots, up from row 0 gives (0
    // - 1 + 12) % 12 = 11.
    s_shop.row = (s_shop.row + by + count) % count;
    // Scrolls no further than needed to show the marked row. With `first` 0 and a jump to row 11
    // the lower bound is 11 - 9 + 1 = 3, so rows 3 to 11 show; back at row 0 the upper bound pulls
    // `first` to 0.
    s_shop.first = std::clamp(s_shop.first, std::max(s_shop.row - VisibleRows + 1, 0), s_shop.row);
    Menu_Play(Sound::MenuMove);
}

// Shortens the line in steps until it fits in 35 characters: first one space less between the
// parts, then rounded numbers. Two amounts of 123456789 need 37 characters even with the single
// space; with 3 digits each becomes 1.23e+08 and the line has exactly 35.
std::string walletLine() {
    constexpr std::size_t Longest = 35;
    if (!ApSession_IsSlotConnected()) return "SHOP NEEDS A CONNECTION";
    if (!ApSession_IsQuennaShopKnown()) return "LOADING YOUR WALLET";
    const i64 balance = ApSession_GetQuennaSpendable(), collected = ApSession_GetQuennaBanked();
    std::string line = "BALANCE " + std::to_string(balance) + "  COLLECTED " + std::to_string(collected);
    if (line.size() > Longest) line = "BALANCE " + std::to_string(balance) + " COLLECTED " + std::to_string(collected);
    for (const int digits : {3, 2}) {
        if (line.size() <= Longest) break;
        char text[64];
        std::snprintf(text, sizeof text, "BALANCE %.*g COLLECTED %.*g", digits, double(balance), digits, double(collected));
        line = text;
    }
    return line;
}

struct Price {
    std::string text;
    u32 colour;
};
Price priceOf(const PlanShopSlot& slot, bool isCurrent) {
    // Comes before the state of the slot, so the row shows that it is waiting whatever that state
    // is.
    if (slot.location == s_shop.pending) return {"...", TextColour::White};
    switch (QuennaShop_EntryState(slot)) {
    case ShopEntry::Sold: return {"SOLD", TextColour::Grey};
    case ShopEntry::NotOnSale: return {"AT " + std::to_string(slot.unlockBanked), TextColour::Grey};
    case ShopEntry::TooDear: return {std::to_string(slot.price), TextColour::Red};
    case ShopEntry::Affordable: break;
    }
    return {std::to_string(slot.price), u32(isCurrent ? TextColour::White : TextColour::Orange)};
}

// `number` counts from 1, as shown to the player, while `s_shop.row` counts from 0.
void drawRow(const PlanShopSlot& slot, i32 number, i32 y) {
    constexpr i32 NumberEnd = 60, TextStart = 68, PriceEnd = 464, OneLetter = 9;
    const bool isCurrent = number - 1 == s_shop.row;
    const Price price = priceOf(slot, isCurrent);
    // The name gets what the price leaves over, less a gap of one letter: a price 40 wide leaves
    // 464 - 68 - 40 - 9 = 347.
    const i32 width = PriceEnd - TextStart - Font_ShownWidth(price.text, Font::Small) - OneLetter;
    const ShopGoods goods = QuennaShop_Goods(slot);
    Font_DrawString(std::to_string(number).c_str(), NumberEnd, y, Font::Small,
                    (isCurrent ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignRight));
    Font_DrawString(price.text.c_str(), PriceEnd, y, Font::Small, price.colour | TextColour::AlignRight);
    UiText_DrawClipped(goods.text, {.x = TextStart,
                                    .y = y,
                                    .width = width,
                                    .font = Font::Small,
                                    .flags = goods.colour,
                                    .mode = isCurrent ? TextMode::Cycle : TextMode::Cut,
                                    .slot = isCurrent ? ScrollSlot::ShopRow : ScrollSlot::None});
    if (isCurrent) Menu_DrawHighlight({36, i16(y - 2), 440, 12}, 0, Game().textOtEntry);
}

void drawGoods() {
    constexpr i32 Top = 72, RowHeight = 13;
    const auto all = slots();
    const i32 end = std::min(s_shop.first + VisibleRows, i32(all.size()));
    // Places rows relative to the top visible one: with `first` 3, slot 5 is drawn at 72 + 13 * 2
    // = 98.
    for (i32 i = s_shop.first; i < end; ++i) drawRow(all[std::size_t(i)], i + 1, Top + RowHeight * (i - s_shop.first));
    if (i32(all.size()) > VisibleRows)
        Menu_DrawScrollBar(480, Top - 2, RowHeight * VisibleRows, i32(all.size()), VisibleRows, s_shop.first, Game().textOtEntry);
}

void draw() {
    const auto centred = [](const char* text, i32 y, i32 font, u32 colour) { Font_DrawString(text, Middle, y, font, colour | TextColour::AlignCentre); };
    const std::string prompt = s_shop.statusFrames ? s_shop.status : UiText_MapPadGlyphs("*: BUY   ^: BACK");
    centred("QUENNA SHOP", 22, Font::Big, TextColour::Orange);
    centred(Text_LookupString(levelTitle(Game().levelId)), 40, Font::Small, TextColour::White);
    if (slots().empty()) {
        centred("SHOP UNAVAILABLE", 96, Font::Big, TextColour::Red);
        centred("UPDATE THE CLIENT OR THE SEED", 112, Font::Small, TextColour::Orange);
    } else {
        centred(walletLine().c_str(), 54, Font::Small, TextColour::Orange);
        drawGoods();
    }
    centred(prompt.c_str(), 192, Font::Small, TextColour::White);
    // The box comes last because primitives added later to an ordering table entry are drawn
    // earlier. Added first, this opaque box would cover the text.
    Menu_DrawBox({24, 16, 464, 192}, BoxStyle::NoShadow | BoxStyle::Opaque, Game().textOtEntry);
}

void keepCursorInside() {  // the seed can change while the shop is open
    // The inner max keeps the upper bound at 0 for an empty list; std::clamp must not get an upper
    // bound below the lower one.
    s_shop.row = std::clamp(s_shop.row, 0, std::max(i32(slots().size()) - 1, 0));
    // Lowering `first` is enough: the row can only have moved up here, so it can't have dropped
    // below the window.
    s_shop.first = std::min(s_shop.first, s_shop.row);
}

// The menu is closed before the callback runs, so the callback may open another one.
void leave(GameMenu* menu) {
    GameMenu_Close(menu);
    Menu_Block().screens.whenLeft();
}

void frame(GameMenu* menu) {
    // Must be read before the input is cleared on the next line.
    const u32 tapped = Globals().playerTapped[0];
    GameMenu_ClearInput();
    if (!ContentPlan_IsSeedLoaded()) return leave(menu);  // the seed was unloaded while the shop was open
    // Has to precede the buttons and the drawing, since both use `row` and `first` as indices.
    keepCursorInside();
    watchPurchase();
    QuennaShop_SendHints(Game().levelId);
    if (tapped & PadBit::MenuBack) {
        Menu_Play(Sound::MenuBack);
        return leave(menu);
    }
    if (tapped & PadBit::Up) move(-1);
    if (tapped & PadBit::Down) move(1);
    // Comes after the moves, so a direction and confirm pressed in the same frame buy the slot
    // moved to.
    if (tapped & (PadBit::MenuConfirm | PadBit::Start)) buy();
    draw();
}
}  // namespace

void QuennaShop_Open(ScreenLeft whenLeft) {
    // Also forgets a purchase begun on an earlier visit; its result isn't announced on this one.
    s_shop = {.row = 0, .first = 0, .pending = -1, .status = {}, .statusFrames = 0};
    Menu_Block().screens.whenLeft = whenLeft;
    DevScreen_NamePage("shop");
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = MenuFlag::CallbackOnly | MenuFlag::OverScene, .onEvent = callback<frame>}, {}));
}
