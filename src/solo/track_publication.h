// Puts the descriptor of one installed track into the folder "solo", where the runtime finds it.
#pragma once
#include "solo/publication.h"
#include "solo/track_pins.h"

// A descriptor without laps waits in "needs-laps" until the player has chosen them. Another installed build of the same revision keeps its file, and this
// one lies beside it. False: it can't be published, and the message tells the player why.
bool SoloPublish_TrackDescriptor(StorePublicationEntryKind kind, const std::string& trackKey, const std::string& revision, const std::string& descriptor,
                                 const PublicationContext& context, std::string& message);
bool SoloPublish_IsInPlace(const StorePublicationEntry& entry);  // the track's file is there already, and no other of its name. On any thread

// The laps that were chosen for a track, for its successor. False: they could not be moved, and the old file stays.
struct LapsMove {
    std::string oldKey, oldRevision, uuid, newKey, newRevision;
};
bool SoloPublish_MoveLaps(const LapsMove& move, bool mustRetire, std::string& reason);  // mustRetire: also false when an old file can't be removed
