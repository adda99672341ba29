// One line for the menus: how the connection stands, and what to do when it does not.
#pragma once
#include <string>

std::string ApUi_ConnectionStatusText();
// Of a refusal because room and program don't fit: what this program is, which a short line cuts off. Empty for any other text.
std::string RoomBuild_MismatchSuffix(const std::string& status);
