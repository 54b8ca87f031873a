#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/tweening/Tweens.h"

namespace XGUI
{

/// Base of components that animate a property of a widget from a start to an end value.
class PropertyTween : public Component
{
    REGISTERED(PropertyTween)

public:
    float duration = 1;             ///< in seconds
    bool playAutomatically = false; ///< starts whenever it is enabled

    virtual void Play() = 0;
    void ResetEx(); ///< restores the start value
    void Stop();    ///< stops and sets the end value

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void OnDestroy() override { Halt(); }

    /// Starts after a delay, even if the tweens of the animated object were killed before.
    void BeginAfter(float delay, Action<> begin);
    /// Stops at the current value, whoever animates it. Other animations of the object go on.
    void Halt();

    /// Component with the animated property.
    virtual Component* moved() const = 0;
    virtual TweenedProperty property() const = 0;
    /// Sets the start or end value. False when the object or the value is missing.
    virtual bool Place(bool atEnd) = 0;

    Ref<Tween> m_running; ///< started here: the delay, or an animation that may since have got another target
};

/// Base of animations with an ease or a curve and a delay. Only deactivating the object ends the delay.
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
    float delay = 0; ///< before it starts, in seconds

    void Play() override { Play(Action<>()); }
    /// Starts it and calls back at the end.
    virtual void Play(Action<> callback) = 0;

protected:
    void MoveAfterDelay(Action<> callback);
    /// Creates the tween; null when it cannot start any more.
    virtual Ref<Tween> Move() = 0;

    EaseType m_easeType = EaseType::ease;
    Ease m_ease = Ease::Unset;

private:
    Ref<Routine> Wait(Action<> callback);
    void Begin(Action<> callback);
};

} // namespace XGUI

ENUMERATION(XGUI::DelayedTween::EaseType)
