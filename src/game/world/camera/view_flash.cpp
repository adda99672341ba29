/*
 * Starts a fade on a human player's view record, from 8191 towards 4096 by 136 a step, which takes
 * about 30 steps.
 */
#include "game/world/camera/view_flash.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_turbo.h"

void View_Flash(const Driver& driver) {
    if (!Kart_IsHuman(driver) || driver.driverId >= Game().playerCount) return;
    CameraView& view = Game().viewRecords[driver.driverId];
    view.fade = 8191;
    view.fadeTarget = 4096;
    view.fadeStep = -136;
}
