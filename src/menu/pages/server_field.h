// The field in which the address of a room is typed. An empty one begins with the host of most rooms, so that only the port is missing.
#pragma once
#include "menu/page.h"

PageField ServerField(PageField field);
std::string ServerField_Example();
