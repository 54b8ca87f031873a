/*
 * Moves the knob of a switch between two local positions that are measured from the rectangle
 * around it. Start finds both ends and places the knob, and a size change repeats this as long as
 * the ends are still the measured ones. A click slides the knob, while SetPos moves it at once;
 * both end a running slide first, so that it can't pull the knob elsewhere.
 */
#include "client/gui/controls/XToggle.h"

#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(XToggle, Toggle)
{
    c.Interface<XIEvent>();
    c.Field<&XToggle::m_MoveGameObject>("m_MoveGameObject");
    c.Field<&XToggle::StartVec3>("StartVec3", Marks::ReadWrite);
    c.Field<&XToggle::EndVec3>("EndVec3", Marks::ReadWrite);
    c.Field<&XToggle::enabledSelect>("enabledSelect");
    c.Field<&XToggle::onInvalidSelect>("onInvalidSelect");
    c.Operation<&XToggle::PlayEffect>("PlayEffect");
    c.Operation<&XToggle::SetPos>("SetPos");
    c.Operation<&XToggle::ClearEvent>("ClearEvent");
}

void XToggle::Start()
{
    if (!m_MoveGameObject)
        return;
    FindEnds();
    SetPos();
}

void XToggle::OnRectChanged()
{
    Toggle::OnRectChanged();
    // Scripts may have set others.
    if (!m_MoveGameObject || !m_ends || *m_ends != std::pair(StartVec3, EndVec3))
        return;
    FindEnds();
    SetPos();
}

void XToggle::FindEnds()
{
    // Anchors the knob to one side at half height, without an offset, and reads the resulting
    // local position.
    auto standAt = [this](float side)
    {
        m_MoveGameObject->setAnchorMin({side, 0.5f});
        m_MoveGameObject->setAnchorMax({side, 0.5f});
        m_MoveGameObject->setAnchoredPosition({0, 0});
        return m_MoveGameObject->localPosition();
    };
    // With a parent 100 wide and a knob 40 wide, the end lies 60 to the right of the start.
    EndVec3 = standAt(1) - Vector3(m_MoveGameObject->size().x, 0, 0);
    StartVec3 = standAt(0);
    m_ends = {StartVec3, EndVec3};
}

void XToggle::OnPointerClick(PointerEvent& event)
{
    if (!enabledSelect)
    {
        if (onInvalidSelect)
            onInvalidSelect->Invoke();
        return;
    }
    // The base class comes first, because PlayEffect picks its end by isOn().
    Toggle::OnPointerClick(event);
    PlayEffect();
}

void XToggle::PlayEffect()
{
    StopSliding();
    if (!m_MoveGameObject)
        return;
    m_slide = Tweens::LocalPosition(*m_MoveGameObject, place(), 0.3f);
    m_slide->ease = Ease::InQuint;
    m_slide->unscaled = true;
}

void XToggle::SetPos()
{
    StopSliding();
    if (m_MoveGameObject)
        m_MoveGameObject->setLocalPosition(place());
}

void XToggle::StopSliding()
{
    if (m_slide)
        m_slide->Kill();
}

void XToggle::ClearEvent()
{
    Drop(onValueChanged);
    Drop(onInvalidSelect);
}

void XToggle::OnDestroy()
{
    Toggle::OnDestroy();
    ClearEvent();
}
