/*
 * Builds the entries of the game's sound tables from a small set of shared samples, so that one
 * sample serves many sounds at different pitches and volumes. Effect_Entry tries the range of
 * voices first, then the garage motors, then the table of cues, and ends with a plain blip, so
 * that each id gets an entry. Pitches are factors of Half, and lifeOf uses the same factor to work
 * out how long a sound lasts. Effect_Engine stands apart and varies a single hum.
 */
#include "effects.h"
#include "core/ids/sound.h"
#include "samples.h"

namespace {
using namespace ids::Sound;
constexpr u8 GoesOn = 2, IsVoice = 4;
constexpr u16 Half = 2048;  // half of the console's usual pitch: 22,050 values a second

// A sound made from a shared sample. The pitch is a factor of Half, so 1 plays 22,050 values a
// second and 2 plays an octave higher.
struct Cue {
    int id;
    Sample sample;
    u8 volume;
    double pitch = 1;
};
// clang-format off
constexpr Cue Cues[] = {
    {MenuMove, Blip, 110, 1}, {MenuChoose, Chime, 130, 1.5}, {MenuBack, Blip, 120, 0.6}, {MenuDelete, Blip, 110, 0.8}, {MenuRefuse, Buzz, 130, 1}, {MenuSlide, Whoosh, 70, 1.6},
    {WallBump, Thud, 190, 1}, {Land, Thud, 150, 0.75}, {Jump, Boing, 90, 1.7}, {Hop, Thud, 80, 1.5}, {BumpHard, Thud, 220, 0.8}, {BumpSoft, Thud, 130, 1.3}, {BumpMedium, Thud, 170, 1.05},
    {TurboBoost, Whoosh, 170, 1.25}, {TurboFlame, Roar, 60, 1.2}, {OverRev, Crack, 150, 0.7}, {TyreSkid, Skid, 55, 1}, {SoftGround, Roll, 70, 1.5}, {ShallowWater, Roar, 60, 0.6}, {Burn, Roar, 80, 0.8},
    {StartBeep, Beep, 150, 1}, {StartGo, Beep, 170, 2}, {Lap, Chime, 150, 1}, {Letter, Chime, 150, 1.3}, {Reward, Chime, 170, 0.8}, {Notice, Chime, 120, 1.8}, {Clock, Blip, 120, 2.2}, {TimeLimit, Buzz, 150, 1.4},
    {Spring, Boing, 170, 1}, {Squash, Boing, 150, 0.6}, {BodySquash, Boing, 120, 0.8},
    {CrateBreak, Crack, 170, 1}, {TntBlast, Boom, 190, 0.9}, {TntTick, Blip, 150, 1.6}, {TntOnHead, Boing, 150, 1.3}, {TntSettle, Thud, 140, 1.6}, {DropWeapon, Thud, 130, 1.8}, {Glass, Shatter, 180, 1},
    {BombThrow, Whoosh, 150, 0.8}, {BombRoll, Roll, 130, 1}, {BombHit, Boom, 190, 1.1}, {MissileLaunch, Whoosh, 200, 1}, {MissileFly, Roar, 90, 1.7}, {MissileHit, Boom, 210, 1.4},
    {WarpBallLaunch, Wobble, 190, 0.8}, {WarpBallFly, ToneOrgan, 45, 0.5}, {WeaponEnd, Wobble, 120, 0.5}, {HelperMask, Chime, 180, 0.65}, {VillainMask, Wobble, 180, 0.55}, {ChaseWarning, Blip, 170, 1.9},
    {ShieldOn, Wobble, 160, 1.4}, {ShieldOff, Shatter, 130, 0.7}, {ShieldFly, Whoosh, 160, 1.8}, {TurboGrant, Whoosh, 150, 1.5}, {InvisibleOn, Wobble, 150, 1.9}, {InvisibleOff, Wobble, 130, 1.1},
    {FlameJet, Roar, 130, 0.7}, {Torched, Boom, 130, 1.8}, {PlantBite, Crack, 160, 1.5}, {PlantChew, Crack, 120, 0.8}, {PlantSpit, Boing, 120, 0.9}, {ArmadilloTurn, Blip, 100, 0.4}, {ArmadilloHit, Thud, 170, 1.2},
    {MineCart, Roll, 150, 1.4}, {Snowball, Roll, 150, 0.8}, {Barrel, Roll, 150, 1.1}, {CastleTeeth, Boom, 150, 0.7}, {Seal, Speech, 130, 1.5}, {SealHit, Speech, 150, 1.9}, {SpiderDown, Wobble, 110, 0.6},
    {SpiderTop, Blip, 90, 0.5}, {SpiderHit, Crack, 150, 1.2}, {Turtle, Thud, 110, 0.6}, {Fireball, Whoosh, 140, 0.6}, {Rolling, Roll, 110, 0.9},
    {Ambience133, Whoosh, 35, 0.45}, {Ambience134, Blip, 60, 0.7}, {Ambience135, Roar, 30, 0.6}, {Ambience136, Roll, 40, 0.6}, {Ambience137, Roar, 30, 0.5}, {Ambience139, Roll, 40, 0.7},
    {Key, Chime, 130, 1.1}, {KeyOpen, Crack, 150, 0.5}, {BossDoor, Boom, 150, 0.65}, {FinalDoor, Boom, 150, 0.5}, {WarpPadEnter, Wobble, 170, 1}, {MapProximity, ToneSoft, 40, 0.5}, {SaveObject, Chime, 45, 0.6},
    {PrizeTaken, Chime, 180, 1}, {PrizeLoop1, ToneSoft, 35, 0.5}, {PrizeLoop2, ToneSoft, 35, 0.75}, {HintMaskCome, Whoosh, 140, 0.7}, {HintMaskGo, Whoosh, 140, 1.1}};
// clang-format on

i16 lifeOf(Sample sample, double pitch) {  // time after which the game ends the sound, in 1/300 s; 0 for a loop
    constexpr int Least = 100;
    const SampleShape& shape = Sample_Shape(sample);
    // A higher pitch plays the blocks faster and shortens the time: 22,050 values take 300 + 2
    // units at pitch 1, but 150 + 2 at pitch 2. The result has to fit into an i16, so a sound must
    // stay below 109 seconds.
    return i16(shape.loops ? 0 : std::max(Least, int(shape.blocks * BlockValues * 300 / (22050 * pitch)) + 2));
}
}  // namespace

constexpr int GarageMotors = 248;  // sounds 248-255: motors of the first eight racers, heard while a player chooses the racer for a new adventure

SoundEffect Effect_Entry(int id) {
    if (id >= VoiceA && id < CrateBreak) {  // voices: each character has a pitch of its own
        // Sixteen pitches from 0.75 to 1.5, after which they repeat. VoiceA + 3 gets 0.9, stored
        // as 1843.
        const double pitch = 0.75 + 0.05 * ((id - VoiceA) % 16);
        return {IsVoice, 100, u16(Half * pitch), Speech, lifeOf(Speech, pitch)};
    }
    // The pitch rises from 1024 for the first motor to 1884 for the eighth. The life is 0 because
    // the hum goes on.
    if (id >= GarageMotors && id < GarageMotors + 8) return {GoesOn, 70, u16(Half * (0.5 + 0.06 * (id - GarageMotors))), EngineHum, 0};
    for (const Cue& cue : Cues)
        if (cue.id == id)
            return {u8(Sample_Shape(cue.sample).loops ? GoesOn : 0), cue.volume, u16(Half * cue.pitch), cue.sample, lifeOf(cue.sample, cue.pitch)};
    // An id without a cue still gets a sample that can be played.
    return {0, 100, Half, Blip, lifeOf(Blip, 1)};
}

EngineSoundEntry Effect_Engine(int entry) {
    constexpr double Pitches[] = {1, 1.07, 0.93, 1.13};  // a factor for each `EngineClass`
    // Four entries in a row share a factor: 0 to 3 get 1, 4 to 7 get 1.07, and 16 starts again at
    // 1. The entry must not be negative, since it becomes an index.
    return {0, 150, u16(Half * Pitches[entry / 4 % 4]), 0, EngineHum};
}
