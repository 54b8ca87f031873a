// The folder's part in the frame, and what its widgets do differently.

#include "client/core/CanvasExtension.h"
#include "client/gui/FDeltaFPS.h"
#include "client/gui/XImageSequence.h"
#include "engine/objects/Frame.h"

using XGUI::XImageSequence;

namespace
{
bool SetSequenceGray(Graphic& graphic, bool isGary, float saturation)
{
    auto* sequence = dynamic_cast<XImageSequence*>(&graphic);
    if (!sequence)
        return false;
    sequence->saturation = isGary ? saturation : 1;
    sequence->InitMaterial();
    return true;
}

[[maybe_unused]] const bool s_added = []
{
    CanvasExtension::AddGrayLook(&SetSequenceGray);
    Frame::Add(Phase::Reset,
               []
               {
                   FDeltaFPS::m_Instance = nullptr;
                   XImageSequence::s_Materials.clear();
               });
    return true;
}();
} // namespace
