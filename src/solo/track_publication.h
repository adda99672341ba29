// Writes the descriptor of an installed track into the folder "solo".
#pragma once
#include "solo/publication.h"
#include "solo/track_pins.h"

// A descriptor without laps usually goes to "needs-laps". False: `message` shows the player why.
bool SoloPublish_TrackDescriptor(StorePublicationEntryKind kind, const std::string& trackKey, const std::string& revision, const std::string& descriptor,
                                 const PublicationContext& context, std::string& message);
// True: publishing would change nothing. Can run on any thread.
bool SoloPublish_IsInPlace(const StorePublicationEntry& entry);

struct LapsMove {  // the new track gets the laps that the player chose for the old one; uuid: that of the old track's package
    std::string oldKey, oldRevision, uuid, newKey, newRevision;
};
// Moves the laps, and removes the old track's descriptors. False: the laps can't be moved or, with `mustRetire`, an old descriptor can't be removed; `reason`
// says why.
bool SoloPublish_MoveLaps(const LapsMove& move, bool mustRetire, std::string& reason);
