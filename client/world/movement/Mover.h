#pragma once

#include "client/world/entities/GMEntity.h"

namespace RirUdero
{

/// Way of moving, with the state that only this way needs. A command creates the mover, which works until it has
/// reached its target, or a command for another way replaces it. Listeners may give such commands: after an event, the
/// code asks `isAtWork` before going on. The mover's memory stays valid until its step has returned.
class Mover
{
public:
    explicit Mover(GMEntity& owner) : entity(owner), movement(owner.movement) {}
    Mover(const Mover&) = delete;
    virtual ~Mover() = default;

    virtual MoveMode mode() const = 0;
    virtual void Step(float deltaTime) = 0;
    /// Called after all entities' steps.
    virtual void LateStep() {}
    /// Called when the mover is replaced, to undo its changes.
    virtual void End() {}
    /// Called after a script, a tween or a curve has moved the entity.
    virtual void Resume() {}

    virtual bool isJumping() const { return false; }
    /// True while the body turns in steps to where it is aimed. Otherwise the mover itself rotates it.
    virtual bool turnsInSteps() const { return !movement.moveing(); }
    /// True for movers that report to the server themselves, and can't be paused.
    virtual bool isOnItsOwn() const { return false; }
    /// True when the points of a path are kept meanwhile, and can be added to.
    virtual bool keepsPath() const { return false; }
    /// Sends the position to the server. Returns false when the mover doesn't do that.
    virtual bool Report(bool isStop) const;

    // Pooled memory, since commands may alternate in each frame.
    static void* operator new(std::size_t size);
    static void operator delete(void* memory, std::size_t size);

protected:
    static constexpr float c_there = 0.05f; ///< distance at which a position counts as reached

    bool isAtWork() const { return movement.IsAtWork(*this); }
    void WarnNoFloor(Vector3 point) const;

    GMEntity& entity;
    EntityMovement& movement;
};

/// Base of each mover, with the mode by which scripts know it.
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
