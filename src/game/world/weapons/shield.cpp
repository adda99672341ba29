/*
 * Puts a bubble of three parts around a kart and ends it when its time is up, when it is hit or
 * when it is thrown. Shield_Use creates the parts on one thread, and Shield_Update moves,
 * stretches and fades them. Orders come in as flags in the ShieldObject, which the next update
 * carries out, so a shield outlives the moment it is hit. The driver's shieldInstance names the
 * current shield and is cleared earlier than the thread ends, since Shield_Pop still has to play.
 */
#include "game/world/weapons/shield.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "core/table.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/rumble.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/transform.h"
#include "game/engine/whole_frame.h"
#include "game/world/camera/view_flash.h"
#include "game/world/kart/kart_body.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_input.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/moving_explosive.h"
#include "game/world/weapons/weapon_birth.h"

using namespace ids;

namespace {
constexpr i16 Life = 11520, FadeTime = 1920;  // in ticks; the shield fades in the last FadeTime
constexpr i32 Size = 1792, MostFade = 3072, LeastFade = 1024;
constexpr Matrix Upright = {{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0, {}};

struct Stretch {
    i16 x, y;
};
// The last entries of Growing and Wobbling are both 1792, the same as Size, so one passes into the
// other without a jump.
constexpr auto Growing = Table_Of<Stretch>({{977, 1835}, {1792, 2936}, {2205, 2095}, {2335, 1254}, {1884, 1612}, {1433, 1971}, {1612, 1881}, {1792, 1792}});
constexpr auto Wobbling = Table_Of<Stretch>({{1845, 1756}, {1899, 1720}, {1971, 1684}, {1899, 1720}, {1845, 1756}, {1792, 1792}});
constexpr auto Popping = Table_Of<Stretch>(
    {{2150, 1612}, {2419, 1433}, {2508, 1344}, {2329, 1523}, {1792, 1792}, {1254, 2150}, {896, 2419}, {716, 2508}, {537, 2150}, {358, 1254}, {179, 537}});

void stretch(Instance& instance, const Stretch& scale) {
    instance.scale[0] = instance.scale[2] = scale.x;
    instance.scale[1] = scale.y;
}

template <class Do> void forEachPart(Thread* thread, Do&& act) {
    // Needs all three parts; Shield_Use stops the thread if one couldn't be created.
    const ShieldObject& shield = *Thread_Object<ShieldObject>(thread);
    for (Instance* const part : {thread->instance.get(), shield.colour.get(), shield.highlight.get()}) act(*part);
}

void followKart(Thread* thread, const Driver& d) {
    forEachPart(thread, [&](Instance& part) {
        Instance_ShowLikeKart(part, d);
        // Only the kart's position is taken over, so the bubble stays upright on slopes. This also
        // resets the turn of the colour part, so glint has to run afterwards.
        part.matrix = Upright;
        part.matrix.t = d.kartInstance->matrix.t;
    });
}

void glint(ShieldObject& shield) {
    constexpr i32 Step = 256, Away = 1024, Return = 3072, Pause = 30;
    Instance& colour = *shield.colour;
    if (shield.glintPause) {
        --shield.glintPause;
    } else {
        shield.glintAngle = i16(shield.glintAngle + perFrame(Step));
        // The colour part turns from 3072 through 4096 to 5120, which is 1024 again, then hides
        // for a second and starts over at 3072. The test is for equality, so the step per frame
        // has to divide the way evenly: 2048 / 256 = 8 steps.
        if ((shield.glintAngle & 4095) == Away) {
            shield.glintPause = i16(frames(Pause));
            shield.glintAngle = Return;
        }
    }
    colour.flags = shield.glintPause ? colour.flags | InstanceFlag::Hidden : colour.flags & ~InstanceFlag::Hidden;
    Matrix_FromAngles(colour.matrix, {0, shield.glintAngle, 0});
}

void breathe(Thread* thread, ShieldObject& shield) {
    const bool grows = shield.step < i16(std::size(Growing));
    const i32 frame = Game().frameCount / frames(1);
    // Growing runs by the shield's own step, once; Wobbling runs by the game's frame count and
    // repeats every 6 entries. After growing, step stays at 8, which wantsThrow takes as the sign
    // of a finished bubble.
    const Stretch& scale = grows ? Growing[shield.step] : Wobbling[u32(frame) % std::size(Wobbling)];
    forEachPart(thread, [&](Instance& part) { stretch(part, scale); });
    if (grows && isWholeFrame()) ++shield.step;
}

void end(Thread* thread) {
    Sound_PlayAtInstance(Sound::ShieldOff, *thread->instance);
    thread->flags |= ThreadFlag::Dead;
}

void fade(Thread* thread, ShieldObject& shield) {
    shield.timeLeft = i16(std::max(shield.timeLeft - perFrame(32), 0));
    if (shield.timeLeft >= FadeTime) return;
    // Starts from the LeastFade that Shield_Use has set, so nothing jumps: with 960 ticks left it
    // is 30 * 3072 / 60 + 1024 = 2560, and with 0 left it is 4096.
    const i32 fade = (FadeTime / 32 - shield.timeLeft / 32) * MostFade / (FadeTime / 32) + LeastFade;
    forEachPart(thread, [&](Instance& part) { part.fade = i16(fade); });
}

void throwIt(Thread* thread, const ShieldObject& shield, Driver& d) {
    ++d.shotsFired;
    d.shieldInstance = nullptr;
    Pad_SetRumbleA(d, 8, 0);
    Pad_SetRumbleB(d, 8, 127);
    if (!(d.kartFlags & KartFlag::ComputerDriven)) VoiceLine_RequestForDriver(ids::VoiceLine::ThrowsShield, &d, VoiceLineEveryone);
    // Has to come before end, as the shot starts from the bubble's matrix.
    MovingExplosive_ThrowShield(d, *thread->instance, shield.flags & ShieldFlag::Lasting);
    end(thread);
}

bool wantsThrow(const Driver& d, const ShieldObject& shield) {
    // These conditions hold for the button only; the Fire flag throws the shield without them.
    return Kart_IsHuman(d) && shield.step >= i16(std::size(Growing)) && d.weaponKind == Weapon::None && (Kart_Pad(d).pressed & PadBit::Circle);
}

void pop(Thread* thread, ShieldObject& shield, Driver& d) {
    if (shield.flags & ShieldFlag::Burst) View_Flash(d);
    // step stands at 8 after growing. Without the reset, Shield_Pop would begin near the end of
    // its 11 entries.
    shield.step = 0;
    // When Shield_Use replaces a shield, the driver already points to the new one while the old
    // one pops.
    if (d.shieldInstance.get() == thread->instance.get()) d.shieldInstance = nullptr;
    Thread_SwitchUpdate(thread, callback<Shield_Pop>);
}

// The ids of these models are guessed. Where a disc has none, or one of another size, the bubble's own model takes its place, so that the shield still protects.
Instance* birthPart(i32 model, const char* name, Thread* thread) {
    ModelRecord *const found = Game().modelTable[model], *const bubble = thread->instance->model;
    const auto sizeOf = [](const ModelRecord* one) { return one && one->lods ? one->lods->scale[0] : i16(0); };
    // Between half and double the bubble's size: for 1000, that is 500 to 2000. A missing lods
    // pointer counts as size 0.
    const bool fits = found && 2 * sizeOf(found) >= sizeOf(bubble) && sizeOf(found) <= 2 * sizeOf(bubble);
    return Birth3D(fits ? found : bubble, name, thread);
}
}  // namespace

void Shield_Use(Driver& d) {
    const bool juiced = Kart_IsJuiced(d);
    Thread* const kart = d.kartInstance->thread;
    Instance* const bubble =
        Effect_Birth({Model::ShieldDark, "shielddark", ThreadFlag::MediumStack, Bucket::Other, callback<Shield_Update>, sizeof(ShieldObject), kart});
    if (!bubble) return ApLog_Print("[AP POOL] Shield bubble birth NULL (crash averted)\n");
    Thread* const thread = bubble->thread;
    ShieldObject& shield = *Thread_Object<ShieldObject>(thread);
    shield.driver = &d;
    shield.colour = birthPart(juiced ? Model::ShieldJuiced : Model::ShieldPlain, "shield", thread);
    if (!shield.colour) ApLog_Print("[AP POOL] Shield colour birth NULL (crash averted)\n");
    if (shield.colour) {
        shield.highlight = birthPart(Model::ShieldHighlight, "highlight", thread);
        if (!shield.highlight) ApLog_Print("[AP POOL] Shield highlight birth NULL (crash averted)\n");
    }
    // The highlight is tried only after the colour part exists, so this one test covers both. The
    // return comes before the old shield is broken, so the driver keeps that one.
    if (!shield.highlight) {
        bubble->flags |= InstanceFlag::Hidden;
        // Shield_Update would use the missing parts, so it must not run again before the thread is
        // gone.
        thread->update = nullptr;
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    forEachPart(thread, [](Instance& part) {
        Instance_SetScale(part, Size);
        part.fade = LeastFade;
    });
    Sound_PlayAtInstance(Sound::ShieldOn, *d.kartInstance);
    // The 0 of a juiced shield doesn't end it, because Shield_Update skips the time for Lasting.
    shield.timeLeft = juiced ? i16(0) : Life;
    shield.flags = juiced ? ShieldFlag::Lasting : i16(0);
    // Must come before the new bubble is stored, or Shield_Break would mark the new shield as hit.
    if (d.shieldInstance) Shield_Break(d);
    d.shieldInstance = bubble;
}

void Shield_Break(Driver& d) {
    // Only leaves a mark; the bubble pops in its next update. Without a shield, nothing happens.
    if (Thread* const thread = d.shieldInstance ? d.shieldInstance->thread.get() : nullptr) Thread_Object<ShieldObject>(thread)->flags |= ShieldFlag::Hit;
    d.shieldInstance = nullptr;
}

void Shield_Update(Thread* thread) {
    ShieldObject& shield = *Thread_Object<ShieldObject>(thread);
    Driver& d = *shield.driver;
    followKart(thread, d);
    glint(shield);
    breathe(thread, shield);
    if (!(shield.flags & ShieldFlag::Lasting)) {
        // Time running out ends the shield with a sound but without the popping animation.
        if (!shield.timeLeft) {
            if (d.shieldInstance.get() == thread->instance.get()) d.shieldInstance = nullptr;
            return end(thread);
        }
        fade(thread, shield);
    }
    // Comes before the throw, so a shield that is hit in the same frame as the button press pops
    // and isn't thrown.
    if ((shield.flags & (ShieldFlag::Hit | ShieldFlag::Burst)) || d.kartState == KartState::MaskGrabbed) return pop(thread, shield, d);
    if ((shield.flags & ShieldFlag::Fire) || wantsThrow(d, shield)) throwIt(thread, shield, d);
}

void Shield_Pop(Thread* thread) {
    ShieldObject& shield = *Thread_Object<ShieldObject>(thread);
    followKart(thread, *shield.driver);
    if (shield.step >= i16(std::size(Popping))) return end(thread);
    // The colour part isn't stretched here and keeps the scale it had.
    for (Instance* const part : {thread->instance.get(), shield.highlight.get()}) stretch(*part, Popping[shield.step]);
    if (isWholeFrame()) ++shield.step;
}
