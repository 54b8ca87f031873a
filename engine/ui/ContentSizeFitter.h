/*
 * Declares an element that sizes its own rectangle, with one choice of fit per axis. Both public
 * setters lead to Set, and ApplyLayout acts on what it stored.
 */
#pragma once

#include "engine/ui/UIElement.h"

/// Fits its rectangle to the size of its content.
class ContentSizeFitter : public UIElement
{
    REGISTERED(ContentSizeFitter)

public:
    enum class Fit : std::uint8_t
    {
        Off,
        Minimum,
        Preferred
    };

    ContentSizeFitter() : UIElement(Part::SizeFitter) {}

    Fit horizontalFit() const { return m_fits[0]; }
    void setHorizontalFit(Fit fit) { Set(0, fit); }
    Fit verticalFit() const { return m_fits[1]; }
    void setVerticalFit(Fit fit) { Set(1, fit); }

protected:
    void OnEnable() override;
    void OnRectChanged() override;
    void ApplyLayout(int axis) override;

private:
    void Set(int axis, Fit fit);

    // Index 0 is horizontal and 1 vertical, as for the axis of ApplyLayout. Both start as Off, so
    // a new fitter changes nothing.
    std::array<Fit, 2> m_fits{Fit::Off, Fit::Off};
};

ENUMERATION(ContentSizeFitter::Fit)
