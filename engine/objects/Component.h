#pragma once

#include "engine/objects/Object.h"
#include "engine/objects/Routine.h"

class SceneObject;
class Scene;
class Transform;

/// Behaviour and data attached to a scene object. Override the steps that the class needs: the frame
/// calls no others.
class Component : public Object
{
    REGISTERED(Component)

public:
    ~Component() override;

    /// Null for a component that a script made by itself, and after its end.
    SceneObject* sceneObject() const { return m_object; }
    Transform* transform() const;
    /// Name of the scene object.
    const std::string& name() const override;
    void setName(std::string name) override;
    const std::string& tag() const;

    bool enabled() const { return m_enabled; }
    virtual void setEnabled(bool enabled);
    /// Value that `setEnabled` was given last, whatever overrides it.
    virtual bool isSwitchedOn() const { return m_enabled; }
    /// Whether it is enabled, on an object that is active up to the root.
    bool isActiveAndEnabled() const { return m_running; }
    /// Destroyed at the end of the frame; look-ups skip it until then.
    bool isDestroyPending() const { return m_destroyPending; }

    template <class T>
    T* GetComponent() const;
    template <class T>
    T* AddComponent();

    /// Starts a coroutine and runs its first step now. Null, with a warning, when the object is inactive.
    Ref<Routine> StartRoutine(Ref<Routine> routine);
    void StopRoutine(const Ref<Routine>& routine);
    void StopRoutine(std::string_view name);
    void StopAllRoutines();

    /// Calls an operation by name after a delay in seconds, then again every `interval` if that is above 0.
    void Invoke(std::string operation, float seconds, float interval = 0, bool unscaled = false);
    void CancelInvoke();
    void CancelInvoke(std::string_view operation);
    bool IsInvoking(std::string_view operation) const;

protected:
    virtual void OnCreate() {}        ///< once, when its object is active for the first time
    virtual void OnEnable() {}        ///< enabled and active up to the root
    virtual void OnDisable() {}       ///< disabled, or inactive
    virtual void Start() {}           ///< once, before any other step
    virtual void FixedUpdate() {}     ///< at fixed intervals, before physics
    virtual void Update() {}          ///< each frame
    virtual void LateUpdate() {}      ///< each frame, after animation
    virtual void OnDestroy() {}       ///< once, if it was created
    virtual void OnPause(bool) {}     ///< the program was paused or resumed
    virtual void OnFocus(bool) {}     ///< the window gained or lost the focus
    virtual void OnQuit() {}          ///< before the program asks whether it may quit
    virtual void OnMoved() {}         ///< the transform has changed since its world position was last read
    virtual void OnParentChanged() {} ///< its object or one above it has a new parent

private:
    friend class SceneObject;
    friend class Transform;
    friend struct Lifetime;
    friend class Copying;
    friend class StepLists;
    friend class Scheduler;

    SceneObject* m_object = nullptr;
    std::uint32_t m_steps = 0;
    std::uint32_t m_slots[3] = {}; ///< indices in the frame's lists plus one; 0 for none
    bool m_enabled = true;
    bool m_created = false;
    bool m_running = false;
    bool m_started = false;
    bool m_destroyPending = false; ///< destroyed at the end of the frame
    bool m_hasRoutines = false;
};
