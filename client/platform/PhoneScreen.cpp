/*
 * Draws the newest alert of a simulated phone and passes the player's answer back to it. Update
 * keeps a dark shade over the game for as long as alerts are open, while OnGui draws the box and
 * its buttons. Both hold the phone only weakly between frames, so a phone that is gone simply
 * shows nothing.
 */
#include "client/platform/PhoneScreen.h"

#include "engine/device/Screen.h"
#include "engine/device/SimulatedPhone.h"
#include "engine/objects/Register.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RawImage.h"

REGISTER(PhoneScreen, Component) {}

void PhoneScreen::Update()
{
    const std::shared_ptr<SimulatedPhone> shown = phone.lock();
    const bool asks = shown && !shown->alerts.empty();
    // Built at the first alert, then only switched on and off.
    if (asks && !m_shade)
    {
        m_shade = SceneObject::Make("shade", transform());
        auto* canvas = m_shade->AddComponent<Canvas>();
        canvas->setSortingOrder(30'000);
        // Lets the shade catch the input meant for what lies behind it.
        m_shade->AddComponent<GraphicRaycaster>();
        auto* dark = SceneObject::Make("dark", m_shade->transform())->AddComponent<RawImage>();
        dark->setColor({0, 0, 0, 0.5f});
        // Anchors in opposite corners and no extra size stretch the shade over its whole parent.
        dark->rectTransform()->setAnchorMin({0, 0});
        dark->rectTransform()->setAnchorMax({1, 1});
        dark->rectTransform()->setSizeDelta({0, 0});
    }
    if (m_shade)
        m_shade->SetActive(asks);
}

/// The alert that came last, in the middle of the screen.
void PhoneScreen::OnGui()
{
    const std::shared_ptr<SimulatedPhone> shown = phone.lock();
    if (!shown || shown->alerts.empty())
        return;
    // A copy, because Press may change the list while the second button still needs its caption.
    const SimulatedPhone::Alert alert = shown->alerts.back();
    // The layout is designed for a height of 720. At 1920 x 1080 the unit is 1.5, so the box is
    // 780 wide and starts at x = 570.
    const float unit = static_cast<float>(Screen::height()) / 720;
    const Rect box(static_cast<float>(Screen::width()) / 2 - 260 * unit, 240 * unit, 520 * unit, 220 * unit);
    GuiStyle text = Gui::labelStyle(), button = Gui::buttonStyle();
    text.fontSize = button.fontSize = static_cast<int>(22 * unit);
    text.alignment = GuiAlignment::MiddleCenter;
    const Color before = std::exchange(Gui::contentColor, Color(0.15f, 0.16f, 0.18f, 1));
    Gui::Image(box, m_white);
    Gui::contentColor = before;
    Gui::Label({box.x, box.y + 10 * unit, box.width, 40 * unit}, alert.title, text);
    Gui::Label({box.x + 20 * unit, box.y + 50 * unit, box.width - 40 * unit, 90 * unit}, alert.message, text);
    // An alert without a caption for one side gets no button there.
    auto press = [&](float x, const std::string& caption)
    {
        if (!caption.empty() &&
            Gui::Button({box.x + x * unit, box.y + 150 * unit, 230 * unit, 50 * unit}, caption, button))
            shown->Press(caption);
    };
    press(20, alert.negative);
    press(270, alert.positive);
}
