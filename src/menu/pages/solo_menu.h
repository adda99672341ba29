// Play Solo: seeds for the players of this computer, made, kept and played here.
#pragma once

void SoloMenu_Open(void (*whenLeft)());
