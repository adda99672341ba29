// Writes the level and texture file of an imported track to <assets>/tracks/<key>/original/, where the track manager looks for them. Imports only do this if
// the developer's variable VEK_DEV_IMPORT_ORIGINALS is set.
#pragma once
#include "core/digest.h"
#include <string>

// Writes NAME.lev and NAME.vrm. Never replaces a file with other contents. Throws the reason for a failure.
void XdeltaImport_WriteOriginals(const std::string& assets, const std::string& trackKey, const std::string& name, Bytes lev, Bytes vrm);
