#pragma once

#include "client/gui/screen/FXBehaviour.h"

namespace XGUI
{

/// Sets the range of the sprite mask on its object: from the order of its canvas up to an offset from it.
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
