// The list of all tracks that the player has, kept up to date in the background.
#pragma once
#include "tracks/refused_file.h"
#include "tracks/runtime/track_list.h"

TrackList& TrackLibrary_List();
// Call this every frame while tracks are shown. reset: on entering, and to search again. Also installs tracks that wait in the inbox. True while any work
// runs.
bool TrackLibrary_Pump(bool reset);
// For callers that don't need the list. True while tracks from the inbox are being installed.
bool TrackLibrary_InstallInbox(bool reset);
bool TrackLibrary_IsLoaded();                            // a scan has ended since the program began
u32 TrackLibrary_Generation();                           // number of scans that have ended
const std::vector<RefusedFile>& TrackLibrary_Refused();  // files in the folders for tracks that the last search or scan refused
const std::string& TrackLibrary_Status();                // result of the last work, for the player; usually empty
