#pragma once

#include "engine/ui/TextMeshText.h"

namespace XGUI
{

/// The text of nearly every view.
class XTextMesh : public TextMeshText
{
    REGISTERED(XTextMesh)
};

} // namespace XGUI
