// Four steps for new players before they see the main menu for the first time: a welcome, the room, options and the end.
#pragma once

bool SetupWizard_ShouldStart();
void SetupWizard_Open(void (*whenDone)());
