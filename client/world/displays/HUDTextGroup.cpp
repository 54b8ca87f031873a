/*
 * Shows short texts that float away from entities and fade. HUDFloat_Initialize loads one instance
 * of a template and collects its groups; HUDFloat_Create then picks a group by index and an anchor
 * on the entity. The group takes a text from the pool of its root, styles it and keeps it in its
 * active list. HUDFloat_Update moves the texts in each frame, and a text that has faded is
 * replaced by a fresh copy in the pool. Until the template is loaded, requests for texts are
 * dropped.
 */
#include "client/world/displays/HUDTextGroup.h"

#include "client/assets/ObjectLoad.h"
#include "client/core/XLogger.h"
#include "client/gui/base/FindShownWith.h"
#include "client/gui/images/CanvasExtension.h"
#include "client/world/displays/HUDObject.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;
using Direction = HUDTextGroup::Direction;

REGISTER(HUDFloatRoot, Component)
{
    c.Field<&HUDFloatRoot::actives>("actives");
    c.Field<&HUDFloatRoot::defaultSource>("defaultSource");
}

REGISTER(HUDFloatRootTest, Component)
{
    c.Unused({"str", "dir", "autoPlay", "autoPlayInterval"});
}

REGISTER(HUDTextGroup, Component)
{
    using G = HUDTextGroup;
    c.Field<&G::destroyTime>("destroyTime");
    c.Field<&G::speedCurve>("speedCurve");
    c.Field<&G::scaleCurve>("scaleCurve");
    c.Field<&G::xOffsetCurve>("xOffsetCurve");
    c.Field<&G::className>("className");
    c.Field<&G::followsAnchor>("fllowTarget");
    c.Field<&G::offsetFrom>("offsetS");
    c.Field<&G::offsetTo>("offsetE");
    c.Field<&G::fadeDelay>("fadeDelayTime");
    c.Field<&G::fadeSpeed>("fadeSpeed");
    c.Field<&G::floatSpeed>("floatSpeed");
    c.Field<&G::autoDirection>("autoDirection");
    c.Field<&G::direction>("direction");
    c.Field<&G::fontSize>("fontSize");
    c.Field<&G::fontColor>("fontColor");
    c.Field<&G::fontColor2>("fontColor2");
    c.Field<&G::quickness>("yAcceleration");
    c.Field<&G::quicknessGrowth>("yAccelerationScaleFactor");
    c.Field<&G::maxAside>("offSetmovX");
    c.Field<&G::maxUp>("offSetmovY");
    c.Field<&G::hudFloatRoot>("hudFloatRoot");
    c.Field<&G::SpriteAsset>("SpriteAsset");
    c.Field<&G::moveSpeed>("moveSpeed");
    // The fourth argument is accepted from scripts and ignored.
    c.Operation<[](G& group, const std::string& text, Transform* anchor, float fontRatio, std::int32_t,
                   std::int32_t cameraIdx) { group.Create(text, anchor, fontRatio, cameraIdx); }>("Create");
    c.Operation<&G::XUpdate>("XUpdate");
}

// Texts

HUDTextObject::HUDTextObject(SceneObject* instance) : text(instance->GetComponent<XGUI::XTextMesh>())
{
    // The text stays null when the instance has no such component, so users of the object check it
    // first.
    if (!text)
        return;
    // Masks of the interface around the text do not clip it.
    text->setMaskable(false);
    text->setTintAllSprites(true);
}

Ref<HUDTextObject> HUDFloatRoot::MakeTextObject() const
{
    // Templates need a text, and must not contain the copies, whose number would double with each copy.
    if (!defaultSource || !defaultSource->GetComponent<XGUI::XTextMesh>() ||
        (actives && actives->IsChildOf(defaultSource->transform())))
        return nullptr;
    return New<HUDTextObject>(Instantiate(defaultSource, actives));
}

// Takes the oldest pooled text, dropping entries whose text was destroyed, and makes a new one
// when the pool has run out. Returns null if the template cannot be copied.
Ref<HUDTextObject> HUDFloatRoot::GetTextObject()
{
    Ref<HUDTextObject> taken;
    while (!m_AllTextObjectPool.empty() && !(taken && taken->text)) // texts may have been destroyed
    {
        taken = m_AllTextObjectPool.front();
        m_AllTextObjectPool.erase(m_AllTextObjectPool.begin());
    }
    if (!taken || !taken->text)
        taken = MakeTextObject();
    if (!taken || !taken->text)
        return nullptr;
    // The newest text covers the older ones.
    taken->text->transform()->SetAsLastSibling();
    return taken;
}

// Expects an object whose text still exists. Pooled copies stay active, so it is their position
// far aside that keeps them out of view. One copy comes in for each text that ends, which lets the
// pool grow to the number of texts once shown together.
void HUDFloatRoot::RecycleTextObject(const Ref<HUDTextObject>& text)
{
    constexpr Vector3 c_away(-30000, 0, 0);
    text->text->transform()->setLocalPosition(c_away);
    Destroy(text->text->sceneObject());
    // A fresh copy replaces the text in the pool, without changes by styles and scripts.
    const Ref<HUDTextObject> fresh = MakeTextObject();
    if (!fresh || !fresh->text)
        return;
    fresh->text->transform()->setLocalPosition(c_away);
    m_AllTextObjectPool.push_back(fresh);
}

void HUDTextGroup::OnCreate()
{
    // A root that is already assigned wins; otherwise the search starts at the group's own object
    // and stops at the nearest root above.
    for (const Transform* above = transform(); above && !hudFloatRoot; above = above->parent())
        hudFloatRoot = above->sceneObject()->GetComponent<HUDFloatRoot>();
}

void HUDTextGroup::Create(const std::string& text, Transform* anchor, float fontRatio, std::int32_t cameraIdx)
{
    // An inactive group, a missing root or an unusable template drops the text without a message.
    const Ref<HUDTextObject> made =
        isActiveAndEnabled() && hudFloatRoot ? hudFloatRoot->GetTextObject() : nullptr;
    if (!made)
        return;
    // The text gets a direction of its own, because Step may switch its side without touching the
    // group's setting.
    made->Begin(*this, anchor, direction, Clock::gameTime());
    made->cameraIdx = cameraIdx;

    XGUI::XTextMesh& shown = *made->text;
    shown.rectTransform()->setAnchoredPosition(Vector2(0));
    shown.setFontSize(SizeOf(fontRatio));
    shown.setText(text);
    if (SpriteAsset)
        shown.setSpriteAsset(SpriteAsset);
    // Opaque black as the second colour stands for no gradient, and the text then has fontColor
    // throughout. With another second colour the base is white, which leaves the two gradient
    // colours unchanged.
    const bool isPlain = fontColor2 == Color(0, 0, 0, 1);
    shown.setColor(isPlain ? fontColor : c_white);
    shown.setUseSpriteGradient(!isPlain);
    if (!isPlain)
    {
        shown.setSpriteTopColor(fontColor);
        shown.setSpriteBottomColor(fontColor2);
    }
    // Comes after setColor, so that the text starts opaque whatever the alpha of fontColor.
    shown.setAlpha(1);
    m_ActivedList.push_back(made);
}

// Frame update

void HUDTextGroup::XUpdate(float deltaTime, float time)
{
    // Texts of an inactive group stay in the list unmoved, but they go on ageing, since age is
    // measured from the start time.
    if (!isActiveAndEnabled())
        return;
    // Runs backwards, so that erasing an entry shifts just those already handled.
    for (std::size_t i = m_ActivedList.size(); i-- > 0;)
    {
        // The copied reference keeps the text alive between its removal from the list and its
        // recycling.
        const Ref<HUDTextObject> text = m_ActivedList[i];
        if (text->text && Move(*text, deltaTime, time))
            continue;
        m_ActivedList.erase(m_ActivedList.begin() + std::ptrdiff_t(i));
        if (text->text && hudFloatRoot)
            hudFloatRoot->RecycleTextObject(text);
        else if (text->text)
            Destroy(text->text->sceneObject());
    }
}

// Returns false once the fade is over, which makes XUpdate remove the text.
bool HUDTextGroup::Move(HUDTextObject& text, float deltaTime, float time)
{
    const float age = time - static_cast<float>(text.startTime);
    // A text that starts later is kept as it is.
    if (age < 0)
        return true;
    if (!text.Fade(*this, deltaTime, time))
        return false;
    text.text->setAlpha(text.alpha);
    // Worked out anew in each frame, so the result follows changes of the camera. An empty slot
    // gives a null camera here, without falling back to the main camera.
    const auto place = Vector2(CanvasExtension::GetWorldPointToLocalPoint(
        *static_cast<RectTransform*>(transform()), text.Origin(*this), HUDObject::CameraOf(text.cameraIdx)));
    // A copy, because Step may mirror it; mirroring the stored offset would flip it back in the
    // next frame.
    Vector3 offset = text.offset;
    // Has to come before the sum below, since it updates both the offset and the distance covered
    // so far.
    Step(text, place, text.StepOf(*this, deltaTime, time), xOffsetCurve.Evaluate(age), offset);
    const Vector2 at = place + Vector2(offset) + text.way;
    // A position that is not finite is skipped, and the text stays where it was in the frame
    // before.
    if (std::isfinite(at.x) && std::isfinite(at.y))
        text.text->transform()->setLocalPosition({at, 0});
    text.text->transform()->setLocalScale(Vector3(scaleCurve.Evaluate(age)));
    return true;
}

void HUDTextGroup::Step(HUDTextObject& text, Vector2 place, float speed, float aside, Vector3& offset) const
{
    if (autoDirection)
    {
        constexpr std::pair<Direction, Direction> c_sides[] = {{Direction::Left, Direction::Right},
                                                               {Direction::LeftUp, Direction::RightUp},
                                                               {Direction::LeftDown, Direction::RightDown}};
        // Just sideways directions are in the table; others stay as they are. The new direction
        // belongs to the same pair as the old one, so no later pair can match again.
        for (const auto& [left, right] : c_sides)
            if (text.direction == left || text.direction == right)
            {
                // The side depends on the half of the group in which the anchor appears, with 0
                // counting as left. For an offset.x of 10, a place.x of 40 gives right and 10, and
                // a place.x of -40 gives left and -10.
                text.direction = place.x > 0 ? right : left;
                offset.x = place.x > 0 ? offset.x : -offset.x;
            }
    }
    if (text.direction == Direction::Right) // rises a little, and moves aside by the curve only
        text.way += Vector2(aside, text.paceUp * speed);
    else
        text.Move(speed, aside);
}

// Members of GMEntityManager

static State<Ref<Transform>> s_floats; ///< instance of the template with all groups
// The position in this list is the index that HUDFloat_Create takes, so the order in which the
// groups are found matters to callers.
static State<std::vector<Ref<HUDTextGroup>>> s_groups;
// Camera slot that a request has to name for its text to be shown.
static State<std::int32_t> s_layer;

namespace
{
// Gives the load a counted owner, which the static functions cannot be themselves.
struct FloatsLoad : Counted
{
    AssetManagement::ObjectLoad load{this};
};
} // namespace

static State<Ref<FloatsLoad>> s_floatsLoad;

EXTEND(GMEntityManager)
{
    using M = GMEntityManager;
    c.Static<&M::defaultHUDFloatBoneName>("defaultHUDFloatBoneName");
    c.Static<&M::fallbackHUDFloatBoneName>("fallbackHUDFloatBoneName");
    c.Property<[]() { return static_cast<bool>(s_floats.stored()); }>("isInitializeHUDFloat");
    c.Property<[]() -> const std::vector<Ref<HUDTextGroup>>& { return s_groups; }>("hudFloatgroups");
    c.Operation<&M::HUDFloat_Initialize>("HUDFloat_Initialize");
    c.Operation<&M::HUDFloat_Create>("HUDFloat_Create");
    c.Operation<&M::HUDFloat_ChangeLayer>("HUDFloat_ChangeLayer");
    c.Operation<&M::HUDFloat_Update>("HUDFloat_Update");
}

void GMEntityManager::HUDFloat_Initialize(Transform* parent, const std::string& assetName)
{
    // Once an instance is there, further calls change nothing, not even its parent;
    // HUDFloat_ChangeLayer does that.
    if (s_floats)
        return;
    if (!s_floatsLoad)
        s_floatsLoad = New<FloatsLoad>();
    AssetManagement::ObjectLoad& load = s_floatsLoad->load; // the load uses the latest parent
    load.Start({.name = assetName, .parent = parent},
               [&load](SceneObject* instance)
               {
                   // After a failure s_floats stays null, so a later call can try again.
                   if (!instance)
                       return XLogger::ERROR_Format(
                           "GMEntityManager.InitializeHUDFloat 实体飘字初始化失败 {0}", load.error());
                   // Templates made for fights have a manager of their own.
                   if (const Class* manager = Class::Find("Ft_HUDTextManager"))
                       Destroy(instance->GetComponent(*manager));
                   s_groups.clear();
                   ForEachShownWith<HUDTextGroup>(*instance,
                                                  [](HUDTextGroup& group) { s_groups.emplace_back(&group); });
                   s_layer = 0;
                   // Set after the groups are collected, because scripts and HUDFloat_Create take
                   // it as the sign that the texts are ready.
                   s_floats = Ref(instance->transform());
               });
}

void GMEntityManager::HUDFloat_Create(std::int32_t idx, const std::string& text, std::int32_t entityId,
                                      float fontRatio, std::int32_t, std::int32_t cameraIdx)
{
    const GMEntity* entity = GetEntity(entityId);
    // Requests for another layer are dropped and not queued: after a change to layer 2, a text for
    // slot 0 does not appear.
    if (!s_floats || !entity || idx < 0 || idx >= std::ssize(s_groups.stored()) || cameraIdx != s_layer)
        return;
    Transform* anchor =
        entity->Utility_GetBoneByPartEx(-1, defaultHUDFloatBoneName, fallbackHUDFloatBoneName, true);
    // Without either of the two bones, the text starts from the entity's own transform.
    if (HUDTextGroup* group = s_groups.stored()[std::size_t(idx)])
        group->Create(text, anchor ? anchor : entity->transform(), fontRatio, cameraIdx);
}

// Before the template is loaded the call has no effect, and loading starts with layer 0. Texts
// already floating keep the camera slot they were created with.
void GMEntityManager::HUDFloat_ChangeLayer(Transform* parent, std::int32_t layer)
{
    if (!s_floats)
        return;
    s_layer = layer;
    s_floats->SetParent(parent, false);
    s_floats->setLocalPosition(c_zero);
}

void GMEntityManager::HUDFloat_Update()
{
    // Game time is also what Create stores as the start, so the ages computed in Move fit
    // together.
    for (const Ref<HUDTextGroup>& group : s_groups.stored())
        if (group)
            group->XUpdate(static_cast<float>(Clock::deltaTime()), static_cast<float>(Clock::gameTime()));
}
