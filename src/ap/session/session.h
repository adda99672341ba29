// Inner state of the multiworld session. Other folders use ap_session.h.
#pragma once
#include "ap/session/death_inbox.h"
#include "ap/session/effect_store.h"
#include "ap/session/flag_records.h"
#include "ap/session/item_queue.h"
#include "ap/session/location_checks.h"
#include "ap/session/message_log.h"
#include "ap/session/quenna_ledger.h"
#include "ap/session/room_admission.h"
#include "ap/session/room_memory.h"
#include "ap/session/session_line.h"
#include "ap/session/slot_settings.h"

struct ApSession {
    SessionLine line;
    RoomAdmission admission;
    LocationChecks checks;
    ItemQueue items;
    MessageLog messages;
    DeathInbox deaths;
    FlagRecords flags;
    QuennaLedger quenna;
    EffectStore effects;
    PadHintLatch padHints;
    SlotSettings settings;
    RoomStorage storage;
    RoomMemory memory;
};
extern ApSession g_session;

void Session_ForgetRecords();  // progress from the room's storage counts as unknown until it arrives again

void ApSession_LogNetworkException(const char* label, const char* message);

// Returns what `send` returns, or false if `send` throws, for example because the connection has broken. The label is for the log.
template <class F> bool Session_Send(const char* label, F send) {
    try {
        return send();
    } catch (const std::exception& error) { ApSession_LogNetworkException(label, error.what()); }
    return false;
}
