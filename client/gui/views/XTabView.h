#pragma once

#include "client/gui/views/XView.h"

namespace XGUI
{

/// Plain view under another name for scripts.
class XTabView : public XView
{
    REGISTERED(XTabView)
};

} // namespace XGUI
