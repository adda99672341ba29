// Traps that press or block buttons, or change the steering.
#include "ap/runtime/author_mode.h"
#include "ap/runtime/traps.h"
#include "core/ids/pad.h"
#include "game/asks/every_frame.h"
#include "game/asks/traps.h"
#include "game/engine/controller.h"
#include "game/engine/game_globals.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 Middle = 128, FullRight = 255;

struct Buttons {
    Trap::Type trap;
    u32 pressed, released;
};
// Cross and Square are set to opposite states, so that the player's own braking can't cancel the
// forced acceleration.
constexpr Buttons Held[] = {{Trap::ForcedUsf, PadBit::Cross | PadBit::CrossCopy, PadBit::Square | PadBit::SquareCopy},
                            {Trap::ForcedBoost, PadBit::Cross | PadBit::CrossCopy, PadBit::Square | PadBit::SquareCopy},
                            {Trap::NoDrifting, 0, PadBit::L1 | PadBit::R1}};

// Mirrors the value first and then cuts off one side, so a stuck side means the final direction,
// not what the player pressed. With centre 128, 200 is mirrored to 56; if only right is left, that
// is raised to 128, which is straight ahead.
i32 steeringOf(i32 steering, i32 centre) {
    // Mirroring 0 around 128 gives 256, hence the upper limit.
    if (ApTrap_Runs(Trap::ReverseSteering)) steering = std::clamp(2 * centre - steering, 0, FullRight);
    const i32 side = ApTrap_StuckSide();
    return side < 0 ? std::min(steering, centre) : side > 0 ? std::max(steering, centre) : steering;
}
}  // namespace

void ApInput_FrameHook(ControllerBlock& controllers) {
    ApAuthor_CapturePad(controllers);
    ControllerRecord& pad = controllers.pads[0];
    for (const Buttons& buttons : Held) {
        if (!ApTrap_Runs(buttons.trap)) continue;
        pad.held = (pad.held | buttons.pressed) & ~buttons.released;
        pad.pressed &= ~buttons.released;
    }
    // Only odd frames press Circle, which gives separate presses instead of one in every frame.
    if (ApTrap_Runs(Trap::ForcedUse) && (Game().frameCount & 1)) pad.pressed |= PadBit::Circle;
    pad.steering = i16(steeringOf(pad.steering, pad.calibration ? pad.calibration->centre : Middle));
}
