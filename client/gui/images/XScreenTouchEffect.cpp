/*
 * Shows a pooled effect object where a click or touch begins. Start loads the template in a
 * routine, and until it has arrived TakeEffect finds nothing to show, so touches pass without
 * effect. An effect is taken from m_Pool or copied from the template, waits in m_shown while it
 * plays, and goes back to m_Pool when HideLater has counted down effectLifeTime. OnDisable empties
 * both lists and drops the template.
 */
#include "client/gui/images/XScreenTouchEffect.h"

#include "client/assets/AssetUtility.h"
#include "client/gui/base/MakeItem.h"
#include "client/gui/images/CanvasExtension.h"
#include "client/gui/images/XImageSequence.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace XGUI;
using namespace AssetManagement;

REGISTER(XScreenTouchEffect, UIElement)
{
    c.Field<&XScreenTouchEffect::effectLifeTime>("effectLifeTime");
    c.Field<&XScreenTouchEffect::intervalTime>("intervalTime");
    c.Field<&XScreenTouchEffect::prefabName>("prefabName");
}

void XScreenTouchEffect::Start()
{
    StartRoutine(LoadTemplate());
}

Ref<Routine> XScreenTouchEffect::LoadTemplate()
{
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<SceneObject>(prefabName);
    if (!loader)
        co_return;
    co_await loader;
    // The component may have been disabled during the load. OnDisable has then already run, and a
    // template stored now would stay held.
    if (isActiveAndEnabled())
        rawGameObject = HeldAsset<SceneObject>::Of(*loader);
}

void XScreenTouchEffect::OnDisable()
{
    UIElement::OnDisable();
    rawGameObject = nullptr;
    m_Pool.clear();
    // Their timers do not run while hidden, so they would never end.
    for (const Ref<Transform>& effect : std::exchange(m_shown, {}))
        if (effect)
            effect->sceneObject()->SetActive(false);
}

void XScreenTouchEffect::Update()
{
    // Touches inside the interval are dropped, not delayed: after an effect at 10.0 s, the next
    // can start at 10.15 s with the default interval.
    if (!Clock::HasCome(m_LastTime + intervalTime, Clock::unscaledTime()))
        return;
    if (!Device::isMobile())
    {
        if (Input::GetMouseButtonDown(0))
            ShowEffect(Input::mousePosition());
        return;
    }
    // The interval was tested once, before the loop, so two fingers that land in the same frame
    // both get an effect.
    for (int i = 0; i < std::min(Input::touchCount(), 2); ++i)
        if (const Touch touch = Input::GetTouch(i); touch.phase == TouchPhase::Began)
            ShowEffect(touch.position);
}

Transform* XScreenTouchEffect::TakeEffect()
{
    // Entries whose object has been destroyed test as null. They are thrown away here until a
    // living one turns up.
    while (!m_Pool.empty())
    {
        const Ref<Transform> idle = m_Pool.back();
        m_Pool.pop_back();
        if (idle)
            return idle;
    }
    if (!rawGameObject)
        return nullptr;
    SceneObject* effect = MakeItem(rawGameObject, transform());
    if (auto* image = effect->GetComponentInChildren<XImageSequence>(true))
    {
        image->setRaycastTarget(false);
        // With its own material, so that each starts at its first frame.
        image->groupName = Format("ScreenEff-{0}", image->id());
    }
    return effect->transform();
}

void XScreenTouchEffect::ShowEffect(Vector2 screen)
{
    Transform* effect = TakeEffect();
    if (!effect)
        return;
    // Set after the null test, so a touch without a template does not start the interval.
    m_LastTime = Clock::unscaledTime();
    effect->setLocalPosition(CanvasExtension::GetScreenToLocalPoint(*rectTransform(), {screen, 0}));
    effect->sceneObject()->SetActive(true);
    StartRoutine(HideLater(effect));
}

Ref<Routine> XScreenTouchEffect::HideLater(Ref<Transform> effect)
{
    m_shown.push_back(effect);
    // As long as its animation, also in slow motion.
    const double end = Clock::unscaledTime() + effectLifeTime;
    while (!Clock::HasCome(end, Clock::unscaledTime()))
        co_await NextFrame();
    // Comes before the null test, so that the entry is removed from m_shown also when the effect
    // was destroyed during the wait.
    std::erase(m_shown, effect);
    if (!effect)
        co_return;
    effect->sceneObject()->SetActive(false);
    m_Pool.push_back(effect);
}
