// The checkered flag that waves while a level loads.
#pragma once

void LoadingFlag_Draw();
