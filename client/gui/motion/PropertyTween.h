#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/tweening/Tweens.h"

namespace XGUI
{

/// Base of the components that move one property of a widget from a start to an end value.
class PropertyTween : public Component
{
    REGISTERED(PropertyTween)

public:
    float duration = 1;             ///< seconds
    bool playAutomatically = false; ///< each time it is enabled

    virtual void Play() = 0;
    void ResetEx(); ///< to the start value
    void Stop();    ///< to the end value

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void OnDestroy() override { Halt(); }

    /// Lets the movement begin later. Who kills the tweens of what is moved does not call that off.
    void BeginAfter(float delay, Action<> begin);
    /// Leaves the property as it is.
    void Halt();

    /// What the running tweens are keyed to.
    virtual Component* moved() const = 0;
    /// Puts the property on its start or end value. False when there is nothing to move or nowhere to put it.
    virtual bool Place(bool atEnd) = 0;

private:
    Ref<Tween> m_begin;
};

/// Base of those that go by an ease or a curve, and wait in a routine: only deactivating the object ends the wait.
class DelayedTween : public PropertyTween
{
    REGISTERED(DelayedTween)

public:
    enum class EaseType : std::int32_t
    {
        ease = 1,
        animCurve = 2
    };

    Curve animCurve = Curve::EaseInOut(0, 0, 3, 40);
    float delay = 0; ///< seconds before it moves

    void Play() override { Play(Action<>()); }
    /// Calls back when the movement completes.
    virtual void Play(Action<> callback) = 0;

protected:
    void MoveAfterDelay(Action<> callback);
    /// Starts the movement; none when that is not possible any more.
    virtual Ref<Tween> Move() = 0;

    EaseType m_easeType = EaseType::ease;
    Ease m_ease = Ease::Unset;

private:
    Ref<Routine> Wait(Action<> callback);
    void Begin(Action<> callback);
};

} // namespace XGUI

ENUMERATION(XGUI::DelayedTween::EaseType)
