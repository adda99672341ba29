// Writes the level and texture file of an imported track into the folder tracks/KEY/original of the assets.
#pragma once
#include "core/digest.h"
#include <string>

// Writes NAME.lev and NAME.vrm. Never replaces a file with other contents. Throws the reason for a failure.
void XdeltaImport_WriteOriginals(const std::string& assets, const std::string& trackKey, const std::string& name, Bytes lev, Bytes vrm);
