// Two rows of the options: one makes the mask give its hints again, the other lets this program open links to rooms.
#pragma once
#include "menu/page.h"

PageRow ReplayHintsRow();  // makes the mask give the hints of this adventure again
PageRow RoomLinksRow();    // chooses whether this program opens links to rooms
