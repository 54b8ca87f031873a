#pragma once

#include "engine/objects/Routine.h"
#include "engine/ui/LayoutGroup.h"

namespace XGUI
{

/// Places its children on an ellipse that fills the rectangle: the first at the top, the others clockwise.
class XCircleLayout : public LayoutGroup
{
    REGISTERED(XCircleLayout)

public:
    void RefreshLayout();
    /// Places the children one frame later.
    Ref<Routine> LayoutCoroutine();
    void CaclRadius(int count);

    float radiusX = 0;
    float radiusY = 0;
    float radian = 0; ///< angle between two children

protected:
    void ApplyLayout(int axis) override;
};

} // namespace XGUI
