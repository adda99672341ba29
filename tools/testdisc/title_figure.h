// Makes the files of people on foot: the title's third figure, who dances on a box with a sign, and all who stand on the podium.
#pragma once
#include "payload.h"

Blob TitleFigure_Picture();
Blob TitleFigure_Model();
Blob Figure_File(int modelId);  // also for the podium; empty: no figure has this model id
