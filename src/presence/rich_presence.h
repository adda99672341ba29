// Tells the player's friends what he plays.
#pragma once

void RichPresence_Stop(int timeoutMs);
