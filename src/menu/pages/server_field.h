// The field in which the address of a room is typed. An empty field begins with the host of most rooms, so that only the port is missing. A whole address may
// be pasted behind that.
#pragma once
#include "menu/page.h"

PageField ServerField(PageField field);
std::string ServerField_Example();
