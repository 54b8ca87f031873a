// The folder's part in the frame.

#include "client/gui/controls/HotSpotNode.h"
#include "client/gui/images/CanvasExtension.h"
#include "client/gui/images/XBlur.h"
#include "client/gui/images/XImageSequence.h"
#include "client/gui/lists/XAnnulusListView.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/messages/SystemTipGUI.h"
#include "client/gui/motion/XSimpleTween.h"
#include "client/gui/screen/XUISafeAreaAdapter.h"
#include "engine/objects/Frame.h"
#include "engine/rendering/materials/Material.h"

using namespace XGUI;

// The lambda runs once while the program's static objects are set up, so the step registers
// itself; the bool only gives the initialiser something to fill.
[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   // These materials, counters and the safe area are static, so they outlive the
                   // widgets that use them and have to be put back by hand. A new static of this
                   // kind in the folder needs its line here too.
                   XBlur::s_BlurMaterial = nullptr;
                   XImageSequence::s_Materials.clear();
                   XListView::GloablFrameCreateCount = 0;
                   XAnnulusListView::GloablFrameCreateCount = 0;
                   XHotSpot::Reset();
                   XUISafeAreaAdapter::referenceSafeArea = {};
                   SystemTipGUI::Reset();
                   XSimpleTween::s_Materials.clear();
                   CanvasExtension::s_GrayMaterial = nullptr;
                   CanvasExtension::s_DimMaterial = nullptr;
               });
    return true;
}();
