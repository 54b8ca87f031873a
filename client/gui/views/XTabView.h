#pragma once

#include "client/gui/views/XView.h"

namespace XGUI
{

/// A plain view, by the name that scripts know.
class XTabView : public XView
{
    REGISTERED(XTabView)
};

} // namespace XGUI
