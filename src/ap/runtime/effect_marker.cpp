#include "ap/runtime/effect_marker.h"

#include "ap/runtime/room_files.h"
#include "ap/session/ap_session.h"
#include "core/log.h"
#include <algorithm>

namespace {
constexpr i32 FramesUntilWarning = 600;

struct Marker {
    bool isKnown = false, isFirst = false;
    i64 last = -1;  // index of the last item that has had its effect
    i64 kept = -1;  // as the room has it
    i32 framesWaited = 0;
};
Marker s_marker;

struct Told {
    const char* origin;
    i64 value;
    bool isNew = false;
};
// An earlier version of this program kept the numbers in files beside it.
Told tell(FxStore store, RoomFile file, i64 none) {
    const FxStoreEntry entry = ApSession_GetFxStoreEntry(store);
    if (entry.state == FxState::Unknown) return {"pending", none};
    if (entry.state == FxState::Known) return {"server", entry.value};
    const std::optional<i64> old = RoomFile_ReadNumber(file);
    fx_store_set(store, old.value_or(none), entry.state == FxState::Absent ? "max" : "replace");  // another client may join at the same moment
    if (old) RoomFile_RemoveLine(file);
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
    if (s_marker.isKnown) return;
    const auto isUnknown = [](FxStore store) { return ApSession_GetFxStoreEntry(store).state == FxState::Unknown; };
    if (isUnknown(FxStore::ItemIndex) || isUnknown(FxStore::TurboFired)) return warnOnce();
    const Told effects = tell(FxStore::ItemIndex, RoomFile::SeenEffects, -1), turbo = tell(FxStore::TurboFired, RoomFile::TurboGrant, 0);
    ApLog_Print("[AP FX] one-shot effect marker: %s (index %lld); Turbo Grants fired: %s (%lld)\n", effects.origin, static_cast<long long>(effects.value),
                turbo.origin, static_cast<long long>(turbo.value));
    s_marker = {.isKnown = true, .isFirst = effects.isNew, .last = effects.value, .kept = effects.value};
}

bool EffectMarker_Pass(i64 index) {
    if (index <= s_marker.last) return false;
    s_marker.last = index;
    return true;
}

void EffectMarker_Keep() {
    if (s_marker.last == s_marker.kept) return;
    s_marker.kept = s_marker.last;
    fx_store_set(FxStore::ItemIndex, s_marker.last, "max");
}
