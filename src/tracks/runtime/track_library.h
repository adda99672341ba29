// The list of custom tracks for all menus.
#pragma once
#include "tracks/refused_file.h"
#include "tracks/runtime/track_list.h"

TrackList& TrackLibrary_List();
// Call every frame while tracks are shown. reset: searches anew. True while an installation or a scan runs.
bool TrackLibrary_Pump(bool reset);
// Call with `reset` first, then in every frame until the result is false.
bool TrackLibrary_InstallInbox(bool reset);
bool TrackLibrary_IsLoaded();                            // false: the installed tracks haven't been scanned yet
u32 TrackLibrary_Generation();                           // grows with each finished scan of the installed tracks, after which the list may have changed
const std::vector<RefusedFile>& TrackLibrary_Refused();  // files refused by the last search of the track folders, or by an installation
const std::string& TrackLibrary_Status();                // a line for the player, for example about the last installation or a refused file; usually empty
