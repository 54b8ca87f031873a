/*
 * Create puts a text in a queue with the time at which it is due, and Update moves at most one due
 * text a frame into the visible column. There each text rises, pushes older ones up to keep the
 * gap, and fades after a second. A text that ends is destroyed, and a fresh copy of the template
 * is parked in the pool, from which the next text is taken. Times are those of the game clock.
 */
#include "client/fight/texts/Ft_ExpShow.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

// Single text

REGISTER(Ft_ExpText, Component)
{
    using T = Ft_ExpText;
    c.Property<&T::text, &T::setText>("text");
    c.WriteOnly<&T::setTopColor>("TopColor");
    c.WriteOnly<&T::setBottomColor>("bottomColor");
    c.WriteOnly<&T::setVisible>("Visible");
    c.Operation<&T::DoReset>("DoReset");
    c.Operation<&T::SetAlpha>("SetAlpha");
}

void Ft_ExpText::OnCreate()
{
    m_Text = sceneObject()->GetComponent<XGUI::XTextMesh>();
    m_rect = dynamic_cast<RectTransform*>(transform());
    m_gradientEffect = sceneObject()->GetComponent<GradientEffect>();
    anim = sceneObject()->GetComponent<ClipPlayer>();
    canvasGroup = EngineExtension::TryAddComponent<CanvasGroup>(*sceneObject());
    if (m_Text)
        m_Text->setAlignment(Anchor::MiddleCenter);
}

void Ft_ExpText::Place(Vector2 at)
{
    if (m_rect)
        m_rect->setAnchoredPosition(at);
}

void Ft_ExpText::setText(const std::string& text)
{
    if (m_Text && m_Text->text() != text)
        m_Text->setText(text);
}

// Both "#FFAA00" and "FFAA00" reach the parser as "FFAA00".
static Color ColorOf(const std::string& html)
{
    return XGUI::XTextMesh::ToColor(html.starts_with('#') ? html.substr(1) : html);
}

void Ft_ExpText::setTopColor(const std::string& html)
{
    if (m_gradientEffect)
        m_gradientEffect->setTopColor(ColorOf(html));
}

void Ft_ExpText::setBottomColor(const std::string& html)
{
    if (m_gradientEffect)
        m_gradientEffect->setBottomColor(ColorOf(html));
}

void Ft_ExpText::setVisible(bool visible)
{
    // A hidden text is only moved aside and its object stays active, so a parked one can return
    // without being switched on.
    constexpr Vector2 c_away(0, 2000);
    if (anim && visible)
        anim->Play();
    else if (anim)
        anim->Stop();
    Place(visible ? Vector2(0) : c_away);
    if (visible && !sceneObject()->activeSelf())
        sceneObject()->SetActive(true);
}

void Ft_ExpText::DoReset()
{
    setAlpha(1);
    Place(Vector2(0));
}

void Ft_ExpText::setAlpha(float alpha)
{
    if (canvasGroup) // not on an object that is about to end
        canvasGroup->alpha = alpha;
}

// Column of texts

REGISTER(Ft_ExpShow, Component)
{
    using S = Ft_ExpShow;
    c.Field<&S::m_textParent>("m_textParent");
    c.Field<&S::m_template>("m_template");
    c.Field<&S::speed>("m_speed", "speed");
    c.Field<&S::alphaSpeed>("alphaSpeed");
    c.Field<&S::spdFactorFast>("spdFactorFast");
    c.Field<&S::spdFactorNormal>("spdFactorNormal");
    c.Field<&S::spdFactorLow>("spdFactorLow");
    c.Field<&S::gap>("gap");
    c.Field<&S::_resolution>("_resolution");
    c.Operation<&S::Create>("Create", {0.2, std::string(), std::string()});
    c.Operation<&S::UpdateSpeed>("UpdateSpeed");
    c.Operation<&S::Hide>("Hide");
    c.Operation<&S::Show>("Show");
    c.Operation<&S::CleanAll>("CleanAll");
}

void Ft_ExpShow::Start()
{
    if (m_template)
        m_template->SetActive(false);
}

void Ft_ExpShow::Create(const std::string& str, float Timegap, const std::string& topColor,
                        const std::string& bottomColor)
{
    if (isHide)
        return;
    // Only waiting texts count. Three that are created at time 10 with a gap of 0.2 are due at 10,
    // 10.2 and 10.4.
    const double due = Clock::gameTime() + static_cast<double>(Waittexts.size()) * Timegap;
    Waittexts.push_back({str, topColor, bottomColor, due, nullptr});
    UpdateSpeed();
}

void Ft_ExpShow::UpdateSpeed()
{
    if (_resolution == 0)
        _resolution = 1;
    // By the texts already shown: up to 2 give 130, 3 to 5 give 145, and 6 or more give 160, each
    // times the resolution. The whole column shares this speed, so older texts change pace too.
    speed = (texts.size() >= 6  ? spdFactorFast
             : texts.size() < 3 ? spdFactorLow
                                : spdFactorNormal) *
            _resolution;
}

void Ft_ExpShow::Hide()
{
    CleanAll();
    isHide = true;
}

void Ft_ExpShow::CleanAll()
{
    for (const WaitExp& entry : std::exchange(texts, {}))
        if (entry.m_expText)
            DeathOne(*entry.m_expText);
}

Ft_ExpText* Ft_ExpShow::GetMTextObj()
{
    // The longest parked comes first; entries whose object is gone are dropped on the way.
    while (!poolList.empty())
    {
        const Ref<Ft_ExpText> parked = poolList.front();
        poolList.erase(poolList.begin());
        if (parked)
            return parked;
    }
    return Make();
}

Ft_ExpText* Ft_ExpShow::Make()
{
    if (!m_template)
        return nullptr;
    SceneObject* made = Instantiate(m_template, m_textParent);
    EngineExtension::SetParentOEx(*made->transform(), m_textParent);
    // Start has switched the template off, so its copies would stay off as well.
    made->SetActive(true);
    return EngineExtension::TryAddComponent<Ft_ExpText>(*made);
}

void Ft_ExpShow::DeathOne(Ft_ExpText& text)
{
    text.setVisible(false);
    ::Destroy(text.sceneObject());
    // The pool gets a fresh copy, without the colours of this text.
    Ft_ExpText* fresh = isActiveAndEnabled() ? Make() : nullptr;
    // An inactive column or a missing template leaves the pool as it is; GetMTextObj makes a copy
    // when one is needed.
    if (!fresh)
        return;
    fresh->setVisible(false);
    fresh->poolTime = Clock::gameTime();
    poolList.emplace_back(fresh);
}

void Ft_ExpShow::ShowNext(double now)
{
    const auto due = std::ranges::find_if(Waittexts, [&](const WaitExp& entry)
                                          { return Clock::HasCome(entry.time, now); });
    Ft_ExpText* text = due == Waittexts.end() ? nullptr : GetMTextObj();
    // Without an object the entry stays in the queue and is tried again in the next frame.
    if (!text)
        return;
    text->setText(due->text);
    // An empty colour leaves that of the template, which works because the pool holds unchanged
    // copies.
    if (!due->topColor.empty())
        text->setTopColor(due->topColor);
    if (!due->bottomColor.empty())
        text->setBottomColor(due->bottomColor);
    text->DoReset();
    text->setVisible(true);
    // From here on the time means when the text appeared; Update counts the full second from it.
    due->time = now;
    due->m_expText = text;
    // Added at the end, which keeps the oldest first, as the spacing in Update requires.
    texts.push_back(std::move(*due));
    Waittexts.erase(due);
}

void Ft_ExpShow::Update()
{
    constexpr double c_keptSeconds = 30, c_fullSeconds = 1;
    constexpr float c_gone = 0.6f;
    const double now = Clock::gameTime();
    if (Clock::frameCount() % 9 == 0)
        std::erase_if(poolList,
                      [&](const Ref<Ft_ExpText>& text)
                      {
                          const bool isOld = text && now - text->poolTime > c_keptSeconds;
                          if (isOld)
                              ::Destroy(text->sceneObject());
                          return isOld || !text;
                      });
    ShowNext(now);
    const auto deltaTime = static_cast<float>(Clock::deltaTime());
    // From the newest to the oldest, so that a push travels through the column in one frame and
    // erasing does not shift entries still to come. With a gap of 30, places 20, 10 and 0 become
    // 60, 30 and 0, before the texts' own rise.
    for (std::size_t i = texts.size(); i-- > 0;)
    {
        Ft_ExpText* text = texts[i].m_expText;
        if (text && i > 0 && texts[i - 1].m_expText)
        {
            const float between = texts[i - 1].m_expText->place().y - text->place().y;
            if (between < gap)
                texts[i - 1].m_expText->Raise(gap - between);
        }
        // At an alphaSpeed of 100 alpha falls by 1 a second. It reaches 0.6 after 0.4 seconds of
        // fading, so a text lasts about 1.4 seconds.
        if (text && now - texts[i].time > c_fullSeconds)
            text->SetAlpha(alphaSpeed * 0.01f * deltaTime);
        if (text && text->alpha() > c_gone)
        {
            text->Raise(speed * deltaTime);
            continue;
        }
        // Reached by faded texts and by entries whose object is gone; the latter have nothing to
        // destroy.
        texts.erase(texts.begin() + std::ptrdiff_t(i));
        if (text)
            DeathOne(*text);
    }
}
