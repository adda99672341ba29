// Computer karts stand on the grid, and a kart that nobody drives any more stops.
#include "game/world/robot.h"

#include "core/ids/kart.h"
#include "game/world/kart_states.h"

void Robot_DriveUpdate(Thread*) {}
void Robot_StartOnLane(Driver&) {}
void Robot_ConvertDriver(Driver& driver) {
    driver.kartFlags |= ids::KartFlag::ComputerDriven;
    Driver_EnterHeldState(nullptr, &driver);
}
