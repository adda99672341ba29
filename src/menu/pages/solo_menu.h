// Play Solo: seeds that are served and played on this computer.
#pragma once

void SoloMenu_Open(void (*whenLeft)());
