/*
 * The manager finds a style by its name and a point by the entity's id, and the style then makes a
 * text that starts at this point. The fight's tick drives everything: it calls the manager, which
 * steps each style, which moves and fades its texts until they end or lose their point. An ended
 * text is destroyed and replaced in the style's pool by a fresh copy, which later texts reuse.
 * Start has to run first, since it collects the styles and makes the manager known to the tick.
 */
#include "client/fight/texts/Ft_HUDText.h"

#include "client/assets/ObjectLoad.h"
#include "client/core/EngineExtension.h"
#include "client/core/XCamera.h"
#include "client/fight/texts/EntityHead.h"
#include "client/fight/texts/TextTemplates.h"
#include "client/fight/tick/FightProgram.h"
#include "client/gui/images/CanvasExtension.h"
#include "engine/io/Text.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using VIrad::Fight::Util::FtTime;
using VIrad::Scene::EntityHeadBarBones;

// Single text

REGISTER(Ft_Text, Component)
{
    c.WriteOnly<&Ft_Text::setVisible>("visible");
    c.Operation<&Ft_Text::DoReset>("DoReset");
    c.Operation<&Ft_Text::Rparent>("Rparent");
}

void Ft_Text::OnCreate()
{
    m_Text = sceneObject()->GetComponent<XGUI::XTextMesh>();
    anim = sceneObject()->GetComponent<ClipPlayer>();
    layoutRoot = EngineExtension::TryAddComponent<CanvasGroup>(*sceneObject());
    layoutRoot->setInteractable(false);
    // A text over the interface must not catch clicks meant for what lies below.
    layoutRoot->blocksRaycasts = false;
    if (m_Text)
        m_Text->setAlignment(Anchor::MiddleCenter);
}

RectTransform* Ft_Text::Rparent() const
{
    return dynamic_cast<RectTransform*>(transform()->parent());
}

void Ft_Text::setVisible(bool visible)
{
    constexpr Vector3 c_away(0, 20000, 0);
    // Move asks for visibility in each step; without this test the clip would start again every
    // time.
    if (std::exchange(bVisible, visible) == visible)
        return;
    if (anim && visible)
        anim->Play();
    else if (anim)
        anim->Stop();
    // A text that becomes visible gets no position here, since Move places it in the same step.
    if (!visible)
        transform()->setPosition(c_away);
    else if (!sceneObject()->activeSelf())
        sceneObject()->SetActive(true);
}

void Ft_Text::DoReset()
{
    // Move ends a text that has no anchor, so a reset text needs a new one before it is stepped.
    anchor = nullptr;
    belongKey.clear();
    if (layoutRoot) // null until it is shown
        layoutRoot->alpha = 1;
}

// Text style

REGISTER(Ft_HUDText, Component)
{
    using T = Ft_HUDText;
    c.Field<&T::nName>("nName");
    c.Field<&T::fontPrefabName>("fontPrefabName");
    c.Field<&T::speedCurve>("speedCurve");
    c.Field<&T::floatSpeed>("floatSpeed");
    c.Field<&T::followsAnchor>("fllowTarget");
    c.Field<&T::offsetFrom>("Offset");
    c.Field<&T::offsetTo>("OffsetB");
    c.Field<&T::fadeDelay>("FadeDelayTime");
    c.Field<&T::fadeSpeed>("FadeSpeed");
    c.Field<&T::fontSize>("fontSize");
    c.Field<&T::quickness>("yAcceleration");
    c.Field<&T::quicknessGrowth>("yAccelerationScaleFactor");
    c.Field<&T::maxAside>("offSetmovX");
    c.Field<&T::maxUp>("offSetmovY");
    c.Field<&T::destroyTime>("destroyTime");
    c.Field<&T::AutoDirection>("AutoDirection");
    c.Field<&T::MCamera>("MCamera", Marks::Content);
    c.Field<&T::moveSpeed>("moveSpeed");
    c.Unused({"parentTransfrom", "UiCamera"});
    c.Property<&T::SceneCamera, &T::setSceneCamera>("SceneCamera");
    c.Operation<&T::Create>("Create", {1.0, std::int64_t(1), std::string()});
    c.Operation<&T::UpdateEx>("UpdateEx");
    c.Operation<&T::UpdatePool>("UpdatePool");
    c.Operation<&T::Hide>("Hide");
    c.Operation<&T::Show>("Show");
    c.Operation<&T::CleanAll>("CleanAll");
}

Camera* Ft_HUDText::SceneCamera()
{
    // The main camera is remembered once found, and looked up again when it is gone.
    if (!MCamera)
        MCamera = XCamera::mainCamera();
    return MCamera;
}

Ft_Text* Ft_HUDText::GetMTextObj()
{
    while (!loopPool.empty())
    {
        const Ref<Ft_Text> parked = loopPool.front();
        loopPool.erase(loopPool.begin());
        // The template's name can change while copies are parked, so each copy is compared with
        // the current one.
        if (parked && parked->m_path == fontPrefabName)
            return parked;
        if (parked)
            ::Destroy(parked->sceneObject()); // of another template
    }
    return Make(fontPrefabName);
}

Ft_Text* Ft_HUDText::Make(const std::string& path)
{
    SceneObject* made = TextTemplates::Copy(path);
    // The caller drops the text in this case; it is not shown later when the template has arrived.
    if (!made)
        return nullptr; // it is loading
    // Create uses the text mesh without a test, so a copy that lacks one must not get past here.
    if (!made->GetComponent<XGUI::XTextMesh>())
    {
        Log::Warning(Format("{0} has no XGUI::XTextMesh, so {1} shows no texts", path, nName));
        ::Destroy(made);
        return nullptr;
    }
    made->transform()->SetParent(transform(), false);
    auto* text = EngineExtension::TryAddComponent<Ft_Text>(*made);
    text->m_path = path;
    return text;
}

void Ft_HUDText::DeathOne(Ft_Text& text)
{
    text.setVisible(false);
    ::Destroy(text.sceneObject());
    // The pool gets a fresh copy, which no style or script has changed.
    Ft_Text* fresh = isActiveAndEnabled() ? Make(text.m_path) : nullptr;
    // Nothing is parked while the style is inactive or no copy can be made; GetMTextObj tries
    // again for the next text.
    if (!fresh)
        return;
    fresh->setVisible(false);
    fresh->poolTime = FtTime::time;
    loopPool.emplace_back(fresh);
}

void Ft_HUDText::CleanAll()
{
    // CleanAll also hides the style: while this is set, Create makes no texts and UpdateEx moves
    // none.
    isHide = true;
    // The list is emptied first, and the loop runs over what it held.
    for (const Ref<Ft_Text>& text : std::exchange(texts, {}))
        if (text)
            DeathOne(*text);
}

void Ft_HUDText::Create(const std::string& text, Transform* trans, float fontRatio, std::int32_t movement,
                        const std::string& belone)
{
    // In each of these cases the text is dropped, not queued. A null point is usual: it is what an
    // unknown entity id gives.
    Ft_Text* made = isHide || !trans || !isActiveAndEnabled() ? nullptr : GetMTextObj();
    if (!made)
        return;
    // Has to come before the key and the point are set, since it clears both.
    made->DoReset();
    // The text waits out of sight until Move finds that its start time has come.
    made->setVisible(false);
    made->belongKey = belone;
    made->Begin(*this, trans, static_cast<XGUI::FloatDirection>(movement), FtTime::time);
    made->m_Text->setFontSize(SizeOf(fontRatio));
    made->m_Text->setText(text);
    texts.emplace_back(made);
}

void Ft_HUDText::UpdateEx(float deltaTime, float time)
{
    const Camera* eye = isHide || texts.empty() ? nullptr : SceneCamera();
    if (!eye)
        return;
    // DeathOne runs while the list is being filtered, so it may change the pool but must not touch
    // this list.
    std::erase_if(texts,
                  [&](const Ref<Ft_Text>& text)
                  {
                      if (text && Move(*text, deltaTime, time, *eye))
                          return false;
                      if (text)
                          DeathOne(*text);
                      return true;
                  });
}

// False means that the text has ended and UpdateEx has to remove it. A text that still waits for
// its start gives true and is left as it is.
bool Ft_HUDText::Move(Ft_Text& text, float deltaTime, float time, const Camera& eye)
{
    if (!text.anchor)
        return false;
    if (time < static_cast<float>(text.startTime))
        return true;
    text.setVisible(true);
    const bool shows = text.Fade(*this, deltaTime, time);
    // Written before the result is tested, so the last step also shows its alpha.
    text.layoutRoot->alpha = text.alpha;
    if (!shows)
        return false;

    text.Move(text.StepOf(*this, deltaTime, time));
    RectTransform* parent = text.Rparent();
    // Without such a parent there is no plane to place the text in; it keeps its position but
    // still fades and ends.
    if (!parent)
        return true;
    // The offset is added in the scene, so perspective acts on it. The way is added after the
    // conversion, in units of the parent, and is equally long at any distance.
    const Vector3 from = text.Origin(*this) + text.offset;
    const Vector3 place =
        CanvasExtension::GetWorldPointToLocalPoint(*parent, from, const_cast<Camera*>(&eye)) +
        Vector3(text.way, 0);
    // A point that cannot be projected may give infinite or undefined numbers; the text then keeps
    // its last place.
    if (IsFinite(place))
        text.transform()->setLocalPosition({place.x, place.y, 0});
    return true;
}

void Ft_HUDText::UpdatePool(float, float time)
{
    // The pool shrinks only while the style shows no text, and by one entry a call. The front is
    // the longest parked, so if it is too young the others are too. An entry whose object is gone
    // does not have to wait.
    if (!texts.empty() || loopPool.empty() ||
        (loopPool.front() && time - loopPool.front()->poolTime < static_cast<double>(destroyTime)))
        return;
    if (loopPool.front())
        ::Destroy(loopPool.front()->sceneObject());
    loopPool.erase(loopPool.begin());
}

// Manager of all styles

REGISTER(Ft_HUDTextManager, Component)
{
    using M = Ft_HUDTextManager;
    c.Static<&M::instance>("instance");
    c.Field<&M::isEnable>("isEnable");
    c.Property<&M::totalHUDTexts>("totalHUDTexts");
    c.Operation<&M::Create>("Create", {1.0, std::int64_t(1), std::string()});
    c.Operation<&M::autoDirection>("autoDirection");
    c.Operation<&M::SetCamera>("SetCamera");
    c.Operation<&M::Show>("Show");
    c.Operation<&M::Hide>("Hide");
    c.Operation<&M::UpdateEx>("UpdateEx");
}

// The fight's tick steps the texts.
static const AtStart s_stepped = []
{
    VIrad::Fight::FightProgram::s_stepTexts = [](float deltaTime, float time)
    {
        // Tested at each tick, since the tick can run before a manager has started.
        if (Ft_HUDTextManager::instance)
            Ft_HUDTextManager::instance->UpdateEx(deltaTime, time);
    };
};

void Ft_HUDTextManager::Start()
{
    m_totalHUDTexts.clear();
    // Inactive styles are included. A style that is added later stays unknown until Start runs
    // again.
    sceneObject()->ForEachInChildren<Ft_HUDText>(true, [&](Ft_HUDText& style)
                                                 { m_totalHUDTexts.emplace_back(&style); });
    // The manager that started last receives the ticks.
    instance = Ref(this);
}

Ft_HUDText* Ft_HUDTextManager::Find(const std::string& nName) const
{
    // Searched from the back: of two styles with the same name, the one collected later counts.
    const auto found =
        std::ranges::find_if(m_totalHUDTexts.rbegin(), m_totalHUDTexts.rend(),
                             [&](const Ref<Ft_HUDText>& style) { return style && style->nName == nName; });
    return found == m_totalHUDTexts.rend() ? nullptr : found->get();
}

void Ft_HUDTextManager::Create(const std::string& nName, const std::string& text,
                               const std::string& combineID, float fontRatio, std::int32_t movement,
                               const std::string& belone)
{
    // An unknown style name is ignored without a message.
    if (Ft_HUDText* style = Find(nName))
        style->Create(text, EntityHeadBarBones::GetBone(combineID), fontRatio, movement, belone);
}

bool Ft_HUDTextManager::autoDirection(const std::string& nName) const
{
    const Ft_HUDText* style = Find(nName);
    return style && style->AutoDirection;
}

void Ft_HUDTextManager::SetCamera(Camera* camera)
{
    for (const Ref<Ft_HUDText>& style : m_totalHUDTexts)
        if (style)
            style->setSceneCamera(camera);
}

void Ft_HUDTextManager::Show()
{
    for (const Ref<Ft_HUDText>& style : m_totalHUDTexts)
        if (style)
            style->Show();
}

void Ft_HUDTextManager::Hide()
{
    for (const Ref<Ft_HUDText>& style : m_totalHUDTexts)
        if (style)
            style->Hide();
}

void Ft_HUDTextManager::UpdateEx(float deltaTime, float time)
{
    // While this is off, texts stand still and the pools keep their copies.
    if (!isEnable)
        return;
    for (const Ref<Ft_HUDText>& style : m_totalHUDTexts)
    {
        if (!style)
            continue;
        style->UpdateEx(deltaTime, time);
        // Texts move at each tick, but the pools are looked at in every fifth frame only. Ten
        // copies that are old enough thus take about 50 frames to go.
        if (FtTime::frameCount % 5 == 0)
            style->UpdatePool(deltaTime, time);
    }
}
