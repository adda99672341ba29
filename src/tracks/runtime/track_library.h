// The player's track library: the one list, kept true by work in the background.
#pragma once
#include "tracks/refused_file.h"
#include "tracks/runtime/track_list.h"

TrackList& TrackLibrary_List();
// Every frame while tracks are shown; `reset` on entering, and to look anew. Installs what waits in the inbox, too. True while anything runs.
bool TrackLibrary_Pump(bool reset);
// The same for who needs the installed tracks, but not their list: true while something of the inbox is being installed.
bool TrackLibrary_InstallInbox(bool reset);
bool TrackLibrary_IsLoaded();                            // a scan has ended since the program began
u32 TrackLibrary_Generation();                           // counts the scans that have ended
const std::vector<RefusedFile>& TrackLibrary_Refused();  // of the inbox and the store, at the last visit
const std::string& TrackLibrary_Status();                // of the last work, for the player; mostly empty
