#pragma once

#include "engine/objects/SceneObject.h"

/// Keeps an object inactive while it exists. `SetActive` then decides what the object will be once all its holds have
/// ended.
class ActivationHold
{
public:
    explicit ActivationHold(SceneObject& object);
    ~ActivationHold();
    ActivationHold(const ActivationHold&) = delete;
    ActivationHold& operator=(const ActivationHold&) = delete;

    SceneObject* object() const { return m_object; }

    /// Stores what a held object will be. False for any other object.
    static bool Postpone(const SceneObject& object, bool active);

private:
    Ref<SceneObject> m_object;
    int m_id;
};
