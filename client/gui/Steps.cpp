// The folder's part in the frame.

#include "client/gui/FDeltaFPS.h"
#include "client/gui/VirtualInputManager.h"
#include "client/gui/XAnnulusListView.h"
#include "client/gui/XBlur.h"
#include "client/gui/XImageSequence.h"
#include "client/gui/XListView.h"
#include "engine/objects/Frame.h"

[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   FDeltaFPS::m_Instance = nullptr;
                   VirtualInputManager::Reset();
                   XGUI::XBlur::s_BlurMaterial = nullptr;
                   XGUI::XImageSequence::s_Materials.clear();
                   XGUI::XListView::GloablFrameCreateCount = 0;
                   XGUI::XAnnulusListView::GloablFrameCreateCount = 0;
               });
    return true;
}();
