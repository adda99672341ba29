// Only the close button works yet.
#include "core/input_events.h"

#include <SDL3/SDL_events.h>
#include <cstdlib>

void Input_PumpEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event))
        if (event.type == SDL_EVENT_QUIT) std::exit(0);
}
