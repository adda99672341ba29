// Rows of the options that are no settings.
#pragma once
#include "menu/page.h"

PageRow ReplayHintsRow();  // plays the hints again that the mask has given in this adventure
PageRow RoomLinksRow();    // chooses the program that opens links to rooms
