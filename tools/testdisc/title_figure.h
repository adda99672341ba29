// Makes the title's third figure: a racer who dances on a box with a sign.
#pragma once
#include "payload.h"

Blob TitleFigure_Picture();
Blob TitleFigure_Model();
