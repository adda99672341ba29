// The system keeps in memory what was read from the disc image. So the game's archive is read once behind the menus, and no race waits for a drive.
#pragma once

void Disc_ReadAhead();
