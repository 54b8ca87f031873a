/*
 * Runs the life of a level block: `OnCreate` gathers its camera, path, ends and entities, `Init`
 * announces it and registers the camera, and `OnFixedUpdate` watches the player and the view.
 * Conditions that come true raise their callbacks once, each guarded by a flag that is cleared on
 * first use. The platform and background variants differ in the speed scale that they apply when
 * moved, and the platform one also reports the end of its row to the game manager. `Destroy` takes
 * the camera out of the switcher before the object goes.
 */
#include "client/minigame/TBlock.h"

#include "client/minigame/TBlockRoot.h"
#include "client/minigame/TBlockUtility.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER(TBlock, Component)
{
    c.Field<&TBlock::entitys>("entitys");
    c.Field<&TBlock::extendTailScale>("extendTailScale");
    c.Field<&TBlock::needConnectBlock>("needConnectBlock");
    c.Field<&TBlock::blockRoot>("blockRoot");
    c.Field<&TBlock::HeapTailDiff>("HeapTailDiff");
    c.Field<&TBlock::Heap>("Heap");
    c.Field<&TBlock::Tail>("Tail");
    c.Field<&TBlock::vcam>("vcam");
    c.Field<&TBlock::path>("path");
    c.Callback<&TBlock::onInit>("onInit");
    c.Callback<&TBlock::onEnterSight>("onEnterSight");
    c.Callback<&TBlock::onOutOfSight>("onOutOfSight");
    c.Callback<&TBlock::onPassHeap>("onPassHeap");
    c.Callback<&TBlock::onTailEnterSight>("onTailEnterSight");
    c.Property<&TBlock::entityCount>("entityCount");
    c.Operation<&TBlock::IsValid>("IsValid");
    c.Operation<&TBlock::GetHeapPostion>("GetHeapPostion");
    c.Operation<&TBlock::GetTailPostion>("GetTailPostion");
    c.Operation<&TBlock::RealGetTailPostion>("RealGetTailPostion");
    c.Operation<&TBlock::RealOutOfSight>("RealOutOfSight");
    c.Operation<&TBlock::ExceptPlayer>("ExceptPlayer");
    c.Operation<&TBlock::IncludePlayer>("IncludePlayer");
    c.Operation<&TBlock::PassHeap>("PassHeap");
    c.Operation<&TBlock::CoverPlayer>("CoverPlayer");
    // `Cover` has two forms, so each registration has to name its parameter type; both go under
    // one name.
    c.Operation<Overload<const Transform&>(&TBlock::Cover)>("Cover");
    c.Operation<Overload<Vector3>(&TBlock::Cover)>("Cover");
    c.Operation<&TBlock::TailEnterSight>("TailEnterSight");
    c.Operation<&TBlock::CanDestroy>("CanDestroy");
    c.Operation<&TBlock::OnPassHeap>("OnPassHeap");
    c.Operation<&TBlock::Internal_PassHeap>("Internal_PassHeap");
    c.Operation<&TBlock::OnIncludePlayer>("OnIncludePlayer");
    c.Operation<&TBlock::OnExceptPlayer>("OnExceptPlayer");
    c.Operation<&TBlock::OnTailEnterSight>("OnTailEnterSight");
    c.Operation<&TBlock::Move>("Move");
    c.Operation<&TBlock::Destroy>("Destroy");
    c.Operation<&TBlock::Init>("Init");
    c.Operation<&TBlock::OnUpdate>("OnUpdate");
    c.Operation<&TBlock::OnFixedUpdate>("OnFixedUpdate");
}

REGISTER(TPlatformBlock, TBlock) {}

REGISTER(TBackGroundBlock, TBlock) {}

void TBlock::OnCreate()
{
    const SceneObject& object = *sceneObject();
    vcam = object.GetComponentInChildren<VirtualCamera>();
    if (vcam)
        vcam->setPriority(-1); // until its turn comes, also after the camera that is shown has ended
    path = object.GetComponentInChildren<SmoothPath>();
    Heap = TBlockUtility::Block_GetHeap(transform());
    Tail = TBlockUtility::Block_GetTail(transform());
    // Measured after both ends have been looked up, and kept from then on. Moving the block shifts
    // both ends alike, so the difference stays right.
    HeapTailDiff = GetTailPostion() - GetHeapPostion();
    m_includePlayerTrigger = m_exceptPlayerTrigger = true;
    entitys.clear();
    object.ForEachInChildren<TEntity>(false,
                                      [&](TEntity& entity)
                                      {
                                          // The link back lets an entity reach its block, and is
                                          // set before the entity is listed.
                                          entity.block = this;
                                          entitys.emplace_back(&entity);
                                      });
}

Vector3 TBlock::PlayerPosition()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    // Without a manager the player counts as standing at the origin.
    return manager ? manager->GetPlayerPos() : c_zero;
}

Vector3 TBlock::RealGetTailPostion() const
{
    const float scale = blockRoot ? blockRoot->ExtendTailScale : 1;
    // Pushes the tail out by a share of the block's own length. With the head at 0, the tail at
    // 10, an `extendTailScale` of 0.5 and a root scale of 2, the result is 10 + 10 * 0.5 * 2 = 20.
    // Without a root the scale is 1, which gives 15.
    return GetTailPostion() + HeapTailDiff * extendTailScale * scale;
}

bool TBlock::Cover(Vector3 position) const
{
    // Compares x only and includes both ends, so two blocks that meet at a point both cover it.
    // The head has to be the end with the smaller x.
    return GetHeapPostion().x <= position.x && position.x <= GetTailPostion().x;
}

bool TBlock::TailEnterSight() const
{
    return IsValid() && Tail && TBlockUtility::InSightHorizontal(Tail->position());
}

void TBlock::OnFixedUpdate()
{
    if (!IsValid())
        return;
    // The flag comes first in these four tests, so a condition is no longer evaluated once its
    // callback has been raised.
    if (m_includePlayerTrigger && IncludePlayer())
        OnIncludePlayer();
    if (m_exceptPlayerTrigger && ExceptPlayer())
        OnExceptPlayer();
    if (m_onPassHeapTrigger && PassHeap())
        OnPassHeap();
    if (m_enterTailEnterCameraSightTrigger && TailEnterSight())
        OnTailEnterSight();
}

void TBlock::OnIncludePlayer()
{
    // Scripts can call this directly too, so the flag is checked again here. It is cleared before
    // the callback runs, so a handler that calls back in doesn't raise it a second time.
    if (std::exchange(m_includePlayerTrigger, false))
        onEnterSight.Raise();
}

void TBlock::OnExceptPlayer()
{
    if (std::exchange(m_exceptPlayerTrigger, false))
        onOutOfSight.Raise();
}

void TBlock::OnPassHeap()
{
    if (!std::exchange(m_onPassHeapTrigger, false))
        return;
    // Listeners run before the block's own reaction.
    onPassHeap.Raise();
    Internal_PassHeap();
}

void TBlock::OnTailEnterSight()
{
    if (std::exchange(m_enterTailEnterCameraSightTrigger, false))
        onTailEnterSight.Raise();
}

void TBlock::Init()
{
    // Later calls do nothing, so neither the callback nor the camera registration is repeated.
    if (!std::exchange(m_initTrigger, false))
        return;
    onInit.Raise();
    if (!vcam)
        return;
    VirtualCameraSwitcher::Register(vcam);
    // A follow target that the camera already has is kept; only an empty one gets the manager's
    // spot.
    if (const TinyGameManager* manager = TinyGameManager::instance; manager && !vcam->follow)
        vcam->follow = manager->cameraSpot;
}

void TBlock::Destroy()
{
    VirtualCameraSwitcher::Unregister(vcam);
    ::Destroy(sceneObject());
}

void TBlock::MoveBy(Vector3 displacement, float scale)
{
    // The scale applies to the displacement alone: (-4, 0, 0) at a scale of 0.5 moves the block 2
    // to the left.
    transform()->setPosition(transform()->position() + displacement * scale);
}

void TPlatformBlock::OnCreate()
{
    TBlock::OnCreate();
    // Only fills an empty callback, so a handler that is already set replaces the report to the
    // manager instead of running beside it.
    if (!onTailEnterSight)
        onTailEnterSight = {this, &TPlatformBlock::TellEnd};
}

void TPlatformBlock::TellEnd()
{
    TinyGameManager* manager = TinyGameManager::instance;
    // Asks the root at the moment the tail comes into sight, so blocks added to the row before
    // then are taken into account. As the callback is raised once, a block reports the end at most
    // once through it.
    if (manager && blockRoot && blockRoot->isBlockEnd())
        manager->OnBlockRootEnd(this);
}

void TPlatformBlock::Move(Vector3 displacement)
{
    if (const TinyGameManager* manager = TinyGameManager::instance)
        MoveBy(displacement, manager->blockSpeedScale);
}

void TBackGroundBlock::Move(Vector3 displacement)
{
    // Has a scale of its own, so the background can pass at another speed than the platforms for
    // the same displacement. Without a manager the block stays where it is.
    if (const TinyGameManager* manager = TinyGameManager::instance)
        MoveBy(displacement, manager->bgBlockSpeedScale);
}
