#include "client/gui/touch/XClickComponent.h"

#include "engine/device/Input.h"
#include "engine/objects/Register.h"
#include "engine/ui/EventSystem.h"

using namespace XGUI;

REGISTER(XClickComponent, Component)
{
    c.Field<&XClickComponent::IsEnable>("IsEnable");
    c.Property<&XClickComponent::closeFunc>("closeFunc");
    c.Property<&XClickComponent::ingoreList>("ingoreList");
    c.Operation<&XClickComponent::AddIngoreList>("AddIngoreList");
}

void XClickComponent::Update()
{
    if (!IsEnable)
        return;
    // Fingers count when they are lifted. The object that they touched is selected by then.
    const bool isTouched = std::ranges::any_of(Input::touches(), [](const Touch& touch)
                                               { return touch.phase == TouchPhase::Ended; });
    if (!isTouched && (Input::mouseIsTouch() || !Input::GetMouseButtonDown(0)))
        return;
    const EventSystem* system = EventSystem::current();
    const SceneObject* selected = system ? system->selectedObject() : nullptr;
    if (!selected || !IsInside(*selected))
        m_closeFunc->Invoke();
}

bool XClickComponent::IsInside(const SceneObject& object) const
{
    return object.transform()->IsChildOf(transform()) ||
           std::ranges::any_of(m_IngoreList, [&](const Ref<SceneObject>& ignored)
                               { return ignored && object.transform()->IsChildOf(ignored->transform()); });
}
