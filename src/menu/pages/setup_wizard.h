// The setup for new players.
#pragma once

bool SetupWizard_ShouldStart();
void SetupWizard_Open(void (*whenDone)());
