#pragma once

#include "engine/objects/Component.h"

/// Makes a background of 1280 x 720 cover its canvas for any screen size.
class XImageAdapt : public Component
{
    REGISTERED(XImageAdapt)

public:
    bool specialScale = false; ///< makes it an eighth wider than needed

protected:
    void Start() override;
    void LateUpdate() override;

private:
    void Cover();

    float m_scale = 0;
};
