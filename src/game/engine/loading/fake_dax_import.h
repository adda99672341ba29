// Gives the hidden character Fake Dax the looks from a Japanese disc image in the assets folder. The change shows after the next start of the program.
#pragma once

enum class FakeDaxStatus : int { NoDisc, CanImport, InUse, Imported, Failed };

FakeDaxStatus FakeDaxImport_Status();
FakeDaxStatus FakeDaxImport_Run();
bool FakeDaxImport_HasJapaneseDisc();
