// Replaces the hidden character by that of a Japanese disc image in the assets folder, from the next start of the program on.
#pragma once

enum class FakeDaxStatus : int { NoDisc, CanImport, InUse, Imported, Failed };

FakeDaxStatus FakeDaxImport_Status();
FakeDaxStatus FakeDaxImport_Run();
bool FakeDaxImport_HasJapaneseDisc();
