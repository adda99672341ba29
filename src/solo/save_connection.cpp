/*
 * Connects the session to the room that belongs to a save slot, and tells whether that room still
 * fits the adventure. `SaveConnection_Choose` keeps a new adventure's room in memory;
 * `ApSession_ConnectFromSave` joins that room or else the stored one. `SaveConnection_FindChange`
 * then compares seed and save with the record, and `SaveConnection_Confirm` accepts their current
 * state. In the shared `SlotsRoom`, `boundProfile` is the slot with a chosen room and
 * `selectedProfile` the slot last connected; -1 means none.
 */
#include "solo/save_connection.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "solo/solo.h"

#include <cstdio>
#include <string_view>

static bool s_playsWithoutRoom;

static void disconnect() {
    // a solo room that is still starting would otherwise be joined later, even during another adventure
    if (Solo_GetState() != SoloSessionState::Connected) Solo_StopSession();
    if (ApSession_GetConnectionStatus() == ApStatus::None) return;
    ApSession_Teardown();
}

static bool isChosen(u32 slot) { return i32(slot) == SlotsSave_Room().boundProfile; }

bool SaveConnection_GetRoom(u32 slot, SaveRoomRecord& out) {
    if (!isChosen(slot)) return SaveRoom_GetSlotRecord(slot, &out);
    // The file still holds the room of the old adventure in this slot, so the chosen room comes
    // from memory.
    out = SlotsSave_Room().record;
    return true;
}

// `out` is empty if the slot has no saved adventure.
static void readFingerprint(u32 slot, char (&out)[17]) {
    out[0] = 0;
    const SaveRecord* const slots = g_savedGames;
    if (!slots || slots->profile[slot].character < 0) return;
    // Covers the raw bytes of the whole profile, so even a change of a single byte gives another
    // fingerprint.
    SaveRoom_HashFingerprint({reinterpret_cast<const u8*>(&slots->profile[slot]), sizeof(AdventureProfile)}, out);
}

void SaveConnection_Choose(u32 slot, const SaveRoomRecord& room) {
    SlotsRoom& played = SlotsSave_Room();
    played.boundProfile = i32(slot);
    played.record = room;
    readFingerprint(slot, played.fingerprint);
}

void SaveConnection_Forget() { SlotsSave_Room().boundProfile = -1; }

static SaveConnection connect(u32 slot) {
    SaveRoomRecord room;
    if (!SaveConnection_GetRoom(slot, room)) return SaveConnection::Unreadable;
    switch (room.kind) {
    case SaveRoomKind::None: return SaveConnection::NoRoom;
    case SaveRoomKind::Solo:
        if (!Solo_IsJobActive()) disconnect();  // otherwise the old room could be taken for the one that is starting
        return SoloServe_Start(room.room_id, room.slot) ? SaveConnection::Started : SaveConnection::Incomplete;
    case SaveRoomKind::Hosted: break;
    }
    // An empty password is let through, as a room needn't have one.
    if (!room.server[0] || !room.slot[0]) return SaveConnection::Incomplete;
    ApSession_Reconnect(room.server, room.slot, room.password);
    return SaveConnection::Started;
}

SaveConnection ApSession_ConnectFromSave(u32 slot) {
    SlotsRoom& played = SlotsSave_Room();
    played.selectedProfile = i32(slot);
    // A room chosen for another slot is given up here, while one chosen for this slot survives and
    // is joined.
    if (!isChosen(slot)) played.boundProfile = -1;
    s_playsWithoutRoom = false;
    const SaveConnection result = connect(slot);
    if (result != SaveConnection::Started) disconnect();  // checks of this adventure must not reach another adventure's room
    return result;
}

void SaveConnection_Leave() {
    SlotsRoom& played = SlotsSave_Room();
    // Without a selected slot, `SaveConnection_IsRoomMissing` returns false.
    played.selectedProfile = played.boundProfile = -1;
    disconnect();
}

bool SaveConnection_IsRoomMissing() {
    using namespace ids::GameMode;
    const SlotsRoom& played = SlotsSave_Room();
    const u32 mode = Game().gameMode;
    SaveRoomRecord room{};
    if (!(mode & Adventure) || (mode & (AdventureRaceNone | MenuScene))) return false;
    if (ContentPlan_IsBound() || s_playsWithoutRoom || played.selectedProfile < 0) return false;
    return SaveConnection_GetRoom(u32(played.selectedProfile), room) && room.kind != SaveRoomKind::None;
}

void SaveConnection_PlayWithoutRoom() { s_playsWithoutRoom = true; }

// If racers are items, the stored racer and all items must have arrived.
static bool isRacerKnown() {
    // Without a loaded seed, or with a seed whose racers aren't items, there is no racer to wait
    // for.
    return !ContentPlan_IsSeedLoaded() || !ContentPlan_Get().racers.present || (ApSession_IsStoredCharacterKnown() && ApItems_AreComplete());
}

bool SaveConnection_IsReady() { return ApSession_IsDoorStateSynced() && ApSession_IsProgressKnown() && !ApSession_GetRoomSeedName().empty() && isRacerKnown(); }

bool SaveConnection_HasFailed() {
    const SoloSessionState solo = Solo_GetState();
    if (solo == SoloSessionState::Failed) return true;
    switch (ApSession_GetConnectionStatus()) {
    case ApStatus::Connecting:
    case ApStatus::Connected: return false;
    // A solo room that is still starting or connecting has no session yet, which isn't a failure.
    // In other cases a missing connection is one.
    case ApStatus::None: return solo != SoloSessionState::Starting && solo != SoloSessionState::Connecting;
    default: return true;
    }
}

RoomChange SaveConnection_FindChange(u32 slot) {
    SaveRoomRecord room;
    char now[17];
    SaveConnection_GetRoom(slot, room);
    readFingerprint(slot, now);
    // A record without a seed name fits any seed. If both seed and save differ, the seed is
    // reported.
    if (room.seed_name[0] && ApSession_GetRoomSeedName() != room.seed_name) return RoomChange::Seed;
    // A chosen room belongs to an adventure that isn't saved yet, so the old one in the slot isn't
    // compared. An empty fingerprint, stored or current, gives nothing to compare either.
    const bool isPlayedOn = !isChosen(slot) && room.fingerprint[0] && now[0];
    return isPlayedOn && std::string_view(now) != room.fingerprint ? RoomChange::Save : RoomChange::None;
}

static bool isOnHost(std::string_view address, std::string_view host) {
    address.remove_prefix(address.find("://") == address.npos ? 0 : address.find("://") + 3);
    return !host.empty() && address.starts_with(host) && (address.size() == host.size() || address[host.size()] == ':');
}

// Hosts sometimes give a room a new port. New adventures are then offered the new address, too.
static void followMovedRoom(const SaveRoomRecord& room) {
    Settings& known = g_settings;
    // The settings follow if they name the same player at another address on the same host. A
    // different player or host is taken for another room, and the settings stay.
    const bool isMoved = room.kind == SaveRoomKind::Hosted && std::string_view(known.slot) == room.slot && std::string_view(known.serverUri) != room.server;
    if (!isMoved || !isOnHost(known.serverUri, ApSession_GetDisplayAddress())) return;
    std::snprintf(known.serverUri, sizeof known.serverUri, "%s", room.server);
    std::snprintf(known.password, sizeof known.password, "%s", room.password);
    ConfigIni_Save();
}

bool SaveConnection_Confirm(u32 slot) {
    SaveRoomRecord room;
    if (!SaveConnection_GetRoom(slot, room)) return false;
    const std::string& seed = ApSession_GetRoomSeedName();  // empty if the connection broke while the player was being asked
    // With an empty seed, the record keeps its earlier seed name.
    if (!seed.empty()) std::snprintf(room.seed_name, sizeof room.seed_name, "%s", seed.c_str());
    followMovedRoom(room);
    if (isChosen(slot)) {  // the room is stored when the new adventure is saved
        SlotsSave_Room().record = room;
        return true;
    }
    // Must be renewed before storing, otherwise `SaveConnection_FindChange` would report the same
    // changed save again.
    readFingerprint(slot, room.fingerprint);
    return SaveRoom_UpdateSlotRecord(slot, room);
}
