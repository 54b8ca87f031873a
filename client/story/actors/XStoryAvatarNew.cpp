/*
 * Keeps a story character's parts by type and passes work on to them: reloading, clearing and
 * material changes. Material values are first written to a part's property blocks, then a refresh
 * hands the blocks to its renderers. Type 0 is the body, whose blocks also serve hair and face, so
 * hair colour is set there.
 */
#include "client/story/actors/XStoryAvatarNew.h"

#include "client/story/actors/XStoryAvatarBodyPart.h"
#include "engine/objects/Register.h"

REGISTER(XStoryAvatarNew, Counted)
{
    using A = XStoryAvatarNew;
    c.Callback<&A::onPartComplete>("onPartComplete");
    c.Field<&A::avatarParts>("avatarParts", Marks::Read);
    c.Field<&A::mTransform>("mTransform", Marks::ReadWrite);
    c.Field<&A::layer>("layer", Marks::ReadWrite);
    c.Field<&A::director>("director", Marks::ReadWrite);
    c.Operation<&A::AddPart>("AddPart");
    c.Operation<&A::GetPart>("GetPart");
    c.Operation<&A::SetPartDirty>("SetPartDirty");
    c.Operation<&A::OnPartComplete>("OnPartComplete");
    c.Operation<&A::Clear>("Clear");
    c.Operation<&A::Material_SetMulityColors>("Material_SetMulityColors");
    c.Operation<&A::Material_DisableMulityColors>("Material_DisableMulityColors");
    c.Operation<&A::Material_SetHairColor>("Material_SetHairColor");
    c.Operation<&A::Material_SetLightData>("Material_SetLightData");
    c.Operation<&A::Material_SetFresnel>("Material_SetFresnel");
}

XStoryAvatarPartNew* XStoryAvatarNew::AddPart(std::int32_t type)
{
    // The new entry is filled at once, because the loops over avatarParts use each part without
    // testing for null. Only type 0 makes the kind that wears separate skins.
    Ref<XStoryAvatarPartNew>& part = avatarParts[type];
    if (!part)
        part = type == c_body ? Ref<XStoryAvatarPartNew>(New<XStoryAvatarBodyPart>(this))
                              : New<XStoryAvatarPartNew>(this, type);
    return part;
}

XStoryAvatarPartNew* XStoryAvatarNew::GetPart(std::int32_t type) const
{
    // Uses find, since the index operator would leave an empty entry for a type that is not there.
    const auto at = avatarParts.find(type);
    return at == avatarParts.end() ? nullptr : at->second.get();
}

void XStoryAvatarNew::SetPartDirty(std::int32_t type)
{
    if (XStoryAvatarPartNew* part = GetPart(type))
        part->LoadAsset();
}

void XStoryAvatarNew::Clear()
{
    // Each part is reset but stays in the map, so AddPart returns the same one afterwards.
    for (const auto& [type, part] : avatarParts)
        part->Clear();
}

std::int32_t XStoryAvatarNew::CurrentLayer() const
{
    // A layer of 5 gives 5; -1 gives the root's layer, or 0 if there is no root.
    return layer != -1 || !mTransform ? std::max(layer, 0) : mTransform->sceneObject()->layer();
}

void XStoryAvatarNew::Material_SetMulityColors(Color color1, Color color2, Color color3)
{
    static const PropertyId c_r("_MultiColorR"), c_g("_MultiColorG"), c_b("_MultiColorB");
    XStoryAvatarPartNew* body = GetPart(c_body);
    if (!body)
        return;
    PropertyBlock& block = body->bodyMaterialPropertyBlock();
    // This value also makes the refresh below switch the _MULTICOLOR keyword on.
    block.SetFloat(XStoryAvatarPartNew::c_multiColorEnabled, 1);
    block.SetColor(c_r, color1);
    block.SetColor(c_g, color2);
    block.SetColor(c_b, color3);
    body->Material_RefreshMaterialPropertyBlock();
}

void XStoryAvatarNew::Material_DisableMulityColors()
{
    XStoryAvatarPartNew* body = GetPart(c_body);
    if (!body)
        return;
    // Writes 0 and keeps the entry, because the refresh touches the keyword only if the block has
    // this value.
    body->bodyMaterialPropertyBlock().SetFloat(XStoryAvatarPartNew::c_multiColorEnabled, 0);
    body->Material_RefreshMaterialPropertyBlock();
}

void XStoryAvatarNew::Material_SetHairColor(Color color)
{
    static const PropertyId c_repColor("_RepColor");
    XStoryAvatarPartNew* body = GetPart(c_body);
    if (!body)
        return;
    body->hairMaterialPropertyBlock().SetColor(c_repColor, color);
    body->Material_RefreshMaterialPropertyBlock();
}

/// Calls for each part; the body has blocks for face and hair, too.
template <class F>
void XStoryAvatarNew::ForBlocks(F&& set)
{
    // With a body and one other part, set runs four times: three for the body, one for the other.
    // Each part is refreshed after its blocks are filled.
    for (const auto& [type, part] : avatarParts)
    {
        set(part->bodyMaterialPropertyBlock());
        if (type == c_body)
        {
            set(part->faceMaterialPropertyBlock());
            set(part->hairMaterialPropertyBlock());
        }
        part->Material_RefreshMaterialPropertyBlock();
    }
}

void XStoryAvatarNew::Material_SetLightData(Vector3 lightDir, float lightPower, Color color)
{
    static const PropertyId c_enabled("_EnabledCustomLight"), c_direction("_LightDir"),
        c_color("_LightColor"), c_cameraDirection("_LightCameraDir");
    // Turns the backward axis by the angles, so zero angles give -c_forward, with 1 as the fourth
    // component.
    const Vector4 direction(FromEuler(lightDir) * -c_forward, 1);
    // The power scales alpha, too: (1, 0.5, 0, 1) with power 2 becomes (2, 1, 0, 2).
    const Vector4 light = Vector4(color.r, color.g, color.b, color.a) * lightPower;
    ForBlocks(
        [&](PropertyBlock& block)
        {
            block.SetInt(c_enabled, 1);
            block.SetVector(c_direction, direction);
            block.SetVector(c_color, light);
            block.SetFloat(c_cameraDirection, 0);
        });
}

void XStoryAvatarNew::Material_SetFresnel(Color color, float power, float width)
{
    static const PropertyId c_on("_FresnelOn"), c_color("_FresnelColor"), c_power("_FresnelPower"),
        c_width("_FresnelWidth");
    ForBlocks(
        [&](PropertyBlock& block)
        {
            block.SetFloat(c_on, 1);
            block.SetColor(c_color, color);
            block.SetFloat(c_power, power);
            block.SetFloat(c_width, width);
        });
}
