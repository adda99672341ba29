// The trap that turns the first player's camera round.
#pragma once

bool ApTrap_ReversesCamera();
