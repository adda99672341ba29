// The one list of custom tracks for all menus. Jobs in the background install and scan packages for it.
#pragma once
#include "tracks/refused_file.h"
#include "tracks/runtime/track_list.h"

TrackList& TrackLibrary_List();
// Call this every frame while tracks are shown. Installs the packages in the inbox and scans the installed ones. reset: searches anew, as when a page is
// opened. True while an installation or a scan runs.
bool TrackLibrary_Pump(bool reset);
// Installs the packages in the inbox, for callers that don't need the list. Call it with `reset` first, which looks for packages, then in every frame until it
// returns false.
bool TrackLibrary_InstallInbox(bool reset);
bool TrackLibrary_IsLoaded();   // false: the installed tracks haven't been scanned since the program's start, so the list may lack them
u32 TrackLibrary_Generation();  // grows with each finished scan of the installed tracks, after which the list may have changed
const std::vector<RefusedFile>& TrackLibrary_Refused();  // files refused by the last search of the track folders, or by an installation
const std::string& TrackLibrary_Status();                // what the player should know about the last installation or scan; usually empty
