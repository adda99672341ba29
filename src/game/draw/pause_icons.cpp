/*
 * Releases the instances that belong to the pause pages' thread, then marks that thread dead and
 * forgets it, so a second call finds nothing to do.
 */
#include "game/draw/pause_icons.h"

#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"

void Pause_ReleaseIcons() {
    Thread* const pages = Game().race.pauseThread;
    if (!pages) return;
    for (ListNode *node = Pool_Of(PoolId::Instance).takenList.first, *next; node; node = next) {
        // The next node is read first, because a release may take this node out of the list.
        next = node->next;
        Instance* const instance = reinterpret_cast<Instance*>(node);
        if (instance->thread == pages) Instance_Release(instance);
    }
    pages->flags |= ids::ThreadFlag::Dead;
    Game().race.pauseThread = nullptr;
}

void Pause_ReleaseIconsInHub() {
    if ((Game().gameMode & ids::GameMode::Hub) && Game().overlayIndex == ids::Overlay::Hub) Pause_ReleaseIcons();
}
