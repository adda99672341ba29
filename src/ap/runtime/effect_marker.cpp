#include "ap/runtime/effect_marker.h"

#include "ap/runtime/room_files.h"
#include "ap/session/ap_session.h"
#include "core/log.h"
#include <algorithm>

namespace {
constexpr i32 FramesUntilWarning = 600;

struct Marker {
    bool isKnown = false, isFirst = false;
    i64 ofRoom = -1;  // items up to this index had their effect before this connection; -1: none
    i64 last = -1;    // index of the newest item that has had its effect; -1: none
    i64 kept = -1;    // the index that was last read from the room or sent to it
    i32 framesWaited = 0;
};
Marker s_marker;

// Numbers of an earlier program version, which stay in their files until the room has them.
struct OldLine {
    FxStore store;
    RoomFile file;
    std::optional<i64> number = {};
};
OldLine s_old[] = {{FxStore::ItemIndex, RoomFile::SeenEffects}, {FxStore::TurboFired, RoomFile::TurboGrant}};

void dropOldLines() {
    for (OldLine& line : s_old) {
        const FxStoreEntry entry = ApSession_GetFxStoreEntry(line.store);
        if (!line.number || entry.state != FxState::Known || entry.value < *line.number) continue;
        RoomFile_RemoveLine(line.file);
        line.number.reset();
    }
}

struct Told {
    const char* origin;
    i64 value;
    bool isNew = false;
};
Told tell(OldLine& line, i64 none) {
    const FxStoreEntry entry = ApSession_GetFxStoreEntry(line.store);
    const std::optional<i64> old = line.number = RoomFile_ReadNumber(line.file);
    if (entry.state == FxState::Known) return {"server", entry.value};
    // "max": another program that plays this slot may have stored a higher number.
    fx_store_set(line.store, old.value_or(none), "max");
    return {old ? "migrated" : "fresh", old.value_or(none), !old};
}

void warnOnce() {
    if (++s_marker.framesWaited == FramesUntilWarning)
        ApLog_WriteLine("[AP FX] server has not answered the effect marker request; traps, Quenna and Turbo Grants stay held until it does (nothing is lost: a "
                        "reconnect offers them again)\n");
}
}  // namespace

void EffectMarker_Forget() { s_marker = {}; }
bool EffectMarker_IsKnown() { return s_marker.isKnown; }
bool EffectMarker_IsFirst() { return s_marker.isFirst; }

void EffectMarker_Update() {
    if (s_marker.isKnown) return dropOldLines();
    const auto isUnknown = [](FxStore store) { return ApSession_GetFxStoreEntry(store).state == FxState::Unknown; };
    if (isUnknown(FxStore::ItemIndex) || isUnknown(FxStore::TurboFired)) return warnOnce();
    const Told effects = tell(s_old[0], -1), turbo = tell(s_old[1], 0);
    ApLog_Print("[AP FX] one-shot effect marker: %s (index %lld); Turbo Grants fired: %s (%lld)\n", effects.origin, static_cast<long long>(effects.value),
                turbo.origin, static_cast<long long>(turbo.value));
    s_marker = {.isKnown = true, .isFirst = effects.isNew, .ofRoom = effects.value, .last = effects.value, .kept = effects.value};
}

bool EffectMarker_Pass(const ReceivedItem& item) {
    s_marker.last = std::max(s_marker.last, item.index);
    return ApSession_NoteEffect(item) && item.index > s_marker.ofRoom;
}

void EffectMarker_Keep() {
    if (s_marker.last == s_marker.kept) return;
    s_marker.kept = s_marker.last;
    fx_store_set(FxStore::ItemIndex, s_marker.last, "max");
}
