#pragma once

#include "engine/objects/ActiveOverride.h"
#include "engine/objects/SceneObject.h"

/// Keeps an object inactive while it exists. `SetActive` then decides what the object will be afterwards.
class ActivationHold
{
public:
    explicit ActivationHold(SceneObject& object) : m_object(&object)
    {
        ActiveOverride::Set(object, *m_owner, false);
    }
    ~ActivationHold()
    {
        if (m_object)
            ActiveOverride::Release(*m_object, *m_owner);
    }
    ActivationHold(const ActivationHold&) = delete;
    ActivationHold& operator=(const ActivationHold&) = delete;

    SceneObject* object() const { return m_object; }

private:
    Ref<SceneObject> m_object;
    Ref<Counted> m_owner = New<Counted>();
};
