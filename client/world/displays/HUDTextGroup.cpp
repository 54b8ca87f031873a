#include "client/world/displays/HUDTextGroup.h"

#include "client/assets/ObjectLoad.h"
#include "client/core/XLogger.h"
#include "client/gui/images/CanvasExtension.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

using namespace RirUdero;
using Direction = HUDTextGroup::Direction;

REGISTER(HUDFloatRoot, Component)
{
    c.Field<&HUDFloatRoot::actives>("actives");
    c.Field<&HUDFloatRoot::defaultSource>("defaultSource");
}

REGISTER_ENUM(HUDTextGroup::Direction)
{
    c.Value("Up", Direction::Up);
    c.Value("Down", Direction::Down);
    c.Value("Left", Direction::Left);
    c.Value("Right", Direction::Right);
    c.Value("LeftUp", Direction::LeftUp);
    c.Value("RightUp", Direction::RightUp);
    c.Value("LeftDown", Direction::LeftDown);
    c.Value("RightDown", Direction::RightDown);
}

REGISTER(HUDTextGroup, Component)
{
    using G = HUDTextGroup;
    c.Field<&G::destroyTime>("destroyTime");
    c.Field<&G::speedCurve>("speedCurve");
    c.Field<&G::scaleCurve>("scaleCurve");
    c.Field<&G::xOffsetCurve>("xOffsetCurve");
    c.Field<&G::className>("className");
    c.Field<&G::fllowTarget>("fllowTarget");
    c.Field<&G::offsetS>("offsetS");
    c.Field<&G::offsetE>("offsetE");
    c.Field<&G::fadeDelayTime>("fadeDelayTime");
    c.Field<&G::fadeSpeed>("fadeSpeed");
    c.Field<&G::floatSpeed>("floatSpeed");
    c.Field<&G::autoDirection>("autoDirection");
    c.Field<&G::direction>("direction");
    c.Field<&G::fontSize>("fontSize");
    c.Field<&G::fontColor>("fontColor");
    c.Field<&G::fontColor2>("fontColor2");
    c.Field<&G::yAcceleration>("yAcceleration");
    c.Field<&G::yAccelerationScaleFactor>("yAccelerationScaleFactor");
    c.Field<&G::offSetmovX>("offSetmovX");
    c.Field<&G::offSetmovY>("offSetmovY");
    c.Field<&G::hudFloatRoot>("hudFloatRoot");
    c.Field<&G::SpriteAsset>("SpriteAsset");
    c.Unused({"moveSpeed"});
    c.Operation<[](G& group, const std::string& text, Transform* anchor, float fontRatio, std::int32_t,
                   std::int32_t cameraIdx) { group.Create(text, anchor, fontRatio, cameraIdx); }>("Create");
    c.Operation<&G::XUpdate>("XUpdate");
}

// The texts.

HUDTextObject::HUDTextObject(SceneObject* instance) : text(instance->GetComponent<XGUI::XTextMesh>())
{
    if (!text)
        return;
    text->setMaskable(false);
    text->setTintAllSprites(true);
}

Ref<HUDTextObject> HUDFloatRoot::GetTextObject()
{
    Ref<HUDTextObject> taken;
    while (!m_AllTextObjectPool.empty() && !(taken && taken->text)) // some may have ended with their parent
    {
        taken = m_AllTextObjectPool.front();
        m_AllTextObjectPool.erase(m_AllTextObjectPool.begin());
    }
    if (!(taken && taken->text) && defaultSource)
        taken = New<HUDTextObject>(Instantiate(defaultSource, actives));
    if (!taken || !taken->text)
        return nullptr;
    taken->text->transform()->SetAsLastSibling();
    return taken;
}

void HUDFloatRoot::RecycleTextObject(Ref<HUDTextObject> text)
{
    constexpr Vector3 c_away(-30000, 0, 0);
    text->fllowTarget = nullptr;
    text->text->transform()->setLocalPosition(c_away);
    m_AllTextObjectPool.push_back(std::move(text));
}

void HUDTextGroup::OnCreate()
{
    for (const Transform* above = transform(); above && !hudFloatRoot; above = above->parent())
        hudFloatRoot = above->sceneObject()->GetComponent<HUDFloatRoot>();
}

void HUDTextGroup::Create(const std::string& text, Transform* anchor, float fontRatio, std::int32_t cameraIdx)
{
    const Ref<HUDTextObject> made = isActiveAndEnabled() && hudFloatRoot ? hudFloatRoot->GetTextObject() : nullptr;
    if (!made)
        return;
    const auto factor = [](float most) { return most == 1 ? 1 : Random::Range(1.0f, most); };
    made->fllowTarget = anchor;
    made->startPos = anchor ? anchor->position() : c_zero;
    made->direction = direction;
    made->yquickness = yAcceleration;
    made->yquicknessScaleFactor = yAccelerationScaleFactor;
    made->cameraIdx = cameraIdx;
    for (int axis = 0; axis < 3; ++axis)
        made->offset[axis] = Random::Range(offsetS[axis], offsetE[axis]);
    made->countervail = Vector2(0);
    made->movX = factor(offSetmovX);
    made->movY = factor(offSetmovY);
    made->startTime = static_cast<float>(Clock::gameTime());

    XGUI::XTextMesh& shown = *made->text;
    shown.rectTransform()->setAnchoredPosition(Vector2(0));
    shown.setFontSize(std::nearbyint(static_cast<float>(fontSize) * fontRatio));
    shown.setText(text);
    if (SpriteAsset)
        shown.setSpriteAsset(SpriteAsset);
    const bool isPlain = fontColor2 == Color(0, 0, 0, 1);
    shown.setColor(isPlain ? fontColor : c_white);
    shown.setUseSpriteGradient(!isPlain);
    if (!isPlain)
    {
        shown.setSpriteTopColor(fontColor);
        shown.setSpriteBottomColor(fontColor2);
    }
    shown.setAlpha(1);
    m_ActivedList.push_back(made);
}

// Each frame.

void HUDTextGroup::XUpdate(float deltaTime, float time)
{
    if (!isActiveAndEnabled())
        return;
    for (std::size_t i = m_ActivedList.size(); i-- > 0;)
    {
        const Ref<HUDTextObject> text = m_ActivedList[i];
        if (text->text && Move(*text, deltaTime, time))
            continue;
        m_ActivedList.erase(m_ActivedList.begin() + std::ptrdiff_t(i));
        if (text->text)
            hudFloatRoot->RecycleTextObject(text);
    }
}

bool HUDTextGroup::Move(HUDTextObject& text, float deltaTime, float time)
{
    constexpr float c_gone = 0.1f;
    const float age = time - text.startTime;
    if (age < 0)
        return true;
    if (age > fadeDelayTime)
        text.text->setAlpha(text.text->alpha() - fadeSpeed * 0.01f * deltaTime);
    if (text.text->alpha() <= c_gone)
        return false;

    text.yquickness += text.yquicknessScaleFactor * deltaTime;
    const float speed = speedCurve.Evaluate(age) * floatSpeed * deltaTime * 0.25f;
    const Vector3 from = fllowTarget && text.fllowTarget ? text.fllowTarget->position() : text.startPos;
    const std::vector<Ref<Camera>>& cameras = GMEntityManager::camerasHUD;
    const bool isSlot = text.cameraIdx >= 0 && text.cameraIdx < std::ssize(cameras);
    const auto place = Vector2(CanvasExtension::GetWorldPointToLocalPoint(
        *static_cast<RectTransform*>(transform()), from,
        isSlot ? cameras[std::size_t(text.cameraIdx)].get() : nullptr));
    Vector3 offset = text.offset;
    text.countervail += Step(text, place, speed, xOffsetCurve.Evaluate(age), offset);
    const Vector2 at = place + Vector2(offset) + text.countervail;
    if (std::isfinite(at.x) && std::isfinite(at.y))
        text.text->transform()->setLocalPosition({at, 0});
    text.text->transform()->setLocalScale(Vector3(scaleCurve.Evaluate(age)));
    return true;
}

Vector2 HUDTextGroup::WayOf(Direction direction)
{
    switch (direction)
    {
    case Direction::Up:
        return {0, 1};
    case Direction::Down:
        return {0, -1};
    case Direction::Left:
        return {-1, 0};
    case Direction::Right:
        return {1, 0};
    case Direction::LeftUp:
        return {-1, 1};
    case Direction::RightUp:
        return {1, 1};
    case Direction::LeftDown:
        return {-1, -1};
    case Direction::RightDown:
        return {1, -1};
    }
    return Vector2(0);
}

Vector2 HUDTextGroup::Step(HUDTextObject& text, Vector2 place, float speed, float aside, Vector3& offset) const
{
    if (autoDirection)
    {
        constexpr std::pair<Direction, Direction> c_sides[] = {{Direction::Left, Direction::Right},
                                                               {Direction::LeftUp, Direction::RightUp},
                                                               {Direction::LeftDown, Direction::RightDown}};
        for (const auto& [left, right] : c_sides)
            if (text.direction == left || text.direction == right)
                text.direction = place.x > 0 ? right : left;
        if (WayOf(text.direction).x < 0)
            offset.x = -offset.x;
    }
    if (text.direction == Direction::Right) // rises a little, and goes aside only by the curve
        return {aside, text.movY * speed};
    return WayOf(text.direction) * Vector2(aside + text.movX * speed, text.yquickness * text.movY * speed);
}

// The manager's side.

static State<Ref<Transform>> s_floats; ///< the instance with all groups
static State<std::vector<Ref<HUDTextGroup>>> s_groups;
static State<std::int32_t> s_layer;
static State<Ref<Counted>> s_floatsLoad;

namespace
{
struct FloatsLoad : Counted
{
    AssetManagement::ObjectLoad load{this};
};
} // namespace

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
    if (s_floats || s_floatsLoad)
        return;
    const Ref<FloatsLoad> loading = New<FloatsLoad>();
    s_floatsLoad = Ref<Counted>(loading);
    loading->load.Start(
        {.name = assetName, .parent = parent},
        [load = loading.get()](SceneObject* instance)
        {
            const std::string error = load->load.error();
            s_floatsLoad = nullptr;
            if (!instance)
                return XLogger::ERROR_Format("GMEntityManager.InitializeHUDFloat 实体飘字初始化失败 {0}", error);
            s_groups.clear();
            instance->ForEachInChildren<HUDTextGroup>(
                false, [](HUDTextGroup& group) { s_groups.emplace_back(&group); });
            s_layer = 0;
            s_floats = Ref(instance->transform());
        });
}

void GMEntityManager::HUDFloat_Create(std::int32_t idx, const std::string& text, std::int32_t entityId,
                                      float fontRatio, std::int32_t, std::int32_t cameraIdx)
{
    const GMEntity* entity = GetEntity(entityId);
    if (!s_floats || !entity || idx < 0 || idx >= std::ssize(s_groups.stored()) || cameraIdx != s_layer)
        return;
    Transform* anchor =
        entity->Utility_GetBoneByPartEx(-1, defaultHUDFloatBoneName, fallbackHUDFloatBoneName, true);
    if (HUDTextGroup* group = s_groups.stored()[std::size_t(idx)])
        group->Create(text, anchor ? anchor : entity->transform(), fontRatio, cameraIdx);
}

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
    for (const Ref<HUDTextGroup>& group : s_groups.stored())
        if (group)
            group->XUpdate(static_cast<float>(Clock::deltaTime()), static_cast<float>(Clock::gameTime()));
}
