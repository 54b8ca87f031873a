#pragma once

#include "client/gui/lists/XListView.h"

namespace XGUI
{

/// A list view under the name that some content uses.
class XTreeView : public XListView
{
    REGISTERED(XTreeView)
};

} // namespace XGUI
