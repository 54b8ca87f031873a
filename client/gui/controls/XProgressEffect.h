#pragma once

#include "client/gui/controls/XProgress.h"

namespace XGUI
{

/// Progress bar with a marker at the end of the filled part.
class XProgressEffect : public XProgress
{
    REGISTERED(XProgressEffect)

public:
    /// Must have the length of the full bar when it is created or first gets a value.
    Ref<RectTransform> content;
    Ref<RectTransform> effect; ///< marker

    void setValue(float newValue) override;

protected:
    void OnCreate() override;
    void PlaceMarker() override;

private:
    void ReadSize();

    Vector2 oriSize{0};
};

} // namespace XGUI
