/*
 * Puts visual effects on an avatar's parts by writing shader values into the property blocks of
 * their skins and, for some effects, by calling an animation on the part. `Write` is the common
 * path: it lets a function fill the blocks and then refreshes the part. Timed effects hand over a
 * begin and an end on the shared clock, so nothing has to be written while they play. Effects that
 * are to last stay in `m_lasting`, one for each kind, as functions that take a part; switching one
 * off runs it with a false sign and then forgets it.
 */
#include "client/assets/XShader.h"
#include "client/avatar/looks/XAvatarPartMaterialAnimation.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

EXTEND(XAvatar)
{
    c.Operation<&XAvatar::Material_SetMulityColors>("Material_SetMulityColors");
    c.Operation<&XAvatar::Material_ClearMulityColors>("Material_ClearMulityColors");
    c.Operation<&XAvatar::Material_SetHitRim>("Material_SetHitRim");
    c.Operation<&XAvatar::Material_SetFade>("Material_SetFade");
    c.Operation<&XAvatar::Material_SetSaturation>("Material_SetSaturation");
    c.Operation<&XAvatar::Material_SetSaturation_BodyPart>("Material_SetSaturation_BodyPart");
    c.Operation<&XAvatar::Material_SetDissolve>("Material_SetDissolve");
    c.Operation<&XAvatar::Material_SetFrozen>("Material_SetFrozen");
    c.Operation<&XAvatar::Material_SetFrozen2>("Material_SetFrozen2");
    c.Operation<&XAvatar::Material_ClearFrozen2>("Material_ClearFrozen2");
    c.Operation<&XAvatar::Material_SetParalysis>("Material_SetParalysis");
    c.Operation<&XAvatar::Material_SetInvisible>("Material_SetInvisible");
    c.Operation<&XAvatar::MeshMaterial_SetInvisible>("MeshMaterial_SetInvisible");
    c.Operation<&XAvatar::Perspective_SetInvisible>("Perspective_SetInvisible");
    c.Operation<&XAvatar::Material_SetShining>("Material_SetShining");
    c.Operation<&XAvatar::Material_SetFresnel>("Material_SetFresnel");
    c.Operation<&XAvatar::Material_SetHairColor>("Material_SetHairColor");
    c.Operation<&XAvatar::Material_ClearHairColor>("Material_ClearHairColor");
    c.Operation<&XAvatar::Material_SetLightDir>("Material_SetLightDir");
}

namespace
{
using Skin = XAvatarPart::BodyPartSkinType;

constexpr Skin c_all[] = {Skin::Body, Skin::Face, Skin::Hair, Skin::Hand, Skin::Leg, Skin::Armor};

/// Writes into the blocks of these skins and puts them on the renderers.
template <class F>
void Write(XAvatarPart* part, std::span<const Skin> skins, F&& write)
{
    // Callers may pass on what `GetPart` returned without looking; with no part the effect is
    // dropped.
    if (!part)
        return;
    for (Skin skin : skins)
        write(*part->PartTypeToMaterialPropertyBlock(skin));
    // Once, after the blocks of all the skins are filled.
    part->Material_RefreshMaterialPropertyBlock();
}

// Reaches one skin of the given part. `Skin::Body` is a skin within a part, while `bodyType` names
// a part of the avatar; the two are not interchangeable.
template <class F>
void WriteBody(XAvatarPart* part, F&& write)
{
    constexpr Skin c_body[] = {Skin::Body};
    Write(part, c_body, write);
}

/// Shaders play the time between by the clock that they share.
Vector4 Timed(double begins, float seconds, float target, float start)
{
    // The target stands before the start. A change from 1 to 0 that begins at 100 and takes 2
    // seconds is {100, 102, 0, 1}.
    return {begins, begins + seconds, target, start};
}
} // namespace

void XAvatar::Material_SetMulityColors(Color color1, Color color2, Color color3)
{
    WriteBody(AddPart(bodyType), // it may be dressed afterwards
              [&](PropertyBlock& block)
              {
                  block.SetFloat("_MultiColorEnabled", 1);
                  block.SetColor("_MultiColorR", color1);
                  block.SetColor("_MultiColorG", color2);
                  block.SetColor("_MultiColorB", color3);
              });
}

void XAvatar::Material_ClearMulityColors()
{
    // The call names no values, and `Material_ClearFrozen2` and `Material_ClearHairColor` end in
    // the same one, so it cannot single out these colours. Without a body there is nothing to
    // clear, and none is made.
    if (XAvatarPart* body = GetPart(bodyType))
        body->Material_ClearMaterialPropertyBlock();
}

void XAvatar::Material_SetHitRim(Color color, float time)
{
    WriteBody(GetPart(bodyType),
              [&](PropertyBlock& block)
              {
                  block.SetColor("_RimColor", color);
                  // Only the two times matter here; target and start are both 0.
                  block.SetVector("_HitRimParameter", Timed(Clock::realTime(), time, 0, 0));
              });
}

void XAvatar::Material_SetFade(float value, float time, float delay, std::int32_t partType, bool removePart,
                               bool noAnime)
{
    // A fade towards a positive value starts at 0, one towards 0 starts at 1. With `noAnime` start
    // and target are equal, so the value does not move: 0.5 over 2 seconds from 101 is {101, 103,
    // 0.5, 0} with the fade and {101, 103, 0.5, 0.5} without.
    const float start = noAnime ? value : value > 0 ? 0.0f : 1.0f;
    const Vector4 fade = Timed(Clock::realTime() + delay, time, value, start);
    // Holds the vector by value, because a copy of this function may stay in `m_lasting` long
    // after the call. Run again later, it writes the original times and does not start a new fade.
    const auto write = [fade](XAvatarPart& part)
    {
        Write(&part, c_all,
              [&](PropertyBlock& block)
              {
                  block.SetVector("_FadeParameter", fade);
                  // Source alpha and what it leaves, the same pair that `BlendedMaterials` sets.
                  block.SetFloat("_SrcBlend", 5);
                  block.SetFloat("_DstBlend", 10);
              });
    };
    // A part that is to be removed after its fade is not noted as hidden.
    NoteHidden(partType, value <= 0 && !removePart);
    ForParts(partType,
             [&](XAvatarPart& part)
             {
                 write(part);
                 part.Material_FadeAnimation(value, time, delay, removePart);
             });
    // A fade of some other single part leaves the stored one alone; only one for all parts, -1, or
    // for the body goes on.
    if (partType != -1 && partType != bodyType)
        return;
    // Only a value strictly between 0 and 1 has to last: 0.5 is stored, while 0 and 1 remove what
    // an earlier fade stored. Written as a negation, the test also sends NaN to the removal.
    if (!(value > 0 && value < 1))
        m_lasting.erase(Lasting::Transparent);
    else
        m_lasting[Lasting::Transparent] = [=](XAvatarPart& part)
        {
            // The stored function takes a part of any type, so it has to choose for itself.
            if (partType != -1 && partType != part.partType())
                return;
            // The values are written only if the part has an animation and that agrees to stay
            // transparent.
            if (auto* animation = part.materialAnimation(); animation && animation->StayTransparent())
                write(part);
        };
}

void XAvatar::Material_SetSaturation(std::int32_t saturation, std::int32_t partType)
{
    // -1 means all parts. Nothing is stored in `m_lasting`, so this reaches the parts of the
    // moment.
    ForParts(partType,
             [&](XAvatarPart& part) {
                 Write(&part, c_all, [&](PropertyBlock& block) { block.SetInt("_Saturation", saturation); });
             });
}

void XAvatar::Material_SetSaturation_BodyPart(std::int32_t saturation, std::int32_t bodyPartType)
{
    const auto set = [&](PropertyBlock& block) { block.SetInt("_Saturation", saturation); };
    // The number picks a skin of part 0, not a part of the avatar. -1 writes all six skins, a
    // number from 0 up to but not including `Skin::End` writes one, and others are ignored. The
    // cast comes before that check, but its result is used only after it.
    const Skin one[] = {static_cast<Skin>(bodyPartType)};
    if (bodyPartType == -1)
        Write(GetPart(0), c_all, set);
    else if (bodyPartType >= 0 && one[0] < Skin::End)
        Write(GetPart(0), one, set);
}

void XAvatar::Material_SetDissolve(float value, float time, float delay)
{
    XAvatarPart* body = GetPart(bodyType);
    // As in a fade, the start is the far end: at 10 on the clock, value 1 over 2 seconds with a
    // delay of 0.5 gives {10.5, 12.5, 1, 0}.
    const Vector4 dissolve = Timed(Clock::realTime() + delay, time, value, value > 0 ? 0.0f : 1.0f);
    Write(body, c_all, [&](PropertyBlock& block) { block.SetVector("_DissolveParameter", dissolve); });
    // `Write` accepts a missing body, this call does not.
    if (body)
        body->Material_DissolveAnimation(value, time, delay);
}

void XAvatar::Material_SetFrozen(float baseHeight, float endHeight, float time, bool sign)
{
    // Worked out once, outside the function, so a later run keeps the original times. The end
    // height is the target and goes before the base height.
    const Vector4 frozen = Timed(Clock::realTime(), time, endHeight, baseHeight);
    SetLasting(Lasting::Frozen, sign,
               [=](XAvatarPart& part)
               {
                   // `SetLasting` offers every part; only the body takes this effect.
                   if (part.partType() != bodyType)
                       return;
                   Write(&part, c_all,
                         [&](PropertyBlock& block)
                         {
                             block.SetVector("_FrozenParameter", frozen);
                             block.SetColor("_FrozenRimColor", c_white);
                             block.SetColor("_FrezzeColor", {0.58f, 0.65f, 0.85f, 1});
                             block.SetFloat("_Frezz", 0.85f);
                         });
                   part.Material_FrozenAnimation(sign);
               });
}

void XAvatar::Material_SetFrozen2(Color scatteringColor, float Exponent, float Offset)
{
    // Makes the body part if there is none yet, so the values can be set before it is dressed.
    // They are not kept in `m_lasting`.
    Write(AddPart(bodyType), c_all,
          [&](PropertyBlock& block)
          {
              block.SetColor("_DiffuseScatteringColor", scatteringColor);
              block.SetFloat("_DiffuseScatteringExponent", Exponent);
              block.SetFloat("_DiffuseScatteringOffset", Offset);
          });
}

void XAvatar::Material_ClearFrozen2()
{
    if (XAvatarPart* body = GetPart(bodyType))
        body->Material_ClearMaterialPropertyBlock();
}

void XAvatar::Material_SetParalysis(bool sign)
{
    SetLasting(Lasting::Paralysed, sign,
               [sign](XAvatarPart& part)
               {
                   if (part.partType() != bodyType)
                       return;
                   // Looked up on each run, so the stored function holds no pointer to a texture,
                   // and once for all six skins.
                   Texture* noise = XShader::GetTexture("PerlinNoise");
                   Write(&part, c_all,
                         [&](PropertyBlock& block)
                         {
                             block.SetColor("_ElectricFlowColor", {0.21f, 0.32f, 0.88f, 1});
                             block.SetFloat("_ElectricFlowColorStrength", 4.37f);
                             block.SetFloat("_ElectricFlowWidth", 0.31f);
                             block.SetFloat("_ElectricFlowPowStrength", 1.5f);
                             // Both layers use the same noise; the two different speeds below move
                             // them against each other.
                             block.SetTexture("_ElectricFlowFlowTex1", noise);
                             block.SetTexture("_ElectricFlowFlowTex2", noise);
                             block.SetVector("_ElectricFlowFlowSpeed", {0.3f, 0.3f, 0, 0});
                             block.SetVector("_ElectricFlowFlowSpeed1", {0.3f, -0.05f, 0, 0});
                         });
                   part.Material_ParalysisAnimation(sign);
               });
}

void XAvatar::SetLasting(Lasting kind, bool sign, std::function<void(XAvatarPart&)> effect)
{
    // Runs before the function is moved into the map, as moving would leave it empty. The function
    // carries the sign itself, so a false one switches the effect off on the parts and then its
    // entry goes. A second call with the same kind replaces the first.
    ForParts(-1, effect);
    if (sign)
        m_lasting[kind] = std::move(effect);
    else
        m_lasting.erase(kind);
}

void XAvatar::Material_SetInvisible(bool sign)
{
    // This and the next two effects have kinds of their own, so switching one off leaves the
    // others stored.
    SetLasting(Lasting::Invisible, sign,
               [sign](XAvatarPart& part) { part.Material_InvisibleAnimation(sign); });
}

void XAvatar::MeshMaterial_SetInvisible(bool sign)
{
    SetLasting(Lasting::MeshInvisible, sign,
               [sign](XAvatarPart& part) { part.MeshMaterial_InvisibleAnimation(sign); });
}

void XAvatar::Perspective_SetInvisible(bool sign)
{
    SetLasting(Lasting::SeenThroughWalls, sign,
               [sign](XAvatarPart& part) { part.Perspective_InvisibleAnimation(sign); });
}

void XAvatar::Material_SetShining(bool sign, Color ShiningColor, float ShiningStrength, Color UpShiningColor,
                                  float ShiningUpIntensity)
{
    // The colours and strengths are handed on even when the effect is switched off.
    SetLasting(Lasting::Shining, sign,
               [=](XAvatarPart& part) {
                   part.Material_ShiningAnimation(sign, ShiningColor, ShiningStrength, UpShiningColor,
                                                  ShiningUpIntensity);
               });
}

void XAvatar::Material_SetFresnel(bool isOn, Color fresnelColor, float fresnelPower, float fresnelWidth)
{
    Write(AddPart(bodyType), c_all,
          [&](PropertyBlock& block)
          {
              // The switch becomes 1 or 0. Switching off still writes the other values, and still
              // makes a body part if there is none.
              block.SetFloat("_FresnelOn", isOn);
              block.SetColor("_FresnelColor", fresnelColor);
              block.SetFloat("_FresnelPower", fresnelPower);
              block.SetFloat("_FresnelWidth", fresnelWidth);
          });
}

void XAvatar::Material_SetHairColor(Color color)
{
    constexpr Skin c_hair[] = {Skin::Hair};
    Write(AddPart(bodyType), c_hair,
          [&](PropertyBlock& block) {
              // The alpha is always 1, whatever the caller's colour holds.
              block.SetColor("_RepColor", {color.r, color.g, color.b, 1});
          });
}

void XAvatar::Material_ClearHairColor()
{
    // Takes the path of the multi colours, which is not limited to the hair.
    Material_ClearMulityColors();
}

void XAvatar::Material_SetLightDir(float x, float y, float z, bool enabled)
{
    constexpr Skin c_body[] = {Skin::Body};
    constexpr Skin c_withoutHair[] = {Skin::Body, Skin::Face, Skin::Hand, Skin::Leg, Skin::Armor};
    // Points against the turned forward axis: with all angles 0 it is the negative of `c_forward`.
    // The fourth number is always 1.
    const Vector4 direction(FromEuler(x, y, z) * -c_forward, 1);
    ForParts(-1,
             [&](XAvatarPart& part)
             {
                 // The body part takes the light on five skins, all but the hair; other parts take
                 // it on `Skin::Body` alone.
                 const bool isBody = part.partType() == bodyType;
                 Write(&part, isBody ? std::span<const Skin>(c_withoutHair) : c_body,
                       [&](PropertyBlock& block)
                       {
                           // The direction is written along with a 0 as well, so switching off
                           // does not keep the old one.
                           block.SetInt("_EnabledCustomLight", enabled);
                           block.SetVector("_LightDir", direction);
                       });
             });
}
