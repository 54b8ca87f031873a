#pragma once

#include "client/world/entities/GMEntity.h"

namespace RirUdero
{

/// One way of moving, with the state that only this way needs. An order makes it, and it is at work until it has done
/// what it was told, or an order for another way takes its place. A listener may do that: whoever has told one of
/// something asks `isAtWork` before going on. Its memory lasts until its step has returned.
class Mover
{
public:
    explicit Mover(GMEntity& owner) : entity(owner), movement(owner.movement) {}
    Mover(const Mover&) = delete;
    virtual ~Mover() = default;

    virtual MoveMode mode() const = 0;
    virtual void Step(float deltaTime) = 0;
    /// After all entities have taken their steps.
    virtual void LateStep() {}
    /// Off its work: leaves nothing behind.
    virtual void End() {}
    /// A tween or a curve has moved the entity elsewhere.
    virtual void Resume() {}

    virtual bool isJumping() const { return false; }
    /// Reports to the server by itself, and cannot be paused.
    virtual bool isOnItsOwn() const { return false; }
    /// The points of a path wait meanwhile, and can be added to later.
    virtual bool keepsPath() const { return false; }
    /// Tells the server where it is; false if that is not done here.
    virtual bool Report(bool isStop) const;

    // Orders may alternate in each frame: what one mover leaves, the next one takes.
    static void* operator new(std::size_t size);
    static void operator delete(void* memory, std::size_t size);

protected:
    static constexpr float c_there = 0.05f; ///< nearer than that it has come to a place

    bool isAtWork() const { return movement.IsAtWork(*this); }
    void WarnNoFloor(Vector3 point) const;

    GMEntity& entity;
    EntityMovement& movement;
};

/// Base of each mover, which scripts know by its mode.
template <MoveMode Mode, class Base = Mover>
class MoverFor : public Base
{
public:
    static constexpr MoveMode c_mode = Mode;
    using Base::Base;
    MoveMode mode() const final { return Mode; }
};

template <class M>
M* EntityMovement::At() const
{
    return m_mover && !m_isOver && m_mover->mode() == M::c_mode ? static_cast<M*>(m_mover.get()) : nullptr;
}

template <class M>
M& EntityMovement::Order()
{
    if (M* same = At<M>())
        return *same;
    auto made = std::make_unique<M>(m_entity);
    M& mover = *made;
    Take(std::move(made));
    return mover;
}

} // namespace RirUdero
