/*
 * Creates, moves and ends particles. Particle_Birth takes one from a pool, fills it from a
 * description that ends with an entry without flags, and puts it at the front of one of two lists.
 * Particle_UpdateAll walks both lists once a frame, moves each particle's axes by their speeds and
 * oscillators, and returns spent ones with their oscillators to the pools. Bit masks tell which
 * axes and oscillators a particle uses; the chain of oscillators has to match its mask in order
 * and number.
 */
#include "game/engine/particle.h"
#include "core/ids/game_mode.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/icon_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"

#include <algorithm>
#include <iterator>

namespace {
using namespace ParticleAxes;
// A line keeps the height of its tail on the axis that is SizeB for other particles, so it can't
// use that axis as a size.
constexpr int TailY = SizeB;

constexpr i32 One = 4096;
// Colour axes are 256 times the channel value, so a particle has faded once its channels add up to
// less than 8.
constexpr i32 FadedColour = 0x7FF;
constexpr u32 LineCode = 0x50000000, TranslucentCode = 0x02000000;

// Scales 16 random bits to the spread: 1000 with 0x8000 gives 500. A positive spread is never
// reached itself, and a negative one gives results of 0 or less.
i32 randomPart(i32 spread) { return i32(i64(spread) * (GameRng_Step(Game().rngState) & 0xFFFF) >> 16); }

u32 lineColour(Particle& particle) { return Particle_ColourWord(particle.axisMask, particle.flags, &particle) | LineCode; }

// A particle that is being made from its description.
struct Birth {
    Particle& particle;
    // Collected by axis at first, since the entries may come in another order than the chain
    // needs.
    Oscillator* oscillators[ParticleAxes::Count];
    bool setUp, secondList;
};

void applySetup(Birth& birth, const ParticleEmitterEntry& entry) {
    // A setup entry uses the number fields for other things: the base value is the callback, the
    // velocity the flags, the acceleration the lifetime, and any value spread selects the second
    // list.
    birth.setUp = true;
    birth.secondList = entry.valueSpread != 0;
    birth.particle.update = Fn<void(Particle*)>::fromRaw(u32(entry.baseValue));
    birth.particle.flags = u16(entry.baseVelocity);
    birth.particle.lifetime = entry.baseAcceleration;
}

void varyOscillator(Oscillator* oscillator, const OscillatorSettings& spread) {
    if (!oscillator) return;
    const auto vary = [](auto& setting, i32 by) {
        // A spread of 0 draws no random number, so it leaves the game's random sequence where it
        // is.
        if (by) setting = static_cast<std::remove_reference_t<decltype(setting)>>(setting + randomPart(by));
    };
    OscillatorSettings& settings = oscillator->settings;
    vary(settings.frequency, spread.frequency);
    vary(settings.phase, spread.phase);
    vary(settings.amplitude, spread.amplitude);
    vary(settings.offset, spread.offset);
    vary(settings.minimum, spread.minimum);
    vary(settings.maximum, spread.maximum);
}

void setOscillator(Birth& birth, const ParticleEmitterEntry& entry) {
    Oscillator*& oscillator = birth.oscillators[entry.axis];
    // A second entry for the same axis overwrites the settings of the first one. If the pool is
    // empty, the particle simply lives without this oscillator.
    if (!oscillator) oscillator = static_cast<Oscillator*>(Pool_Take(Pool_Of(PoolId::Oscillator)));
    if (!oscillator) return;
    OscillatorSettings& settings = oscillator->settings;
    settings = entry.oscillator;
    // wave() adds the running count to the phase, so taking it off here starts the wave at its
    // given phase at birth.
    if (settings.flags & OscillatorFlag::FromBirth) settings.phase = i16(settings.phase - Game().vsyncCountRunning);
    // This waveform draws each number from its last output, so the phase serves as its seed.
    if ((settings.flags & OscillatorFlag::Waveform) == Waveform::OwnNoise) settings.lastOutput = settings.phase;
    // moveAxes skips axes outside this mask, even those that have an oscillator.
    birth.particle.axisMask |= u16(1 << entry.axis);
}

void setAxis(Birth& birth, const ParticleEmitterEntry& entry) {
    const auto start = [&entry](u16 baseFlag, i32 base, u16 spreadFlag, i32 spread) {
        return (entry.flags & baseFlag ? base : 0) + (entry.flags & spreadFlag ? randomPart(spread) : 0);
    };
    ParticleAxis& axis = birth.particle.axis[entry.axis];
    axis.value = start(EmitterFlag::BaseValue, entry.baseValue, EmitterFlag::SpreadValue, entry.valueSpread);
    axis.velocity = i16(start(EmitterFlag::BaseVelocity, entry.baseVelocity, EmitterFlag::SpreadVelocity, entry.velocitySpread));
    axis.acceleration = i16(start(EmitterFlag::BaseAcceleration, entry.baseAcceleration, EmitterFlag::SpreadAcceleration, entry.accelerationSpread));
    birth.particle.axisMask |= u16(1 << entry.axis);
}

void applyEntry(Birth& birth, const ParticleEmitterEntry& entry) {
    const bool ofOscillator = entry.flags & (EmitterFlag::SetOscillator | EmitterFlag::VaryOscillator);
    // Checked before the range of the axis, because Setup isn't a real axis here. With an
    // oscillator flag, the entry is treated like any other.
    if (entry.axis == ParticleAxes::Setup && !ofOscillator) return applySetup(birth, entry);
    if (entry.axis >= ParticleAxes::Count) return;
    // Comes first, so an entry with both flags only varies. It must follow the entry that set the
    // oscillator, or it does nothing.
    if (entry.flags & EmitterFlag::VaryOscillator) return varyOscillator(birth.oscillators[entry.axis], entry.oscillator);
    if (entry.flags & EmitterFlag::SetOscillator) return setOscillator(birth, entry);
    setAxis(birth, entry);
}

void chainOscillators(Birth& birth) {
    Ptr<Oscillator>* link = &birth.particle.oscillators;
    // Links in rising order of axes, as moveAxes expects. Oscillators on axes 1 and 4 give the
    // mask 0x12 and a chain of two.
    for (int axis = 0; axis < ParticleAxes::Count; ++axis) {
        Oscillator* oscillator = birth.oscillators[axis];
        if (!oscillator) continue;
        birth.particle.oscillatorMask |= u16(1 << axis);
        *link = oscillator;
        link = &oscillator->next;
    }
    *link = nullptr;
}

void startLine(Particle& particle) {
    const u32 black = LineCode | (particle.flags & ParticleFlag::Translucent ? TranslucentCode : 0);
    LineColours& colours = Particle_LineColours(particle);
    if (particle.flags & ParticleFlag::BlackTail)
        colours.tail = black;
    else
        colours.tail = colours.head = lineColour(particle);
}

// Runs before moveAxes, so the tail gets the position and colour that the head had in the last
// frame.
void moveTail(Particle& particle) {
    particle.axis[TailX].value = particle.axis[X].value;
    particle.axis[TailY].value = particle.axis[Y].value;
    particle.axis[TailZ].value = particle.axis[Z].value;
    if (!(particle.flags & ParticleFlag::BlackTail)) Particle_LineColours(particle).tail = Particle_LineColours(particle).head;
}

// Returns about -4096 to 4096. The periodic waves repeat whenever t has grown by 0x20000, so a
// frequency of 4096 takes 32 vertical blanks for one period.
i32 wave(const OscillatorSettings& settings) {
    const i32 t = (Game().vsyncCountRunning + settings.phase) * settings.frequency;
    switch (settings.flags & OscillatorFlag::Waveform) {
    case Waveform::Sine: return Math_Sin(t >> 5);
    case Waveform::Rectified: return 2 * std::abs(Math_Sin(t >> 6)) - One;
    case Waveform::Saw: return (t >> 4 & 0x1FFF) - One;
    case Waveform::Triangle: {
        const i32 way = t >> 3 & 0x3FFF;
        return std::min(way, 0x4000 - way) - One;
    }
    case Waveform::Square: return t & 0x10000 ? One : -One;
    case Waveform::Noise: return (MenuRng_Next() >> 3) - One;
    case Waveform::OwnNoise: return (MenuRng_StepValue(u16(settings.lastOutput)) >> 3) - One;
    }
    return 0;
}

void oscillate(ParticleAxis& axis, OscillatorSettings& settings) {
    // Normally only the change since the last output is added, so the wave rides on the axis' own
    // movement: outputs of 100 and then 130 add 30 the second time. With Accumulate the full 130
    // is added.
    const i32 before = settings.flags & OscillatorFlag::Accumulate ? 0 : settings.lastOutput;
    const i64 output = (i64(wave(settings)) + settings.offset) * settings.amplitude >> 12;
    // The lower limit is applied last and wins if the two contradict each other.
    settings.lastOutput = i16(std::max<i64>(std::min<i64>(output, settings.maximum), settings.minimum));
    const i32 change = settings.lastOutput - before;
    if (settings.flags & OscillatorFlag::DriveVelocity)
        axis.velocity = i16(axis.velocity + change);
    else
        axis.value += change;
}

void moveAxes(Particle& particle) {
    Oscillator* oscillator = particle.oscillators;
    for (int i = 0; i < ParticleAxes::Count; ++i) {
        if (!(particle.axisMask >> i & 1)) continue;
        ParticleAxis& axis = particle.axis[i];
        // The old velocity moves the value before it changes: velocity 10 and acceleration 2 lead
        // from 0 to 10, then to 22.
        axis.value += axis.velocity;
        axis.velocity = i16(axis.velocity + axis.acceleration);
        if (!(particle.oscillatorMask >> i & 1)) continue;
        oscillate(axis, oscillator->settings);
        // Goes on only for axes in oscillatorMask, which keeps the chain in step with the loop.
        oscillator = oscillator->next;
    }
}

bool isSpent(const Particle& particle) {
    const auto has = [&particle](int axis) { return particle.axisMask >> axis & 1; };
    if (particle.flags & ParticleFlag::DieWhenSmall)
        for (int axis : {SizeA, SizeB})
            if (has(axis) && particle.axis[axis].value <= 0) return true;
    if (!(particle.flags & ParticleFlag::DieWhenFaded)) return false;
    i32 light = 0;
    for (int axis : {Red, Green, Blue})
        if (has(axis)) light |= std::max(particle.axis[axis].value, 0);
    // Without a colour axis the sum is 0, so DieWhenFaded ends such a particle at its first
    // update.
    return light <= FadedColour;
}

void keepFrameInside(Particle& particle) {
    if (!(particle.axisMask >> Frame & 1) || !particle.owner) return;
    ParticleAxis& frame = particle.axis[Frame];
    // The axis holds 256 times the picture's index: 5 pictures end at 1280, and 1279 still shows
    // picture 4.
    const i32 end = particle.owner->count << 8;
    const bool below = frame.value < 0;
    if (!below && frame.value < end) return;
    if (particle.flags & ParticleFlag::FrameWraps) {
        frame.value += below ? end : -end;
    } else if (particle.flags & ParticleFlag::FrameBounces) {
        // Ends where a turn before the last step would have led: 1270 + 20 = 1290 goes back by 40
        // to 1250.
        frame.value -= 2 * frame.velocity;
        frame.velocity = i16(-frame.velocity);
        frame.acceleration = i16(-frame.acceleration);
    } else {
        frame.value = below ? 0 : end - 1;
    }
}

// Adapts a new particle to 60 frames a second, since its speeds are given for 30.
void slowDown(Particle& particle) {
    constexpr i16 Endless = 0x4000;
    // Makes sure that the speeds are halved only once.
    particle.flags |= ParticleFlag::Slowed;
    for (int i = 0; i < ParticleAxes::Count; ++i) {
        if (!(particle.axisMask >> i & 1)) continue;
        particle.axis[i].velocity /= 2;
        // Acts twice as often, on a velocity that is already halved: velocity 40 and acceleration
        // 8 become 20 and 2, and after two frames the velocity is 24, half of 48.
        particle.axis[i].acceleration /= 4;
    }
    // From 0x4000 on, the doubled lifetime wouldn't fit in an i16.
    if (particle.lifetime < Endless) particle.lifetime = i16(2 * particle.lifetime);
}

bool livesOn(Particle& particle) {
    // Happens at the first update, not at birth, so that changes which the creator made to the new
    // particle are adapted too.
    if (fps60Mode && !(particle.flags & ParticleFlag::Slowed)) slowDown(particle);
    // Tested before it is lowered: a lifetime of 2 allows two updates, and the third ends the
    // particle.
    if (particle.lifetime-- == 0 || particle.flags & ParticleFlag::DieNow) return false;
    if (particle.flags & ParticleFlag::Line) moveTail(particle);
    moveAxes(particle);
    // Runs after the movement and before the checks, so a size, colour or frame that the callback
    // sets is still checked in this frame.
    if (particle.update) particle.update(&particle);
    if (isSpent(particle)) return false;
    keepFrameInside(particle);
    return true;
}

void release(Particle& particle) {
    Oscillator_ReleaseChain(particle.oscillators);
    List_PushFront(Pool_Of(PoolId::Particle).freeList, &particle);  // not by `Pool_Release`, since a living particle isn't on the pool's takenList
    --Game().particleCount;
}

void updateList(Ptr<Particle>& first) {
    Ptr<Particle>* link = &first;
    while (Particle* particle = *link) {
        const bool alive = livesOn(*particle);
        while (*link != particle) link = &(*link)->next;  // the callback may have put new particles before this one
        if (alive) {
            link = &particle->next;
        } else {
            *link = particle->next;
            // Unlinked first, so that the list no longer leads to a particle which the pool may
            // give out again.
            release(*particle);
        }
    }
}

// At 60 frames a second, births are refused in two of every four frames, which keeps the number of
// particles near that at 30. A count in ParticlesOfThisFrame turns this off.
bool isSkippedFrame() { return fps60Mode && !ParticlesOfThisFrame::count && Game().frameCount & 2; }
}  // namespace

Particle* Particle_Birth(IconGroup* owner, const ParticleEmitterEntry* description) {
    // Callers must expect null, here as well as when the pool is empty.
    if (isSkippedFrame()) return nullptr;
    auto* particle = static_cast<Particle*>(Pool_Take(Pool_Of(PoolId::Particle)));
    if (!particle) return nullptr;
    ++Game().particleCount;
    *particle = {};

    Birth birth{*particle, {}, false, false};
    for (const ParticleEmitterEntry* entry = description; entry->flags; ++entry) applyEntry(birth, *entry);
    chainOscillators(birth);
    // keepFrameInside relies on an owner having at least one picture.
    if (birth.setUp && owner && owner->count > 0) {
        particle->owner = owner;
        particle->frames = owner->icons;
    }
    particle->view = -1;
    particle->maxDepth = 0x400;
    if (particle->flags & ParticleFlag::Line) startLine(*particle);

    Ptr<Particle>& first = Game().particleLists[birth.secondList];
    // At the front, updateList has already passed it: a particle born by a callback into the list
    // being walked first moves in the next frame.
    particle->next = first;
    first = particle;
    return particle;
}

void Particle_UpdateAll() {
    if (Game().gameMode & ids::GameMode::Freeze) return;
    for (Ptr<Particle>& first : Game().particleLists) updateList(first);
}

i32 Colour_ClampChannel(i32& axis) {
    // Limits the axis itself, not just the result, so a channel that ran past the end starts back
    // from there. 0xFF00 gives 255.
    axis = std::clamp(axis, 0, 0xFF00);
    return axis >> 8;
}

u32 Particle_ColourWord(u16 axisMask, u16 flags, Particle* particle) {
    const bool translucent = flags & ParticleFlag::Translucent;
    // Returns before `particle` is used, so null will do if the mask has no red.
    if (!(axisMask >> Red & 1)) return translucent ? 0x03000000 : 0x01000000;
    const u32 red = u32(Colour_ClampChannel(particle->axis[Red].value));
    // A missing green or blue copies red: red alone at 0x8000 gives the grey 0x808080.
    const auto channel = [&](int axis) { return axisMask >> axis & 1 ? u32(Colour_ClampChannel(particle->axis[axis].value)) : red; };
    const u32 green = channel(Green), blue = channel(Blue);
    return red | green << 8 | blue << 16 | (translucent ? TranslucentCode : 0);
}

void Oscillator_ReleaseChain(Oscillator* first) {
    while (first) {
        // Read before the push, which puts the oscillator into another list.
        Oscillator* next = first->next;
        List_PushFront(Pool_Of(PoolId::Oscillator).freeList, first);
        first = next;
    }
}
