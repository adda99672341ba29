// The field in which the address of a room is typed. An empty one begins with the host of most rooms, so that only the port is missing; a whole address may
// be pasted behind what stands there.
#pragma once
#include "menu/page.h"

PageField ServerField(PageField field);
std::string ServerField_Example();
