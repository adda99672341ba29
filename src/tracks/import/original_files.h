// The two files of a track by themselves, in <assets>/tracks/<key>/original/, where the track manager looks for them.
#pragma once
#include "core/digest.h"
#include <string>

// NAME.lev and NAME.vrm. Never replaces a file that is another one; throws why it could not be done.
void XdeltaImport_WriteOriginals(const std::string& assets, const std::string& trackKey, const std::string& name, Bytes lev, Bytes vrm);
