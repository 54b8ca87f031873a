/*
 * Places a cell on a circle around _CenterPos, at its own angle plus that of the wheel, and leaves
 * its rotation alone.
 */
#include "client/gui/lists/XSlipTurnCell.h"

#include "engine/objects/Register.h"

REGISTER(XSlipTurnCell, Component)
{
    c.Field<&XSlipTurnCell::radius>("radius");
    c.Field<&XSlipTurnCell::initAngles>("initAngles");
    c.Field<&XSlipTurnCell::_CenterPos>("_CenterPos");
    c.Field<&XSlipTurnCell::_Turn>("_Turn");
}

void XSlipTurnCell::LateUpdate()
{
    if (!_Turn)
        return;
    constexpr float c_pi = 3.14f; // the precision that existing templates were designed for
    // With initAngles at 90 and the wheel at 90, the cell lies left of the center.
    const float angle = (initAngles + _Turn->localEulerAngles().z) * c_pi / 180;
    transform()->setLocalPosition(
        {_CenterPos.x + radius * std::cos(angle), _CenterPos.y + radius * std::sin(angle), 0});
}
