// Two rows of the options: one makes the mask give its hints again, the other lets this program open links to rooms.
#pragma once
#include "menu/page.h"

PageRow ReplayHintsRow();  // grey unless an adventure is paused
PageRow RoomLinksRow();    // grey during a pause
