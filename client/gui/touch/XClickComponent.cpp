#include "client/gui/touch/XClickComponent.h"

#include "engine/device/Input.h"
#include "engine/objects/Register.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LocalSpace.h"
#include "engine/ui/StandaloneInputModule.h"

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
        return m_presses.clear();
    // Fingers count when they are lifted. What they touched may be gone by then, as a row that is filled anew.
    bool isOutside = !Input::mouseIsTouch() && Input::GetMouseButtonDown(0) && !IsPressInside(-1);
    for (const Touch& touch : Input::touches())
        if (touch.phase == TouchPhase::Began)
            m_presses[touch.fingerId] = IsPressInside(touch.fingerId);
        else if (touch.isOver())
            if (const auto press = m_presses.extract(touch.fingerId)) // not the one that opened the panel
                isOutside |= !press.mapped() && touch.phase == TouchPhase::Ended;
    if (isOutside)
        m_closeFunc->Invoke();
}

bool XClickComponent::IsPressInside(int pointerId) const
{
    const EventSystem* system = EventSystem::current();
    const auto* module = system ? system->GetComponent<StandaloneInputModule>() : nullptr;
    const SceneObject* touched = module ? module->PressedOver(pointerId) : nullptr;
    return (touched && IsInside(*touched) && !FillsScreen(*touched)) ||
           (system && system->selectedObject() && IsInside(*system->selectedObject()));
}

/// Players close a popup by a tap beside it, and there may be a ground that keeps it from what lies below.
bool XClickComponent::FillsScreen(const SceneObject& object)
{
    const RectTransform* ground = RectTransform::Of(object.transform());
    const auto* drawnBy = object.GetComponentInParent<Canvas>();
    if (!ground || !drawnBy)
        return false;
    const RectTransform& screen = *drawnBy->rootCanvas()->rectTransform();
    const Vector2 size = ConvertPoint({ground->rect().max(), 0}, *ground, screen) -
                         ConvertPoint({ground->rect().min(), 0}, *ground, screen);
    constexpr float c_most = 0.9f; // the rest may be the notch's
    return glm::all(glm::greaterThanEqual(size, screen.size() * c_most));
}

bool XClickComponent::IsInside(const SceneObject& object) const
{
    return object.transform()->IsChildOf(transform()) ||
           std::ranges::any_of(m_IngoreList, [&](const Ref<SceneObject>& ignored)
                               { return ignored && object.transform()->IsChildOf(ignored->transform()); });
}
