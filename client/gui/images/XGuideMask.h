#pragma once

#include "engine/ui/Graphic.h"

/// Darkens the screen around the target of a tutorial, with the material of the graphic on its object.
class XGuideMask : public Component
{
    REGISTERED(XGuideMask)

public:
    /// Sets the mask's shape, the screen's width, and the area that stays bright, in pixels.
    void SetMaterial(int _maskType, float _screenWidth, Vector4 _vector4);
    void SetMat();

protected:
    void OnCreate() override { graphic = GetComponent<Graphic>(); }
    void Start() override;

private:
    Ref<Graphic> graphic;
    std::int32_t maskType = 0;
    float screenWidth = 0;
    Vector4 vector4{0};
};
