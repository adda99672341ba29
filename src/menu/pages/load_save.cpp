/*
 * Prepares the shared menu state for the screen of saved adventures, then opens that screen or
 * skips it. Both ways go through `prepare`, which unbinds the room, sets the mode and places the
 * cursor in `currentRow`, where the screen finds the profile. Binding to a server changes the
 * profile's room record first and then opens the screen on it.
 */
#include "menu/pages/load_save.h"

#include <cstdio>

#include "core/ids/game_mode.h"
#include "core/room_password.h"
#include "game/asks/menus.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "menu/menu_block.h"
#include "menu/pages/load_save_screen.h"
#include "menu/screens/main_menu.h"
#include "states/asks.h"
#include "states/ghost_catalogue.h"

using namespace ids;

namespace {
void prepare(i32 profile) {
    constexpr u32 Cheats = GameMode2::CheatInfiniteBombs | GameMode2::CheatSuperEngine | GameMode2::CheatInfiniteTurbos | GameMode2::CheatInfiniteMasks |
                           GameMode2::CheatMaxQuenna | GameMode2::ArcadeCup;
    static_assert(Cheats == 0x410E10);
    SlotsRoom& room = SlotsSave_Room();
    room.boundProfile = -1;
    room.status = SlotsRoomStatus::None;
    Game().gameMode2 &= ~Cheats;
    Game().gameMode &= ~GameMode::Hub;
    Game().playerCount2 = 1;
    MainMenu_SetMode(GameMode::Adventure);
    LoadSave_SetMode(LoadSaveKind::ChooseAdventure);
    // Must come after `LoadSave_SetMode`, which puts the cursor on the played profile. A negative
    // number leaves it there.
    if (profile >= 0) LoadSave_State().currentRow = profile;
}

template <std::size_t N> bool copyText(char (&out)[N], const std::string& text) {
    // A text of exactly N characters is refused too, since the terminating zero needs a place.
    if (text.size() >= N) return false;
    std::snprintf(out, N, "%s", text.c_str());
    return true;
}
}  // namespace

LoadSaveState& LoadSave_State() { return Menu_Block().screens.loadSaveState; }
i32 Adventure_PlaceOfNew() { return LoadSave_State().currentRow; }
i32 LoadSave_Result() { return LoadSave_State().result; }

void LoadSave_SetMode(i32 mode) {
    constexpr i32 ThisTrack = 1;
    // A mode of 0x21 splits into the kind 0x20, `SaveAdventure`, and the low part 1.
    LoadSave_State().kind = mode & 0xF0;
    LoadSave_State().currentRow = SlotsSave_PlayedProfile();
    Globals().memcardMenuMode = i16(mode & 0xF);
    if (LoadSave_State().kind == LoadSaveKind::ChooseGhost)
        GhostCatalogue_SelectTrack(Globals().memcardMenuMode == ThisTrack ? Game().levelId : Game().chosenLevel);
}

void LoadSave_Open(i32 profile) {
    prepare(profile);
    LoadSaveScreen_Open();
}

void LoadSave_Play(i32 profile) {
    prepare(profile);
    LoadSaveScreen_Play();
}

bool SaveRoom_BindServer(u32 profile, const std::string& host, u32 port, const std::string& slotName) {
    SaveRoomRecord old{}, room{};
    if (!SaveRoom_GetSlotRecord(profile, &old)) return false;
    // The changes are made to a copy, so a text that is too long returns before anything is
    // stored.
    room = old;
    room.kind = SaveRoomKind::Hosted;
    if (!copyText(room.server, host + ':' + std::to_string(port)) || !copyText(room.slot, slotName)) return false;
    // The old password survives only if the profile was hosted before and `RoomPassword_StaysAt`
    // accepts the new address.
    if (old.kind != SaveRoomKind::Hosted || !RoomPassword_StaysAt(room.server, old.server)) room.password[0] = 0;
    if (!SaveRoom_UpdateSlotRecord(profile, room)) return false;
    LoadSave_Open(i32(profile));
    return true;
}
