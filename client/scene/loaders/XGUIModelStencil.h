#pragma once

#include "client/scene/loaders/IModelStencil.h"
#include "engine/ui/Graphic.h"

class Renderer;

/// Makes the object's graphic a mask for the models and effects below it: they are visible inside its shape only.
class XGUIModelStencil : public UIElement, public IModelStencil
{
    REGISTERED(XGUIModelStencil)

public:
    std::int32_t stencilRef = 2; ///< stencil value of the mask

    // Stored for the content
    bool includeUI = false;
    bool changeQueueRnender = false;
    std::int32_t queueSet = 3000;
    std::int32_t queue = 3000;

    Graphic* graphic() const { return m_Graphic; }
    /// Uses another graphic as the mask; the last one gets its material back.
    void setGraphic(Graphic* graphic);
    /// Uses the object's own graphic.
    void Refresh();

    int StencilRef() const override { return stencilRef; }
    void TryGetRendererNdoProcess(SceneObject* gobj, int stencilComp) override;
    void AddRendererToStencil(Renderer& renderer, int stencilComp);
    /// Does the same for graphics.
    void TryGetGraphicNdoProcess(SceneObject* gobj, int stencilCompOp);
    void AddGraphicToStencil(Graphic& graphic, int stencilCompOp);

protected:
    void OnEnable() override;

private:
    Ref<Graphic> m_Graphic;
    Ref<Material> graphicMaterialBackUp; ///< the graphic's material before the mask
};
