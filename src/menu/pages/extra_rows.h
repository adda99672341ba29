// Two rows of the options, for the mask's hints and for links to rooms.
#pragma once
#include "menu/page.h"

PageRow ReplayHintsRow();
PageRow RoomLinksRow();
