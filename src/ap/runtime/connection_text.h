// One line for the menus about the state of the connection.
#pragma once
#include <string>

std::string ApUi_ConnectionStatusText();
// If `status` says that the room needs another version of this program: the part from "THIS BUILD" on, which a short line would cut off. Otherwise empty.
std::string RoomBuild_MismatchSuffix(const std::string& status);
