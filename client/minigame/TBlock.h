#pragma once

#include "client/minigame/TEntity.h"

namespace TinyGame
{

/// A piece of the level between two marks, "Heap" on its left and "Tail" on its right. Each of its events comes once.
class TBlock : public Component
{
    REGISTERED(TBlock)

public:
    std::vector<Ref<TEntity>> entitys;
    float extendTailScale = 0.5f;  ///< how far it reaches beyond its tail, in lengths of its own
    bool needConnectBlock = false; ///< the row makes the next one at once
    Ref<TBlockRoot> blockRoot;     ///< null until a row takes the block
    Vector3 HeapTailDiff{0};
    Ref<Transform> Heap;
    Ref<Transform> Tail;
    Ref<VirtualCamera> vcam; ///< shown from the moment the player passes the heap
    Ref<SmoothPath> path;    ///< for the level data

    Action<> onInit;
    Action<> onEnterSight;
    Action<> onOutOfSight;
    Action<> onPassHeap;
    Action<> onTailEnterSight;

    std::int32_t entityCount() const { return static_cast<std::int32_t>(entitys.size()); }

    bool IsValid() const { return blockRoot.get() != nullptr; }
    Vector3 GetHeapPostion() const { return Heap ? Heap->position() : c_zero; }
    Vector3 GetTailPostion() const { return Tail ? Tail->position() : c_zero; }
    Vector3 RealGetTailPostion() const; ///< with what it reaches beyond its tail

    // Position of the player relative to the block.
    bool RealOutOfSight() const { return RealGetTailPostion().x <= PlayerX(); }
    bool ExceptPlayer() const { return GetTailPostion().x <= PlayerX(); }
    bool IncludePlayer() const { return PassHeap() && PlayerX() <= RealGetTailPostion().x; }
    bool PassHeap() const { return GetHeapPostion().x <= PlayerX(); }
    bool CoverPlayer() const { return Cover(PlayerPosition()); }
    bool Cover(Vector3 position) const;
    bool Cover(const Transform& trans) const { return Cover(trans.position()); }
    bool TailEnterSight() const;

    /// The row has no further block: a tail that came into sight before does so now, or the row would never end.
    void SetLast() { m_enterTailEnterCameraSightTrigger = true; }
    virtual bool CanDestroy() { return RealOutOfSight() && m_canDestroy; }
    virtual void OnPassHeap();
    virtual void Internal_PassHeap() { VirtualCameraSwitcher::SwitchCamera(vcam); }
    virtual void OnIncludePlayer();
    virtual void OnExceptPlayer();
    virtual void OnTailEnterSight();
    virtual void Move(Vector3 /*displacement*/) {}
    virtual void Destroy();
    virtual void Init();
    virtual void OnUpdate() {}
    virtual void OnFixedUpdate();

protected:
    void OnCreate() override;
    void MoveBy(Vector3 displacement, float scale);

    bool m_canDestroy = true;

private:
    static Vector3 PlayerPosition();
    static float PlayerX() { return PlayerPosition().x; }

    // Whether each event is still to come.
    bool m_initTrigger = true;
    bool m_onPassHeapTrigger = true;
    bool m_includePlayerTrigger = true;
    bool m_exceptPlayerTrigger = true;
    bool m_enterTailEnterCameraSightTrigger = true;
};

/// Carries the ground. The last one of a finite row ends the game.
class TPlatformBlock : public TBlock
{
    REGISTERED(TPlatformBlock)

public:
    void Move(Vector3 displacement) override;

protected:
    void OnCreate() override;

private:
    void TellEnd();
};

/// Scrolls slower, for depth.
class TBackGroundBlock : public TBlock
{
    REGISTERED(TBackGroundBlock)

public:
    void Move(Vector3 displacement) override;
};

} // namespace TinyGame
