#pragma once

#include "client/minigame/TActionEvent.h"
#include "engine/objects/Action.h"
#include "engine/tweening/Ease.h"

namespace TinyGame
{

/// Countdown with callbacks for its start, each step and its end. With a negative duration it never ends.
class ExtraControl : public Counted
{
    REGISTERED(ExtraControl)

public:
    ExtraControl() : ExtraControl(0.8f) {}
    explicit ExtraControl(float seconds) : duration(seconds), counter(seconds) {}

    float duration;
    Action<> onBegin;
    Action<> onComplete;
    Action<ExtraControl*> onUpdate;
    Ease easeType = Ease::Linear;
    float counter; ///< seconds left

    /// Remaining fraction, from 1 to 0 along the curve.
    float counterNormalize() const;

    void Init(float seconds);
    virtual void Reset() { counter = duration; }
    virtual bool IsValid() const { return IsResident() || counter > 0; }
    virtual bool IsResident() const { return duration < 0; }
    virtual void Update(float deltaTime);
    virtual void OnUpdate() { onUpdate.Raise(this); }
    virtual void OnBegin();
    virtual void OnComplete();

protected:
    // Whether each callback is still due.
    bool m_onBeginTrigger = true;
    bool m_onCompleteTrigger = true;
};

class ExtraAction;

/// Target of timed actions.
class IActionControl
{
public:
    REGISTERED_VALUE(IActionControl)

    virtual ~IActionControl() = default;
    virtual void OnActionControlBegin(ExtraAction& extraAction) = 0;
    virtual void OnActionControlUpdate(ExtraAction& extraAction) = 0;
    virtual void OnActionControlComplete(ExtraAction& extraAction) = 0;
    virtual void OnActionControlRemove(ExtraAction& extraAction) = 0;
};

/// Target of velocity entries.
class INumericalControl
{
public:
    REGISTERED_VALUE(INumericalControl)

    virtual ~INumericalControl() = default;
};

/// A timed action of a kind, which its target carries out.
class ExtraAction : public ExtraControl
{
    REGISTERED(ExtraAction)

public:
    ExtraAction() = default;
    ExtraAction(std::int32_t type, float seconds) : ExtraControl(seconds), actionType(type) {}

    std::int32_t actionType = 0;
    Ref<IActionControl> target;
    Ref<TActionEvent> tActionEvent; ///< its parameters

    void Init(std::int32_t type, float seconds);
    void OnUpdate() override;
    void OnBegin() override;
    void OnComplete() override;
};

/// A velocity that lasts for a time: constant without damping, fading along the curve at -1 and below, or shrinking by
/// a share of itself each second.
class ExtraVelocity : public ExtraControl
{
    REGISTERED(ExtraVelocity)

public:
    ExtraVelocity() = default;
    ExtraVelocity(Vector2 velocity, float seconds, float damping) { Init(velocity, seconds, damping); }

    Vector2 force{0};
    Vector2 forceDamped{0};

    Vector2 velocity() const;

    void Init(Vector2 velocity, float seconds, float damping);
    void Reset() override;
    void Update(float deltaTime) override;

private:
    float damp = 0;
};

} // namespace TinyGame
