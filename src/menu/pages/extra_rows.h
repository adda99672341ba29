// Rows of the options that are no settings.
#pragma once
#include "menu/page.h"

PageRow ReplayHintsRow();  // makes the mask give the hints of this adventure again
PageRow RoomLinksRow();    // chooses whether this program opens links to rooms
