/*
 * Gives reward models their colour, blend and light, and places them on a turning ring.
 * Reward_SetLook picks the look by model and hands it to HudIcon_SetLook, which applies it only to
 * models with textures. Reward_PlaceOnOrbit sets the rotation, the light and the place together,
 * so callers need it again whenever the angles change.
 */
#include "game/world/hub/reward_models.h"

#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/cards/token_colours.h"
#include "game/engine/fixed_math.h"
#include "game/engine/transform.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
struct IconLook {
    i32 model;
    u32 colour;
};
constexpr IconLook Looks[] = {{Model::Gem, 0x06C08080},   {Model::Crystal, 0x0D22FFF0}, {Model::Relic, 0x060A5FF0},   {Model::Key, 0x0DCA6000},
                              {Model::Token, 0x0FFC8000}, {Model::LetterV, 0x0FFC8000}, {Model::LetterE, 0x0FFC8000}, {Model::LetterK, 0x0FFC8000}};
constexpr SVec3 CrystalLight = {-2912, 2912, -728}, UsualLight = {-3224, 2463, 562};

// Relies on the ids from LetterV to LetterK following one another with no other model between
// them.
bool isLetter(i32 model) { return model >= Model::LetterV && model <= Model::LetterK; }

}  // namespace

void Reward_SetLook(Instance& instance, i32 model) {
    constexpr u32 TokenBlend = 0x30000;
    const auto* const look = std::find_if(std::begin(Looks), std::end(Looks), [model](const IconLook& l) { return l.model == model; });
    const bool glass = model == Model::Token || isLetter(model);
    if (look != std::end(Looks) || glass)
        HudIcon_SetLook(instance, look != std::end(Looks) ? look->colour : instance.colour, glass ? TokenBlend : InstanceFlag::BlendIcon);
}

u32 Token_ColourOf(i32 level) {
    constexpr std::size_t OfArenas = 4;
    // The cast turns a negative level into a huge number, so it gets the last colour instead of
    // reading before the table.
    return RewardColours[u32(level) < std::size(TokenColour) ? TokenColour[level] : OfArenas];
}

const SVec3& Reward_Light(i32 model) { return model == Model::Crystal ? CrystalLight : UsualLight; }

void HudIcon_SetLook(Instance& instance, u32 colour, u32 blend) {
    const ModelRecord* const model = instance.model;
    // The old blend is removed even if the model has no textures; the colour stays untouched in
    // that case.
    instance.flags &= ~InstanceFlag::BlendMask;
    if (!model || !model->lodCount || !model->lods || !model->lods[0].textures) return;
    instance.colour = colour;
    instance.flags |= blend;
}

void Reward_PlaceOnOrbit(Instance* instance, const SVec3& angles, i32 baseAngle, i32 bobAngle, i32 number, const LVec3& centre) {
    constexpr i32 Radius = 160, Bob = 64, Height = 256, Third = 1365, One = 4096;
    // A turn is 4096, so the places 0, 1 and 2 lie 0, 1365 and 2730 ahead of baseAngle. The height
    // swings between 192 and 320 above the centre.
    const i32 angle = number * Third + baseAngle;
    Matrix_FromAngles(instance->matrix, angles);
    const i32 model = instance->model ? instance->model->id : i32(Model::None);
    Instance_SetFixedLight(instance, angles, Reward_Light(model));
    instance->matrix.t = {centre.x + Math_Sin(angle) * Radius / One, centre.y + Height + Math_Sin(bobAngle) * Bob / One,
                          centre.z + Math_Cos(angle) * Radius / One};
}
