// Material effects: the scripts ask the entity, its avatar does them.

#include "client/avatar/looks/MeshRendererOutline.h"
#include "client/avatar/parts/XAvatar.h"
#include "client/core/EngineExtension.h"
#include "client/core/XUtility.h"
#include "client/world/entities/GMEntity.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

namespace
{
/// A number that stands for a colour becomes one, everything else stays.
template <class To, class From>
To As(From value)
{
    if constexpr (std::is_same_v<To, Color>)
        return XUtility::ColorOf(value);
    else
        return value;
}

template <class To>
using Given = std::conditional_t<std::is_same_v<To, Color>, std::uint32_t, To>;

/// Passes a call on to the main avatar, if there is one.
template <auto Effect, class... P>
void Add(ClassBuilder<GMEntity>& c, std::string_view name, void (XAvatar::*)(P...))
{
    c.Operation<[](GMEntity& entity, Given<P>... values)
                {
                    if (XAvatar* avatar = entity.mainAvatar())
                        (avatar->*Effect)(As<P>(values)...);
                }>(name);
}
template <auto Effect>
void Add(ClassBuilder<GMEntity>& c, std::string_view name)
{
    Add<Effect>(c, name, Effect);
}
} // namespace

EXTEND(GMEntity)
{
    using A = XAvatar;
    Add<&A::Material_SetMulityColors>(c, "Skin_SetBodyColors");
    Add<&A::Material_SetHairColor>(c, "Skin_SetHairColor");
    Add<&A::Material_ClearHairColor>(c, "Skin_ClearHairColor");
    Add<&A::Material_SetHitRim>(c, "Skin_SetHitColor");
    Add<&A::Material_SetFade>(c, "Skin_SetFade");
    Add<&A::Material_SetFrozen>(c, "Skin_SetFrozen");
    Add<&A::Material_SetFrozen2>(c, "Skin_SetFrozen2");
    Add<&A::Material_ClearFrozen2>(c, "Skin_ClearFrozen2");
    Add<&A::Material_SetParalysis>(c, "Skin_SetParalysis");
    Add<&A::Material_SetInvisible>(c, "Skin_SetInvisible");
    Add<&A::MeshMaterial_SetInvisible>(c, "MeshSkin_SetInvisible");
    Add<&A::Perspective_SetInvisible>(c, "Skin_SetPerspective");
    Add<&A::Material_SetFresnel>(c, "Skin_SetFresnel");
    Add<&A::Material_SetFurQuality>(c, "Skin_SetFurQuality");
    c.Operation<[](GMEntity& e, float value, float time, float delay)
                {
                    if (e.mainAvatar())
                        e.mainAvatar()->Material_SetDissolve(1 - value, time, delay);
                }>("Skin_SetDissolve");
    c.Operation<[](GMEntity& e, bool sign, float r, float g, float b, float strength, float upR, float upG,
                   float upB, float intensity)
                {
                    if (e.mainAvatar())
                        e.mainAvatar()->Material_SetShining(sign, {r, g, b, 1}, strength, {upR, upG, upB, 1},
                                                            intensity);
                }>("Skin_SetShining");
    c.Operation<[](GMEntity& e, bool value)
                {
                    if (e.mainAvatar())
                        e.mainAvatar()->useLightCameraDir = value;
                }>("Skin_SetLightCamerDir");
    c.Operation<&GMEntity::Skin_SetOutLine>("Skin_SetOutLine");
    c.Property<&GMEntity::mMeshRendererOutline>("mMeshRendererOutline");
}

MeshRendererOutline* GMEntity::mMeshRendererOutline() const
{
    return m_outline;
}

void GMEntity::Skin_SetOutLine(bool enabled, float colorR, float colorG, float colorB)
{
    if (!m_mainAvatar)
        return;
    if (!m_outline)
        m_outline = EngineExtension::TryAddComponent<MeshRendererOutline>(*m_mainAvatar->sceneObject());
    m_outline->setOutlineColor({colorR, colorG, colorB, 1});
    m_outline->isOn = enabled;
}
