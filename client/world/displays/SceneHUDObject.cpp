/*
 * Shows a display at a place of the scene and draws a line with an outline between two points.
 * Load requests the template and both line materials; Update then fades and places the display
 * while it has a target. The line objects are made on first request and get their material from
 * whichever comes later, the object or the load. ReleasePool clears the state and fades out, and
 * Init stops that fade and shows the object again.
 */
#include "client/world/displays/SceneHUDObject.h"

#include "client/world/entities/GMEntityManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace RirUdero;

REGISTER(SceneHUDObject, HUDObject)
{
    using S = SceneHUDObject;
    c.Constructor<std::string, std::int32_t, std::int32_t, std::int32_t>();
    c.Field<&S::uid>("uid");
    // Fields that the manager sets for displays over heads; here, scripts set them.
    c.Field<&S::enabledNullOffset>("enabledNullOffset");
    c.Field<&S::delayShowTime>("delayShowTime");
    c.Field<&S::assetName>("assetName");
    c.Field<&S::isNeedLoad>("isNeedLoad");
    c.Field<&S::type>("type");
    c.Field<&S::guid>("guid");
    c.Operation<&S::Init>("Init");
    c.Operation<&S::ReleasePool>("ReleasePool");
    c.Operation<&S::LoadMaterial>("LoadMaterial");
    c.Operation<&S::SetScale>("SetScale");
    c.Operation<&S::DrawLine>("DrawLine");
    c.Operation<&S::SheildLine>("SheildLine");
    c.Property<&S::lineRenderer>("lineRenderer");
    c.Property<&S::outLineRenderer>("outLineRenderer");
}

// Each display counts `s_GUID` up by one and takes the new value, so displays with the same
// template and type still differ in the last part of their names.
SceneHUDObject::SceneHUDObject(std::string templateAsset, std::int32_t id, std::int32_t kind,
                               std::int32_t slot)
    : HUDObject({}, std::move(templateAsset), kind, slot, ++s_GUID.stored())
    , uid(id)
{
    gameObject()->setName(Format("{0}_{1}_{2}", assetName, type, guid));
    fadeSpeed = 3;
}

void SceneHUDObject::Init()
{
    Tweens::Kill(m_canvasGroup); // stops the tween that removes the display
    if (gameObject())
        gameObject()->SetActive(true);
}

void SceneHUDObject::Load()
{
    LoadAsset();
    LoadMaterial();
}

void SceneHUDObject::OnLoadComplete()
{
    GMEntityManager::HUD_OnLoadCompleteHUDObject(*this);
}

void SceneHUDObject::Update()
{
    if (!target || !viewGameObject())
        return;
    Fade();
    if (const Camera* seer = camera())
        Place(*target, Offset(), *seer);
}

void SceneHUDObject::SetScale(float scale)
{
    if (!target || !transform() || !std::isfinite(scale))
        return;
    // The depth in front of the camera, times 0.1, makes up for shrinking with distance: at depth
    // 10 a scale of 2 stays 2, at depth 20 it becomes 4. It is worked out once per call; without a
    // camera the scale is used as given.
    if (const Camera* seer = camera())
        scale *= seer->transform()->InverseTransformPoint(target->position()).z * 0.1f;
    transform()->setLocalScale(Vector3(scale));
}

void SceneHUDObject::ReleasePool(Action<> release)
{
    constexpr float c_seconds = 0.3f;
    // Without a target Update returns at once and leaves the display alone while the tween runs.
    target = nullptr;
    alpha = 1;
    enabledNullOffset = false;
    m_Offset = c_zero;
    delayShowTime = 0;
    DropLoad();
    for (Line* line : {&m_line, &m_outLine}) // otherwise the lines would stay at the last position
        if (line->renderer)
            ::Destroy(std::exchange(line->renderer, nullptr)->sceneObject());
    // With nothing to fade, `release` runs at once; otherwise it runs when the tween completes.
    if (!m_canvasGroup)
        return release();
    Tweens::Kill(m_canvasGroup);
    Tweens::Alpha(*m_canvasGroup, 0, c_seconds)->onComplete = std::move(release);
}

void SceneHUDObject::Dispose()
{
    HUDObject::Dispose();
    m_line = m_outLine = {};
}

// Line with an outline below

void SceneHUDObject::LoadMaterial()
{
    m_line.load.Run(LoadLine(&SceneHUDObject::m_line, "ui_boss_twglow_xian 1.mat"));
    m_outLine.load.Run(LoadLine(&SceneHUDObject::m_outLine, "ui_boss_fz 3.mat"));
}

Ref<Routine> SceneHUDObject::LoadLine(Line SceneHUDObject::*line, std::string name)
{
    // `name` comes by value because the coroutine outlives the call that passes it.
    Line& loaded = this->*line;
    co_await loaded.material.Load(std::move(name));
    if (loaded.renderer)
        loaded.renderer->setSharedMaterial(loaded.material.get());
}

LineRenderer* SceneHUDObject::Line::Get(const SceneHUDObject& of, const char* name)
{
    if (!renderer && of.transform())
    {
        renderer = SceneObject::Make(name, of.transform())->AddComponent<LineRenderer>();
        renderer->setPositionCount(2);
        renderer->setSharedMaterial(material.get()); // or when the material is loaded
    }
    return renderer;
}

void SceneHUDObject::DrawLine(float x1, float y1, float z1, float x2, float y2, float z2)
{
    // Both ends are checked first, so a bad one leaves the line where it was.
    if (!IsPlace({x1, y1, z1}) || !IsPlace({x2, y2, z2}))
        return;
    for (LineRenderer* line : {lineRenderer(), outLineRenderer()})
        if (line)
            line->SetPositions({{x1, y1, z1}, {x2, y2, z2}});
}

// Hides through alpha 0, and reads the fields instead of calling lineRenderer(), which would
// create a line just to hide it.
void SceneHUDObject::SheildLine(bool sheild)
{
    for (const Line* line : {&m_line, &m_outLine})
        if (line->renderer)
            line->renderer->startColor = line->renderer->endColor = {1, 1, 1, sheild ? 0.0f : 1.0f};
}
