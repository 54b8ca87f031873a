// Texts turn grey by colours of their own, not by a material.

#include "client/core/CanvasExtension.h"
#include "client/gui/XText.h"
#include "client/gui/XTextMesh.h"

using namespace XGUI;

namespace
{
template <class T>
bool TurnGray(Graphic& graphic, bool isGary, float)
{
    auto* text = dynamic_cast<T*>(&graphic);
    if (text)
        text->SetGray(isGary);
    return text != nullptr;
}

[[maybe_unused]] const bool s_added = []
{
    CanvasExtension::AddGrayLook(&TurnGray<XTextMesh>);
    CanvasExtension::AddGrayLook(&TurnGray<XText>);
    return true;
}();
} // namespace
