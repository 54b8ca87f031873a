#pragma once

#include "engine/ui/UIElement.h"

enum class ScaleMode : std::uint8_t
{
    Constant,
    WithScreenSize,
    PhysicalSize ///< stored only; acts as constant
};

/// Sets how many pixels the units of its canvas are.
class CanvasScaler : public UIElement
{
    REGISTERED(CanvasScaler)

public:
    ScaleMode scaleMode() const { return m_scaleMode; }
    void setScaleMode(ScaleMode mode) { Set(m_scaleMode, mode); }
    float scaleFactor() const { return m_scaleFactor; }
    void setScaleFactor(float factor) { Set(m_scaleFactor, factor); }
    /// The screen for which the interface was laid out.
    Vector2 referenceResolution() const { return m_referenceResolution; }
    void setReferenceResolution(Vector2 size) { Set(m_referenceResolution, size); }
    /// 0 follows the screen's width, 1 its height.
    float matchWidthOrHeight() const { return m_matchWidthOrHeight; }
    void setMatchWidthOrHeight(float match) { Set(m_matchWidthOrHeight, match); }

    /// Of texts on a canvas that stands in the scene; taken up at the start of the next frame.
    float dynamicPixelsPerUnit = 1;
    float referencePixelsPerUnit = 100; ///< stored only

    /// Pixels a unit on a screen of that size.
    float FactorFor(Vector2 pixels) const;

protected:
    void OnEnable() override;

private:
    template <class T>
    void Set(T& field, T value)
    {
        field = value;
        Apply();
    }
    void Apply();

    ScaleMode m_scaleMode = ScaleMode::Constant;
    float m_scaleFactor = 1;
    Vector2 m_referenceResolution{800, 600};
    float m_matchWidthOrHeight = 0;
};

ENUMERATION(ScaleMode)
