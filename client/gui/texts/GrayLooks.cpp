// Grey styles without the shared material: texts change their colours, image sequences their own material.

#include "client/gui/images/CanvasExtension.h"
#include "client/gui/images/XImageSequence.h"
#include "client/gui/texts/XText.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/AtStart.h"

using namespace XGUI;

namespace
{
// Handles one type of text and returns false for other graphics, which stay untouched. The
// saturation is ignored, since texts only switch between two states; the parameter keeps the
// signature equal to that of TurnSequenceGray.
template <class T>
bool TurnGray(Graphic& graphic, bool isGary, float)
{
    auto* text = dynamic_cast<T*>(&graphic);
    if (text)
        text->SetGray(isGary);
    return text != nullptr;
}

bool TurnSequenceGray(Graphic& graphic, bool isGary, float saturation)
{
    auto* sequence = dynamic_cast<XImageSequence*>(&graphic);
    if (!sequence)
        return false;
    // A saturation of 1 restores full colour. It is set before InitMaterial is called, so that the
    // material is set up with the new value.
    sequence->saturation = isGary ? saturation : 1;
    sequence->InitMaterial();
    return true;
}

const AtStart s_added = []
{
    CanvasExtension::AddGrayLook(&TurnGray<XTextMesh>);
    CanvasExtension::AddGrayLook(&TurnGray<XText>);
    CanvasExtension::AddGrayLook(&TurnSequenceGray);
};
} // namespace
