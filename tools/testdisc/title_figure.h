// The figure between the karts of the title: a racer on a box, whose picture has a place of its own in the video memory.
#pragma once
#include "payload.h"

Blob TitleFigure_Picture();
Blob TitleFigure_Model();
