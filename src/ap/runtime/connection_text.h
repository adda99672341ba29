// One line for the menus: how the connection stands, and what to do when it does not.
#pragma once
#include <string>

std::string ApUi_ConnectionStatusText();
