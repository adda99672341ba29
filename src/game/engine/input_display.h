// The pad whose buttons are shown over the picture: the renderer asks for it.
#pragma once

extern bool g_inputDisplayOn;  // nothing in the program turns it on yet
