/*
 * Closes a cloud effect over the screen, signals the listener and opens the clouds again. The
 * first show loads the prefab and passes it to Take, while later shows reuse the object; both ways
 * end in PlayStart, which restarts the time that Update advances. m_isPlaying gates that time:
 * hiding clears it, which also ends the calls of onProgressDone. A failed load raises
 * onProgressDone too, so a listener that waits for closed clouds can go on.
 */
#include "client/gui/screen/XGUIAddCould.h"

#include "client/core/EngineExtension.h"
#include "client/gui/screen/XSortingOrder.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace XGUI;
using AssetManagement::ObjectLoad;

REGISTER_ENUM(XGUIAddCould::EStatusType)
{
    c.Value("NORMAM_TYPE", XGUIAddCould::EStatusType::NORMAM_TYPE);
    c.Value("CLOSE_TYPE", XGUIAddCould::EStatusType::CLOSE_TYPE);
    c.Value("OPEN_TYPE", XGUIAddCould::EStatusType::OPEN_TYPE);
}

REGISTER(XGUIAddCould, Component)
{
    c.Callback<&XGUIAddCould::onProgressDone>("onProgressDone");
    c.Field<&XGUIAddCould::effName>("m_effName", "effName");
    c.Field<&XGUIAddCould::startAnimStr>("m_startAnimStr", "startAnimStr");
    c.Field<&XGUIAddCould::endAnimStr>("m_endAnimStr", "endAnimStr");
    c.Field<&XGUIAddCould::m_DurationTime>("m_DurationTime", Marks::Content);
    c.Field<&XGUIAddCould::m_DurationTimeEx>("m_DurationTimeEx", Marks::Content);
    c.Field<&XGUIAddCould::m_isAutoHide>("m_isAutoHide", Marks::Content);
    c.Operation<&XGUIAddCould::ShowCloudEffAnim>("ShowCloudEffAnim");
    c.Operation<&XGUIAddCould::HideCloudEffAnim>("HideCloudEffAnim");
}

void XGUIAddCould::ShowCloudEffAnim(bool autoHide)
{
    m_statusType = EStatusType::CLOSE_TYPE;
    m_isAutoHide = autoHide;
    if (effObj)
        return PlayStart();
    if (!effName.empty())
        m_load.Start({.name = effName, .parent = transform()}, [this](SceneObject* clouds) { Take(clouds); });
}

void XGUIAddCould::Take(SceneObject* clouds)
{
    if (!clouds)
    {
        Log::Error("加载云雾资源错误!");
        m_isPlaying = false;
        m_currentTime = 0;
        m_statusType = EStatusType::NORMAM_TYPE;
        return onProgressDone.Raise();
    }
    effObj = clouds;
    auto* order = EngineExtension::TryAddComponent<XSortingOrder>(*effObj);
    // Comes before the order is set, so that setSortingOrder reaches the renderers of the effect
    // even if the component was set to sort a canvas.
    order->setIsUI(false);
    order->setSortingOrder(1);
    effAnim = effObj->GetComponent<AnimationController>();
    PlayStart();
}

void XGUIAddCould::PlayStart()
{
    m_isPlaying = true;
    m_currentTime = 0;
    if (effAnim)
        effAnim->Play(startAnimStr);
}

void XGUIAddCould::HideCloudEffAnim()
{
    if (!effObj)
        return m_load.Drop(); // they would cover the next screen
    m_statusType = EStatusType::OPEN_TYPE;
    m_isPlaying = false;
    m_isAutoHide = true;
    if (effAnim)
        effAnim->Play(endAnimStr);
}

void XGUIAddCould::Update()
{
    if (!m_isPlaying)
        return;
    m_currentTime += static_cast<float>(Clock::deltaTime());
    if (!Clock::HasCome(m_DurationTime, m_currentTime))
        return;
    if (m_isAutoHide)
    {
        HideCloudEffAnim();
        // The reset also keeps the check of m_DurationTimeEx below from passing in this frame.
        m_currentTime = 0;
    }
    // Without auto-hide m_isPlaying stays set, so with the default durations this runs in each
    // frame from 1.8 seconds on, until the clouds open at 10 seconds or earlier.
    onProgressDone.Raise();
    // The listener may have opened them, or closed them again.
    if (Clock::HasCome(m_DurationTimeEx, m_currentTime) && m_statusType == EStatusType::CLOSE_TYPE &&
        !m_isAutoHide)
    {
        m_currentTime = 0;
        HideCloudEffAnim();
    }
}

void XGUIAddCould::OnDestroy()
{
    onProgressDone = nullptr;
    ObjectLoad::GiveBack(effObj);
}
