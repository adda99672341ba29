// Takes the hidden character from a Japanese disc in the assets folder. The game has the character from its next start on.
#pragma once

enum class FakeDaxStatus : int { NoDisc, CanImport, InUse, Imported, Failed };

FakeDaxStatus FakeDaxImport_Status();
FakeDaxStatus FakeDaxImport_Run();
bool FakeDaxImport_HasJapaneseDisc();
