// No game yet: a window that can be closed.
#include "game/engine/main_loop.h"
#include "renderer/frame_end.h"

#include <SDL3/SDL_events.h>

static bool quitAsked() {
    SDL_Event event;
    while (SDL_PollEvent(&event))
        if (event.type == SDL_EVENT_QUIT) return true;
    return false;
}

void Game_MainLoop() {
    while (!quitAsked()) Fps_TickHeld();
}
