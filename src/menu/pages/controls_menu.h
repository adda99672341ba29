// Whose controls are changed: those of a player, or the keys of the multiworld's shortcuts.
#pragma once

void ControlsMenu_Open();
