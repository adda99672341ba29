// Four steps that a new player goes through before he sees the main menu for the first time: room, options, and he is ready.
#pragma once

bool SetupWizard_ShouldStart();
void SetupWizard_Open(void (*whenDone)());
