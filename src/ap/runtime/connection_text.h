// One line for the menus about the state of the connection.
#pragma once
#include <string>

std::string ApUi_ConnectionStatusText();
// For a status about a room that needs another version of this program: returns the end of the text, from "THIS BUILD" on. Empty: `status` is about something
// else.
std::string RoomBuild_MismatchSuffix(const std::string& status);
