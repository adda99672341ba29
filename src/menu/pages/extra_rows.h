// Rows of the options that are no settings.
#pragma once
#include "menu/page.h"

PageRow ReplayHintsRow();  // the mask tells again what this adventure has heard
PageRow RoomLinksRow();    // which program opens them; this one can
