#pragma once

#include "engine/ui/UIElement.h"

namespace XGUI
{

class XScrollRect;

/// Simulates perspective: scales its object down the higher it is in another rectangle.
class XDepthSize : public UIElement
{
    REGISTERED(XDepthSize)

public:
    Ref<XScrollRect> xScrollRect; ///< scroll view that moves it

    RectTransform* target() const { return m_Target; }
    void setTarget(Ref<RectTransform> target) { Set(m_Target, std::move(target)); }
    /// Scale at the height of the target's origin.
    float mrhpa() const { return m_Mrhpa; }
    void setMrhpa(float scale) { Set(m_Mrhpa, scale); }
    /// Scale at the target's height above its origin.
    float multiple() const { return m_Multiple; }
    void setMultiple(float scale) { Set(m_Multiple, scale); }
    /// Horizontal offset at that height.
    float offsetX() const { return m_OffsetX; }
    void setOffsetX(float offset) { Set(m_OffsetX, offset); }
    /// Vertical offset, downwards, when scrolled to the top.
    float squareRatio() const { return square_Ratio; }
    void setSquareRatio(float ratio) { Set(square_Ratio, ratio); }

    void SetSize();
    void ChangeSize(Vector2 scrolled);

protected:
    void OnCreate() override;

private:
    template <class T>
    void Set(T& field, T value)
    {
        if (std::exchange(field, value) != value)
            SetSize();
    }

    Ref<RectTransform> m_Target;
    float m_Mrhpa = 1;
    float m_Multiple = 1;
    float m_OffsetX = 0;
    float square_Ratio = 0;
    // Per unit of height:
    float multiple_Ratio = 1;
    float offsetX_Ratio = 0;
    std::optional<float> item_Y; ///< initial height; unset until it is first shown
};

} // namespace XGUI
