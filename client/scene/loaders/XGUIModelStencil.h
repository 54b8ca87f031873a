#pragma once

#include "client/scene/loaders/IModelStencil.h"
#include "engine/ui/Graphic.h"

class Renderer;

/// Makes the graphic on its object a mask for the models and effects below it: they show only inside its shape.
class XGUIModelStencil : public UIElement, public IModelStencil
{
    REGISTERED(XGUIModelStencil)

public:
    std::int32_t stencilRef = 2; ///< what the mask writes

    // Stored for content.
    bool includeUI = false;
    bool changeQueueRnender = false;
    std::int32_t queueSet = 3000;
    std::int32_t queue = 3000;

    Graphic* graphic() const { return m_Graphic; }
    /// Another graphic becomes the mask; the one before gets its material back.
    void setGraphic(Graphic* graphic);
    /// Takes the graphic on its own object.
    void Refresh();

    int StencilRef() const override { return stencilRef; }
    void TryGetRendererNdoProcess(SceneObject* gobj, int stencilComp) override;
    void AddRendererToStencil(Renderer& renderer, int stencilComp);
    /// The same for graphics.
    void TryGetGraphicNdoProcess(SceneObject* gobj, int stencilCompOp);
    void AddGraphicToStencil(Graphic& graphic, int stencilCompOp);

protected:
    void OnEnable() override;

private:
    Ref<Graphic> m_Graphic;
    Ref<Material> graphicMaterialBackUp; ///< what the mask had before
};
