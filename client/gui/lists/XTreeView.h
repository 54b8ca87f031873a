#pragma once

#include "client/gui/lists/XListView.h"

namespace XGUI
{

/// List view under another name for existing content.
class XTreeView : public XListView
{
    REGISTERED(XTreeView)
};

} // namespace XGUI
