// One line for the menus about the state of the connection.
#pragma once
#include <string>

std::string ApUi_ConnectionStatusText();
// Returns the end of `status`, from "THIS BUILD" on, which a short line would cut off. Empty unless `status` says that the room needs another version of this
// program.
std::string RoomBuild_MismatchSuffix(const std::string& status);
