/*
 * Drives a shader animation by writing speeds, offsets and a frequency to a material shared by a
 * group. InitMaterial, run from Start, obtains the group's material, assigns it to the graphics
 * and then writes all stored values to it. After that each setter goes through Set, which updates
 * the field and the material together. No work is done per frame here.
 */
#include "client/gui/motion/XSimpleTween.h"

#include "client/gui/base/GroupMaterial.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace XGUI;

REGISTER_ENUM(XSimpleTween::TweenType)
{
    c.Value("MoveX", XSimpleTween::TweenType::MoveX);
    c.Value("MoveY", XSimpleTween::TweenType::MoveY);
    c.Value("Fade", XSimpleTween::TweenType::Fade);
}

REGISTER(XSimpleTween, Component)
{
    c.Field<&XSimpleTween::GroupName>("m_GroupName", "GroupName");
    c.Field<&XSimpleTween::m_TweenType>("m_TweenType", Marks::Content);
    c.Field<&XSimpleTween::m_IncludeChild>("m_IncludeChild", Marks::Content);
    c.Field<&XSimpleTween::m_OffsetX>("m_OffsetX", Marks::Content);
    c.Field<&XSimpleTween::m_OffsetY>("m_OffsetY", Marks::Content);
    c.Field<&XSimpleTween::m_SpeedMove>("m_SpeedMove", Marks::Content);
    c.Field<&XSimpleTween::m_SpeedFade>("m_SpeedFade", Marks::Content);
    c.Field<&XSimpleTween::m_Frequency>("m_Frequency", Marks::Content);
    c.Property<&XSimpleTween::graphic>("graphic");
    c.Property<&XSimpleTween::tweenType, &XSimpleTween::setTweenType>("tweenType");
    c.Property<&XSimpleTween::offsetX, &XSimpleTween::setOffsetX>("offsetX");
    c.Property<&XSimpleTween::offsetY, &XSimpleTween::setOffsetY>("offsetY");
    c.Property<&XSimpleTween::speedMove, &XSimpleTween::setSpeedMove>("speedMove");
    c.Property<&XSimpleTween::speedFade, &XSimpleTween::setSpeedFade>("speedFade");
    c.Property<&XSimpleTween::frequency, &XSimpleTween::setFrequency>("frequency");
    c.Operation<&XSimpleTween::InitMaterial>("InitMaterial");
}

void XSimpleTween::InitMaterial()
{
    // An empty name is only logged. UpdateMaterial still runs, and returns at once if no material
    // was taken before.
    if (GroupName.empty())
        Log::Error("XSimpleTween::CheckMaterial m_GroupName IsNullOrEmpty");
    else
        TakeMaterial();
    // The material is shared, so the component initialised last decides the values of the whole
    // group: if one writes a speed of 2 and a later one has 0, all of them end up with 0.
    UpdateMaterial();
}

void XSimpleTween::TakeMaterial()
{
    // The lookup happens only while there is no material. Calling InitMaterial again therefore
    // retries after a failure, but a GroupName changed after a success does not switch the
    // material.
    if (!material)
        material = GroupMaterial(s_Materials, GroupName, "X_Shader/G_GUI/SimpleTween");
    if (!material)
        return;
    if (graphic())
        graphic()->setMaterial(material);
    if (m_IncludeChild)
        sceneObject()->ForEachInChildren<Graphic>(true,
                                                  [this](Graphic& below) { below.setMaterial(material); });
}

void XSimpleTween::Set(float& field, float value, const char* property)
{
    field = value;
    // Before a material is taken the value is only stored, and UpdateMaterial writes it later.
    if (material)
        material->SetFloat(property, value);
}

void XSimpleTween::setTweenType(TweenType type)
{
    if (type == TweenType::Fade)
        setSpeedMove(0);
    else
        setSpeedFade(0);
}

void XSimpleTween::UpdateMaterial()
{
    if (!material)
        return;
    // These property names must stay the same as those the setters pass to Set. Otherwise a value
    // would reach a different shader property depending on whether it was set before or after the
    // material was taken.
    material->SetFloat("_SpeedMove", m_SpeedMove);
    material->SetFloat("_SpeedFade", m_SpeedFade);
    material->SetFloat("_ArangeX", m_OffsetX);
    material->SetFloat("_ArangeY", m_OffsetY);
    material->SetFloat("_Frequency", m_Frequency);
}
