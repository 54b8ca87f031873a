/*
 * Turns short texts into labels that rise from the middle of the screen, stay for a while and
 * fade. A text goes from `ShowTip` through `Add` into a queue, from which `PlayTipOne` takes one
 * at a time as long as fewer than `s_MaxTipNum` are visible. The end of a fade leads to
 * `OnFadeComplete`, which returns the label to the pool and calls `PlayTipOne` again, so the queue
 * moves on without an update per frame.
 */
#include "client/gui/messages/SystemTipGUI.h"

#include "engine/device/Device.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/Text.h"

REGISTER(SystemTipGUI, Component)
{
    c.Static<&SystemTipGUI::s_MaxTipNum>("s_MaxTipNum");
    c.Static<&SystemTipGUI::s_FontSize>("s_FontSize");
    c.Static<&SystemTipGUI::s_DelayTime>("s_DelayTime");
    c.Property<&SystemTipGUI::Instance>("Instance");
    c.Operation<&SystemTipGUI::ShowTip>("ShowTip", {false});
    c.Operation<&SystemTipGUI::Add>("Add");
}

static constexpr std::int32_t c_maxTipNum = 8, c_fontSize = 22, c_delayTime = 5;
State<std::int32_t> SystemTipGUI::s_MaxTipNum = c_maxTipNum;
State<std::int32_t> SystemTipGUI::s_FontSize = c_fontSize;
State<std::int32_t> SystemTipGUI::s_DelayTime = c_delayTime;

static constexpr float c_step = 30; ///< distance between two tips
static Ref<SystemTipGUI> s_Instance;

SystemTipGUI* SystemTipGUI::Instance()
{
    if (s_Instance)
        return s_Instance;
    SceneObject& object = *SceneObject::Make("SystemTipGUI");
    Scenes::Persist(&object);
    auto* canvas = object.AddComponent<Canvas>();
    canvas->setRenderMode(RenderMode::ScreenOverlay);
    canvas->setSortingOrder(999);
    auto* scaler = object.AddComponent<CanvasScaler>();
    scaler->setScaleMode(ScaleMode::WithScreenSize);
    scaler->setReferenceResolution({1280, 720});
    scaler->setMatchWidthOrHeight(0.5f);
    s_Instance = object.AddComponent<SystemTipGUI>();
    if (SceneObject* program = Scenes::FindObject("virad"))
        object.transform()->SetParent(program->transform());
    return s_Instance;
}

void SystemTipGUI::ShowTip(const std::string& content, bool fore)
{
    if (fore)
    {
        s_FontSize = 18;
        s_DelayTime = 2;
    }
    // The settings above are changed before this call, so the first forced tip already uses them.
    // A tip that is not shown does not create the instance either.
    if (fore || Device::facts.developmentBuild)
        Instance()->Add(content);
}

void SystemTipGUI::Add(const std::string& tip)
{
    // While the component is inactive, a tip is dropped rather than queued.
    if (!isActiveAndEnabled() || m_Showings.contains(tip) ||
        std::find(m_Queue.begin(), m_Queue.end(), tip) != m_Queue.end())
        return;
    m_Queue.push_back(tip);
    PlayTipOne();
}

void SystemTipGUI::PlayTipOne()
{
    if (static_cast<std::int32_t>(m_Curr.size()) >= s_MaxTipNum || m_Queue.empty())
        return;
    TextGUI tip = TakeTextGUI();
    std::string text = std::move(m_Queue.front());
    m_Queue.pop_front();
    m_Showings.insert(text);
    tip.p_Text->setText(text);
    tip.p_CanvasGroup->alpha = 1;
    if (!m_Curr.empty()) // below the last one, which may still be moving up
    {
        const float last = m_Curr.back().p_Transform->anchoredPosition().y;
        // A tip added right after another finds that one still at 80, and starts at 50 instead of
        // on top of it.
        tip.p_Transform->setAnchoredPosition({0, std::min(m_Spos, last - c_step)});
    }
    Ref<Tween> fade = Tweens::Alpha(*tip.p_CanvasGroup, 0, 1);
    fade->unscaled = true;
    // With a delay of 5 and a fade of 1 second, the label is free again after 6 seconds, also
    // while the game is paused.
    fade->delay = static_cast<float>(s_DelayTime);
    fade->onComplete = [self = Ref(this), tip, text]
    {
        if (self)
            self->OnFadeComplete(tip, text);
    };

    m_Curr.push_back(tip);
    // The oldest tip goes highest. With three tips and `m_Spos` at 80, they head for 170, 140 and
    // 110.
    float height = m_Spos + c_step * static_cast<float>(m_Curr.size());
    for (const TextGUI& shown : m_Curr)
    {
        Tweens::AnchoredPosition(*shown.p_Transform, {0, height}, 0.2f)->unscaled = true;
        height -= c_step;
    }
}

SystemTipGUI::TextGUI SystemTipGUI::TakeTextGUI()
{
    if (m_Pool.empty())
        return CreateTextGUI();
    TextGUI tip = m_Pool.front();
    m_Pool.pop_front();
    // The label may still be on its way to its last place in the stack. That movement would pull
    // it away from the start.
    Tweens::Kill(tip.p_Transform);
    tip.p_Transform->setAnchoredPosition({0, m_Spos});
    return tip;
}

SystemTipGUI::TextGUI SystemTipGUI::CreateTextGUI()
{
    SceneObject& object = *SceneObject::Make("GUI_Tip_Text", transform());
    auto* text = object.AddComponent<Text>();
    text->setFont(Font::Find("Arial.ttf"));
    // Read only at creation, so a label from the pool keeps its size.
    text->setFontSize(s_FontSize);
    text->setAlignment(Anchor::MiddleCenter);
    auto* group = object.AddComponent<CanvasGroup>();
    object.AddComponent<Outline>();
    object.AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    RectTransform* rect = text->rectTransform();
    rect->setAnchorMin({0, 0.5f});
    rect->setAnchorMax({1, 0.5f});
    rect->setSizeDelta({0, 0});
    rect->setAnchoredPosition({0, m_Spos});
    return {rect, text, group};
}

void SystemTipGUI::OnFadeComplete(const TextGUI& tip, const std::string& text)
{
    m_Showings.erase(text);
    std::erase_if(m_Curr, [&](const TextGUI& shown) { return shown.p_Text == tip.p_Text; });
    m_Pool.push_back(tip);
    // Comes last, since it needs the free place in `m_Curr` and can then reuse the label just
    // returned to the pool.
    PlayTipOne();
}
