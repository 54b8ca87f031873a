#pragma once

#include "engine/ui/UIElement.h"

enum class ScaleMode : std::uint8_t
{
    Constant,
    WithScreenSize,
    PhysicalSize, ///< stored, but treated as a constant size
    ToFit         ///< as large as possible with the whole reference resolution on the screen
};

/// Sets the number of pixels per unit of its canvas.
class CanvasScaler : public UIElement
{
    REGISTERED(CanvasScaler)

public:
    ScaleMode scaleMode() const { return m_scaleMode; }
    void setScaleMode(ScaleMode mode) { Set(m_scaleMode, mode); }
    float scaleFactor() const { return m_scaleFactor; }
    void setScaleFactor(float factor) { Set(m_scaleFactor, factor); }
    /// Screen size for which the user interface was designed.
    Vector2 referenceResolution() const { return m_referenceResolution; }
    void setReferenceResolution(Vector2 size) { Set(m_referenceResolution, size); }
    /// 0 scales with the screen's width, 1 with its height.
    float matchWidthOrHeight() const { return m_matchWidthOrHeight; }
    void setMatchWidthOrHeight(float match) { Set(m_matchWidthOrHeight, match); }

    /// Pixels per unit for texts of a canvas in a scene; takes effect at the start of the next frame.
    float dynamicPixelsPerUnit = 1;
    float referencePixelsPerUnit = 100; ///< stored, but not used

    /// Pixels per unit on a screen of that size.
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
