#include "solo/save_connection.h"

#include "ap/session/ap_session.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"

#include <cstdio>
#include <string_view>

static void disconnect() {
    if (ApSession_GetConnectionStatus() == ApStatus::None) return;
    Session_ResetRacerState();
    ApSession_Teardown();
}

static SaveConnection connect(u32 slot) {
    SaveRoomRecord room;
    if (!SaveRoom_GetSlotRecord(slot, &room)) return SaveConnection::Unreadable;
    if (room.kind == SaveRoomKind::None) return SaveConnection::NoRoom;
    if (room.kind != SaveRoomKind::Hosted || !room.server[0] || !room.slot[0]) return SaveConnection::Incomplete;
    ApSession_Reconnect(room.server, room.slot, room.password);
    return SaveConnection::Started;
}

SaveConnection ApSession_ConnectFromSave(u32 slot) {
    SlotsRoom& played = SlotsSave_Room();
    played.selectedProfile = i32(slot);
    played.boundProfile = -1;
    played.changed = played.unbound = false;
    const SaveConnection result = connect(slot);
    if (result != SaveConnection::Started) disconnect();  // nothing of this adventure may reach another one's room
    return result;
}

void SaveConnection_Leave() {
    SlotsRoom& played = SlotsSave_Room();
    played.selectedProfile = played.boundProfile = -1;
    disconnect();
}

bool SaveConnection_IsReady() { return ApSession_IsDoorStateSynced() && !ApSession_GetRoomSeedName().empty(); }

// The saved adventure's, empty where there is none yet.
static void readFingerprint(u32 slot, char (&out)[17]) {
    out[0] = 0;
    const SaveRecord* const slots = Globals().slotsSaveBuffer;
    if (!slots || slots->profile[slot].character < 0) return;
    SaveRoom_HashFingerprint({reinterpret_cast<const u8*>(&slots->profile[slot]), sizeof(AdventureProfile)}, out);
}

RoomChange SaveConnection_FindChange(u32 slot) {
    SaveRoomRecord room;
    char now[17];
    SaveRoom_GetSlotRecord(slot, &room);
    readFingerprint(slot, now);
    if (room.seed_name[0] && ApSession_GetRoomSeedName() != room.seed_name) return RoomChange::Seed;
    return room.fingerprint[0] && now[0] && std::string_view(now) != room.fingerprint ? RoomChange::Save : RoomChange::None;
}

bool SaveConnection_Confirm(u32 slot) {
    SaveRoomRecord room;
    if (!SaveRoom_GetSlotRecord(slot, &room)) return false;
    std::snprintf(room.seed_name, sizeof room.seed_name, "%s", ApSession_GetRoomSeedName().c_str());
    readFingerprint(slot, room.fingerprint);
    return SaveRoom_UpdateSlotRecord(slot, room);
}
