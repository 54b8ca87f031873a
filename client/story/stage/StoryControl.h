#pragma once

#include "engine/objects/Component.h"

/// Base of components by which scripts dress a story's characters, also before the story is active for the first time.
class StoryControl : public Component
{
    REGISTERED(StoryControl)

public:
    /// Called by the story's loader, or else when the object is first active. Only the first call counts.
    void Prepare()
    {
        if (!std::exchange(m_isPrepared, true))
            SetUp();
    }

protected:
    void OnCreate() override { Prepare(); }
    virtual void SetUp() = 0;

private:
    bool m_isPrepared = false;
};
