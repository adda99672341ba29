// The installed track packages as the menus list them. Reading them takes long, so that happens on a thread of its own.
#pragma once
#include "tracks/store/package_presentation.h"

#include <vector>

namespace InstalledTracks {
void read();                                         // begins anew
const std::vector<InstalledRevisionRecord>* list();  // null while it is being read
bool isBuiltin(const InstalledRevisionRecord& track);
bool isOff(const InstalledRevisionRecord& track);
bool setOff(const InstalledRevisionRecord& track, bool off);
i32 remove(const InstalledRevisionRecord& track);  // every version of it: how many are gone, 0 after a failure. The list is read anew
}  // namespace InstalledTracks
