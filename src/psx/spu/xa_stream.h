// Streamed music and voices.
#pragma once

void Xa_Stop();
