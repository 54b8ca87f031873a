/*
 * Runs the life of an entity, its visibility and its placement. SetBaseData ties an id and a type
 * to a scene object and starts the parts of the entity, Update and LateUpdate advance them,
 * Release ends them but leaves the object, and Dispose destroys that as well. The object may be
 * missing at any time between these calls, so the getters for the transform then give zeros and
 * the setters do nothing. Reasons to hide the entity are collected as bits, and the body and the
 * listeners hear of it only when the first reason comes or the last one goes.
 */
#include "client/world/entities/GMEntity.h"

#include "client/core/Coordinates.h"
#include "client/core/XLogger.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/DebugDraw.h"
#include "engine/tweening/Tweens.h"

using namespace RirUdero;

REGISTER_ENUM(EntityVisibleTag)
{
    using Tag = EntityVisibleTag;
    c.Alias("RirUdero::GMEntity::EntityVisibleTag");
    c.Value("None", Tag::None);
    c.Value("MaxCount", Tag::MaxCount);
    c.Value("Culling", Tag::Culling);
    c.Value("EType", Tag::EType);
    c.Value("Other", Tag::Other);
    c.Value("TaskCulling", Tag::TaskCulling);
    c.Value("OtherCulling", Tag::OtherCulling);
    c.Value("DeathCulling", Tag::DeathCulling);
    c.Value("Behaviour", Tag::Behaviour);
    c.Value("Shielding", Tag::Shielding);
    c.Value("Distance", Tag::Distance);
    c.Value("Fps", Tag::Fps);
}

REGISTER(EntityId2Server)
{
    c.Alias("RirUdero::GMEntity::EntityId2Server");
    c.Field<&EntityId2Server::type>("type");
    c.Field<&EntityId2Server::typeEx>("typeEx");
    c.Field<&EntityId2Server::typeEx2>("typeEx2");
    c.Field<&EntityId2Server::id>("id");
}

REGISTER(GMEntity, Counted)
{
    using E = GMEntity;
    using F = float;
    c.Interface<XCullingGroup::ICulling>();
    c.Interface<WorldEntity>();
    c.Static<&E::playerType>("playerType");
    c.Static<&E::AutoTaskRobotType>("AutoTaskRobotType");
    c.Static<&E::onVisibleEvent>("onVisibleEvent");
    c.Field<&E::entityName>("entityName");
    c.Field<&E::visiblePriority>("visiblePriority");
    c.Field<&E::visibleHUDPriority>("visibleHUDPriority");
    c.Field<&E::moveSpeed>("moveSpeed");
    c.Property<&E::entityId>("entityId");
    c.Property<&E::entityType>("entityType");
    c.Property<&E::gameObject>("gameObject");
    c.Property<&E::transform>("transform");
    c.Property<&E::releaseTime>("releaseTime");
    c.Property<&E::visibleTag>("visibleTag");
    c.Property<&E::isLateUpdateEnabled>("isLateUpdateEnabled");
    c.Property<&E::volumeRadius, &E::setVolumeRadius>("volumeRadius");
    c.Property<&E::entityHost>("entityHost");
    c.Property<&E::moveCharacterController>("moveCharacterController");
    c.Operation<&E::SetBaseData>("SetBaseData");
    c.Operation<&E::WaitCreate>("WaitCreate");
    c.Operation<&E::Update>("Update");
    c.Operation<&E::LateUpdate>("LateUpdate");
    c.Operation<&E::Release>("Release");
    c.Operation<&E::Dispose>("Dispose");
    c.Operation<&E::OnDrawDebug>("OnDrawDebug");
    c.Operation<&E::IsPlayer>("IsPlayer");
    c.Operation<&E::IsAutoTaskRobot>("IsAutoTaskRobot");
    c.Operation<&E::IsLocalPlayer>("IsLocalPlayer");
    c.Operation<Overload<EntityVisibleTag, bool>(&E::SetVisible)>("SetVisible");
    c.Operation<Overload<std::int32_t, bool>(&E::SetVisible)>("SetVisible");
    c.Operation<Overload<EntityVisibleTag>(&E::IsVisible)>("IsVisible");
    c.Operation<Overload<std::int32_t>(&E::IsVisible)>("IsVisible");
    c.Operation<&E::GetPosition>("GetPosition");
    c.Operation<&E::GetScale>("GetScale");
    c.Operation<&E::GetEulerAngles>("GetEulerAngles");
    c.Operation<&E::SetScale>("SetScale");
    c.Operation<&E::SetEulerAngles>("SetEulerAngles");
    c.Operation<Overload<F, F, F>(&E::SetPosition)>("SetPosition");
    c.Operation<Overload<F, F, F, F>(&E::SetPosition)>("SetPosition");
    c.Operation<&E::SetPosition2D>("SetPosition2D");
    c.Operation<&E::SetLocalPosition>("SetLocalPosition");
    c.Operation<&E::GetVector>("GetVector");
    c.Operation<&E::GetTargetEulerAngles>("GetTargetEulerAngles");
    c.Operation<&E::ToString>("ToString");
}

GMEntity::GMEntity() = default;

bool GMEntity::IsLocalPlayer() const
{
    return m_gameObject && GMEntityManager::localEntity() == this; // scripts may keep an ended entity
}

std::string GMEntity::ToString() const
{
    return Format("[GMEntity] name:[{0}] entityType:[{1}] entityId:[{2}]",
                  m_gameObject ? m_gameObject->name() : "", m_entityType, m_entityId);
}

// Lifetime

void GMEntity::SetBaseData(std::int32_t eid, std::int32_t etype, SceneObject* go)
{
    if (!m_gameObject) // drops commands that were given after its last end
        movement.Release();
    m_entityId = eid;
    m_entityType = etype;
    m_gameObject = go;
    cullingRadius = 1;
    // Both calls add a reason to hide, so the entity starts hidden until each is taken back. If
    // nothing hid it before, the first call reports the change and the second is silent. The id is
    // set above because listeners receive it.
    SetVisible(EntityVisibleTag::Culling, false);
    SetVisible(EntityVisibleTag::MaxCount, false);
    Init();
}

void GMEntity::Init()
{
    CullGroup_Init();
    movement.Init();
}

void GMEntity::WaitCreate()
{
    // Does nothing once the entity has its body, so it can be called repeatedly.
    if (!skinInitialized())
        Skin_CreateAvatar(true);
}

void GMEntity::Update(float deltaTime)
{
    // A script may end the entity in any of these steps.
    const std::int32_t id = m_entityId;
    // The id is compared too, since a script may release the entity and bind it anew within one
    // step. If it began as 12 and is now 15, the remaining steps are left out for this call.
    const auto isAlive = [&] { return m_entityId == id && m_gameObject; };
    if (!isAlive())
        return;
    movement.stick.Update();
    if (isAlive())
        movement.Update(deltaTime);
    if (!isAlive())
        return;
    CullGroup_Update(deltaTime);
    HotRadius_Update();
    Skin_Update();
    if (!isAlive())
        return;
    movement.motion.Update();
    movement.surroundings.Update(deltaTime);
}

void GMEntity::LateUpdate(float)
{
    if (isInUse())
        movement.LateUpdate();
}

// The parts let go of what they hold while their records are still filled; Renew empties those
// further down. A new step that reads a record therefore belongs before Renew.
void GMEntity::Release()
{
    ShowAvatar(true);
    Skin_Release();
    Anim_Release();
    movement.Release();
    HotRadius_Release();
    Zone_Release();
    set_doubleMountExit();
    Tween_Release();
    // The object outlives this call, so components that were added to it on demand are destroyed
    // here. Otherwise the next use would add a second one beside the first, as the pointers are
    // cleared below.
    for (Component* made : std::initializer_list<Component*>{m_Move_CharacterController, m_EntityHost})
        if (made)
            ::Destroy(made);
    DropTargetDraw();
    // Assigns a default value to each of these base classes, which resets their fields in one go.
    Renew<Presence, Appearance, Animating, ClipLoads, HeadLook>();
    m_EntityHost = nullptr;
    m_Move_CharacterController = nullptr;
    m_releaseTime = static_cast<float>(Clock::realTime());
}

void GMEntity::Dispose()
{
    // An id of -1 means that the entity is not in use, so there is nothing to end and only the
    // object is left to destroy. The member is emptied before the destruction begins, so whatever
    // is called during it already finds an entity without an object.
    if (m_entityId != -1)
        Release();
    ::DestroyNow(std::exchange(m_gameObject, nullptr));
    m_mainAvatar = nullptr; // last, since the avatar notifies the entity of its parts' removal
}

void GMEntity::OnDrawDebug() const
{
    if (!m_gameObject)
        return;
    constexpr Color c_green{0, 1, 0, 1}, c_gray{0.5f, 0.5f, 0.5f, 1}, c_yellow{1, 0.92f, 0.016f, 1},
        c_blue{0, 0, 1, 1};
    const Vector3 at = worldPosition();
    // Green while nothing hides the entity, gray otherwise. Yellow rings show the hot radii above
    // 0, the blue one the volume radius.
    const Color color = m_visibleTag == 0 ? c_green : c_gray;
    DebugDraw::Ring(at, 1, color);
    DebugDraw::Ray(at, transform()->forward() * 2.0f, color);
    for (const float radius : m_hotRadius)
        if (radius > 0)
            DebugDraw::Ring(at, radius, c_yellow);
    DebugDraw::Ring(at, volumeRadius(), c_blue);
}

// Visibility

void GMEntity::SetVisible(std::int32_t tag, bool value)
{
    const std::int32_t before = m_visibleTag;
    // Starting from 0, hiding with 4 gives 4 and is reported, and hiding with 8 gives 12 in
    // silence. Showing 4 leaves 8, so it stays hidden; showing 8 gives 0 and is reported.
    m_visibleTag = value ? before & ~tag : before | tag;
    if ((before == 0) != (m_visibleTag == 0))
        OnVisible(m_visibleTag == 0, tag);
}

bool GMEntity::IsVisible(std::int32_t tag) const
{
    // A tag of several bits counts as hiding only when all of them are set: with 4 set, asking for
    // 12 returns true.
    return tag == 0 ? m_visibleTag == 0 : (m_visibleTag & tag) != tag;
}

void GMEntity::OnVisible(bool visible, std::int32_t changeTag)
{
    // The body changes first, so listeners meet it in its new state.
    Skin_SetVisible(visible);
    onVisibleEvent.Raise(m_entityId, changeTag, visible);
}

// Transform

float GMEntity::GetPosition(float& y, float& z) const
{
    // x is the return value, y and z come back through the references. The other getters here do
    // the same.
    return Coordinates(localPosition(), y, z);
}

float GMEntity::GetScale(float& y, float& z) const
{
    return Coordinates(m_gameObject ? transform()->localScale() : c_zero, y, z);
}

float GMEntity::GetEulerAngles(float& y, float& z) const
{
    return Coordinates(m_gameObject ? transform()->localEulerAngles() : c_zero, y, z);
}

void GMEntity::SetScale(float x, float y, float z)
{
    // IsPlace also refuses NaN, because a comparison with it is false, and coordinates of 1e7 or
    // more in either direction.
    if (m_gameObject && IsPlace({x, y, z}))
        transform()->setLocalScale({x, y, z});
}

void GMEntity::SetEulerAngles(float x, float y, float z)
{
    if (!m_gameObject || !IsPlace({x, y, z}))
        return;
    // A turn that is still under way would otherwise go on changing the angles set here.
    movement.turn.Move_StopRotaction();
    transform()->setLocalEulerAngles({x, y, z});
}

void GMEntity::SetPosition(float x, float y, float z)
{
    const Vector3 position(x, y, z);
    if (!m_gameObject || !IsPlace(position))
        return;
    // Only logged: the local player is moved to the origin all the same. The comparison is exact,
    // so a height of 0.1 logs nothing.
    if (position == c_zero && IsLocalPlayer())
        Log::Error("GMEntity.SetPosition 0,0,0");
    transform()->setLocalPosition(position);
}

float GMEntity::GetVector(std::int32_t type, float& y, float& z) const
{
    // Stays zero for a type outside 1 to 4, and for 1 to 3 without an object. The stick's
    // direction needs no object.
    Vector3 direction(0);
    if (type == 4)
        direction = movement.stick.Joystick_GetDirction();
    else if (m_gameObject && type >= 1 && type <= 3)
        direction = type == 1 ? transform()->forward() : type == 2 ? transform()->right() : transform()->up();
    return Coordinates(direction, y, z);
}

float GMEntity::GetTargetEulerAngles(float tx, float ty, float tz, float& y, float& z) const
{
    // The point is compared with the local position, so it has to be given in the space of the
    // entity's parent. From 0, 0, 0 towards 5, 0, 0 the direction is 1, 0, 0 and the y angle 90. A
    // point at the entity's own place gives no direction, and the angles are zero.
    const Vector3 direction = Normalized(Vector3(tx, ty, tz) - localPosition());
    return Coordinates(IsNone(direction) ? c_zero : ToEuler(LookRotation(direction)), y, z);
}

// Components of the object

float GMEntity::volumeRadius() const
{
    // 0 or less counts as not set, so setting 0 brings back the radius of the body.
    return m_VolumeRadius > 0 ? m_VolumeRadius : Utility_GetMainSkinRadius();
}

GMEntityHost* GMEntity::entityHost()
{
    // Null when there is neither a host nor an object to add one to, so callers have to check.
    if (!m_EntityHost && m_gameObject)
        m_EntityHost = m_gameObject->AddComponent<GMEntityHost>();
    return m_EntityHost;
}

CharacterController* GMEntity::moveCharacterController()
{
    if (!m_Move_CharacterController && m_gameObject)
    {
        m_Move_CharacterController = m_gameObject->AddComponent<CharacterController>();
        // Only the height of the center is replaced, by 1.2; x and z stay as the new component has
        // them.
        const Vector3 center = m_Move_CharacterController->center();
        m_Move_CharacterController->setCenter({center.x, 1.2f, center.z});
    }
    return m_Move_CharacterController;
}
