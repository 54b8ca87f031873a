#pragma once

#include "engine/objects/Component.h"

class Text;

/// Names and values of all that is known of the device. It asks anew whenever it appears.
class XProfilerDevice : public Component
{
    REGISTERED(XProfilerDevice)

protected:
    void Start() override;
    void OnEnable() override { Refresh(); }

private:
    void Refresh();

    Ref<Text> m_Text;
    Ref<Text> m_TextValue;
};
