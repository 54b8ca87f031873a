// The folder's part in the frame.

#include "client/gui_extra/HotSpotNode.h"
#include "client/gui_extra/SceneHeads.h"
#include "client/gui_extra/SystemTipGUI.h"
#include "client/gui_extra/UIAdpat.h"
#include "client/gui_extra/XSimpleTween.h"
#include "client/gui_extra/XUISafeAreaAdapter.h"
#include "engine/objects/Frame.h"

// The initialiser runs with the program's other statics and adds one step to the Reset phase; the
// flag exists only to make it run. The step clears state held in statics, which would otherwise
// outlast a reset.
[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   XGUI::XHotSpot::Reset();
                   UIAdpat::Reset();
                   XUISafeAreaAdapter::referenceSafeArea = {};
                   SystemTipGUI::Reset();
                   SceneHeads::Reset();
                   XGUI::XSimpleTween::s_Materials.clear();
               });
    return true;
}();
