// A kart keeps its state.
#include "game/world/kart_states.h"

void Kart_EnterBumpedState(Thread*, Driver*) {}
