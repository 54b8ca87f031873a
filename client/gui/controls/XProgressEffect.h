#pragma once

#include "client/gui/controls/XProgress.h"

namespace XGUI
{

/// A bar with a marker at the end of what is filled.
class XProgressEffect : public XProgress
{
    REGISTERED(XProgressEffect)

public:
    Ref<RectTransform> content; ///< as long as the full bar when this is created or first told a value
    Ref<RectTransform> effect;  ///< the marker

    void setValue(float newValue) override;

protected:
    void OnCreate() override;
    void PlaceMarker() override;

private:
    Vector2 oriSize{0};
};

} // namespace XGUI
