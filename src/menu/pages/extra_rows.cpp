/*
 * Builds two option rows from the state of the game at the moment of the call: one clears the hint
 * bits in the adventure's progress, the other shows and changes which program opens room links. A
 * row keeps no link to that state, so its value, hint and greyness are as old as the call that
 * made it.
 */
#include "menu/pages/extra_rows.h"

#include "ap/link/link_scheme.h"
#include "core/ids/game_mode.h"
#include "core/ids/progress.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "menu/text/option_text.h"

using namespace ids;

static void forgetHints() {
    constexpr i32 Hints = 30;
    u32* const bits = Progress_Adventure().rewardBits;
    // Clears 30 neighbouring bits, the last of them Hint0 + 29.
    for (i32 bit = RewardBit::Hint0; bit < RewardBit::Hint0 + Hints; ++bit) WordBits_Clear(bits, bit);
}

PageRow ReplayHintsRow() {
    PageRow row = {.label = "Replay Zeno Zeno Hints", .hint = Options_HintFor("replay_hints"), .choose = forgetHints};
    // Both flags are needed: a paused race outside the adventure leaves the row grey.
    row.grey = !(Game().gameMode & GameMode::Paused) || !(Game().gameMode & GameMode::Adventure);
    if (row.grey) row.hint = "\nOnly while an adventure is played.";
    return row;
}

PageRow RoomLinksRow() {
    // Comes before the menu state is read, since value and footer depend on the owner.
    LinkScheme_RefreshOwner(u32(Globals().frameCounter));
    const LinkSchemeMenu& menu = g_linkSchemeMenu;
    const bool isOurs = menu.owner == SchemeOwner::ThisClient, isPaused = Game().gameMode & GameMode::Paused;
    return {.label = "Open Room Links",
            .value = LinkScheme_OwnerText(menu.owner),
            .hint = menu.message ? std::string("\n") + menu.message : Options_HintFor(isPaused ? "room_links_hub" : "room_links"),
            .choose = LinkScheme_MenuAction,
            .grey = isPaused,
            .footer = isOurs ? "*: STOP OPENING ROOM LINKS" : "*: OPEN LINKS WITH THIS CLIENT"};
}
