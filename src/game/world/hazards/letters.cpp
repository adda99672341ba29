/*
 * Spins the letters on the track, shows whether each counts at present, and hands them to the
 * player's kart that touches them. Birth installs turn as the update and ApLetter_OnTouched as the
 * touch function. Both ask ApLetter_IsCollectable, so look and effect agree. A scale of 0 is the
 * shared sign that a letter has been taken.
 */
#include "game/world/hazards/letters.h"

#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/asks/checks.h"
#include "game/engine/coll_query.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/engine/transform.h"
#include "game/world/hazards/level_crates.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/weapons/weapon_birth.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i16 FullSize = 0x1800;

struct LetterObject {
    SVec3 angles;
    i16 spare;
};

// The models of V, E and K must have consecutive ids, since this difference is also the bit number
// in crystals.
i32 numberOf(const Thread& letter) { return letter.modelIndex - Model::LetterV; }
void setScale(Instance& instance, i16 scale) { std::fill(std::begin(instance.scale), std::end(instance.scale), scale); }

void showWhetherItCounts(Instance& instance, bool counts) {
    constexpr u32 Colour = 0x0FFC8000, Grey = 0x01818180;
    constexpr i16 Faint = 4096;  // only the grey is left, since a shiny model has no colours of its own
    instance.colour = counts ? Colour : Grey;
    instance.fade = counts ? i16(0) : Faint;
    // A letter that counts gets back the blend bits of its definition, so a grey one recovers its
    // look when it becomes collectable.
    const u32 look = counts && instance.definition ? instance.definition->flags & InstanceFlag::BlendMask : SeeThrough;
    instance.flags = (instance.flags & ~InstanceFlag::BlendMask) | look;
}

void turn(Thread* thread) {
    constexpr i32 Spin = 64;
    SVec3& angles = Thread_Object<LetterObject>(thread)->angles;
    angles.y = i16((angles.y + perFrame(Spin)) & 0xFFF);
    Matrix_FromAngles(thread->instance->matrix, angles);
    // Asked again in each update, so a change shows at once; a taken letter is skipped.
    if (thread->instance->scale[0]) showWhetherItCounts(*thread->instance, ApLetter_IsCollectable(numberOf(*thread)));
}

}  // namespace

void Letter_Birth(Instance* instance) {
    Thread* const thread = LevelObject_Birth(instance, "vek", sizeof(LetterObject), callback<turn>);
    if (!thread) return;
    thread->touch = callback<ApLetter_OnTouched>;
    setScale(*instance, FullSize);
}

void ApLetter_OnTouched(Thread* letter, Thread* toucher, CollQuery* query) {
    // The scale test keeps a taken letter, whose thread lives on, from being collected twice.
    if (!toucher || !query || query->testModel != Model::PlayerKart || !letter->instance->scale[0]) return;
    if (!ApLetter_IsCollectable(numberOf(*letter))) {
        ApLetter_OnRefused(numberOf(*letter));
        return;
    }
    Driver& racer = *Thread_Object<Driver>(toucher);
    // Numbers 0, 1 and 2 set the bits 1, 2 and 4.
    racer.crystals |= 1 << numberOf(*letter);
    Pickup_NotePlace(racer, *letter->instance);
    setScale(*letter->instance, 0);
    Sound_PlayEffectDefault(Sound::Letter, SoundPlain);
    ApLetter_OnCollected(numberOf(*letter));
}
