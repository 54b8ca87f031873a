#pragma once

#include "engine/ui/Graphic.h"

namespace XGUI
{

/// Takes pointers without drawing anything.
class XNoDrawingView : public Graphic
{
    REGISTERED(XNoDrawingView)

public:
    void SetMaterialDirty() override {}
    void SetVerticesDirty() override {}

protected:
    void OnPopulateMesh(GraphicMesh&) override {}
};

} // namespace XGUI
