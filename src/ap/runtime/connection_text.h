// One line for the menus about the state of the connection.
#pragma once
#include <string>

std::string ApUi_ConnectionStatusText();
// For a refusal because room and program don't fit: this program's version, which a short line would cut off. Empty for any other text.
std::string RoomBuild_MismatchSuffix(const std::string& status);
