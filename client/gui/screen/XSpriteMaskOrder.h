#pragma once

#include "client/gui/screen/FXBehaviour.h"

namespace XGUI
{

/// Lets the sprite mask on its object cover what draws from the order of its canvas up to so many orders
/// above.
class XSpriteMaskOrder : public FXBehaviour
{
    REGISTERED(XSpriteMaskOrder)

public:
    std::int32_t interval = 50;

    void UpdateSortingOrder();

protected:
    void Start() override { UpdateSortingOrder(); }
};

} // namespace XGUI
