// Writes the descriptor of one installed track into the folder "solo", where the runtime reads it. Also gives a track the laps that the player has chosen for
// another track.
#pragma once
#include "solo/publication.h"
#include "solo/track_pins.h"

// A descriptor without laps is kept in "needs-laps" until the player has chosen them. If the file name belongs to another installed build of the same
// revision, this build gets a file with a longer name. False: the track can't be published, and the message shows the player why.
bool SoloPublish_TrackDescriptor(StorePublicationEntryKind kind, const std::string& trackKey, const std::string& revision, const std::string& descriptor,
                                 const PublicationContext& context, std::string& message);
// true: the folder "solo" already has the entry, so publishing would change nothing. Can run on any thread
bool SoloPublish_IsInPlace(const StorePublicationEntry& entry);

struct LapsMove {  // the new track gets the laps that the player chose for the old one; uuid: that of the old track's package
    std::string oldKey, oldRevision, uuid, newKey, newRevision;
};
// Moves the laps, and removes the old track's descriptors. False: the laps can't be moved or, with `mustRetire`, an old descriptor can't be removed; `reason`
// says why.
bool SoloPublish_MoveLaps(const LapsMove& move, bool mustRetire, std::string& reason);
