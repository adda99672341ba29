// The field for the address of a room.
#pragma once
#include "menu/page.h"

PageField ServerField(PageField field);
std::string ServerField_Example();
