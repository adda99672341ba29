// Writes the descriptor of one installed track into the folder "solo", where the runtime reads it. Also gives a track the laps that the player has chosen for
// another track.
#pragma once
#include "solo/publication.h"
#include "solo/track_pins.h"

// A descriptor without laps is kept in "needs-laps" until the player has chosen them. If the file name belongs to another installed build of the same
// revision, this build gets a file with a longer name. False: the track can't be published, and the message shows the player why.
bool SoloPublish_TrackDescriptor(StorePublicationEntryKind kind, const std::string& trackKey, const std::string& revision, const std::string& descriptor,
                                 const PublicationContext& context, std::string& message);
bool SoloPublish_IsInPlace(const StorePublicationEntry& entry);  // true: no file has to be written or removed. Can run on any thread

struct LapsMove {  // gives the laps that the player chose for the old track to the new one; uuid: of the old track's package
    std::string oldKey, oldRevision, uuid, newKey, newRevision;
};
// False: the laps can't be moved, or with `mustRetire` an old file can't be removed.
bool SoloPublish_MoveLaps(const LapsMove& move, bool mustRetire, std::string& reason);
