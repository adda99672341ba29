// One line for the menus about the state of the connection.
#pragma once
#include <string>

std::string ApUi_ConnectionStatusText();
// The end of a refusal for the program's version, "THIS BUILD ...", which a short line would cut off. Empty for any other text.
std::string RoomBuild_MismatchSuffix(const std::string& status);
