/*
 * Draws a graphic into the stencil early, then lets the renderers below the object show only where
 * the stencil equals stencilRef. OnEnable calls Refresh, which hands the object's own graphic to
 * setGraphic; that takes the mask off the last graphic, puts it on the new one and sets the
 * comparison of the renderers. m_Graphic and graphicMaterialBackUp belong together: the second is
 * the material to give back to the first.
 */
#include "client/scene/loaders/XGUIModelStencil.h"

#include "client/assets/XShader.h"
#include "client/scene/loaders/ModelStencilUtility.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/Renderer.h"

static constexpr const char* c_maskShader = "X_Shader/G_GUI/ModelStenil";
static constexpr int c_maskQueue = 2450, c_interfaceQueue = 3000; // the mask comes before the models

REGISTER(XGUIModelStencil, UIElement)
{
    using T = XGUIModelStencil;
    c.Interface<IModelStencil>();
    c.Field<&T::stencilRef>("stencilRef");
    c.Field<&T::includeUI>("includeUI");
    c.Field<&T::changeQueueRnender>("changeQueueRnender");
    c.Field<&T::queueSet>("queueSet");
    c.Field<&T::queue>("queue");
    c.Property<&T::StencilRef>("StencilRef");
    c.Property<&T::graphic, &T::setGraphic>("graphic");
    c.Operation<&T::Refresh>("Refresh");
    c.Operation<&T::TryGetRendererNdoProcess>("TryGetRendererNdoProcess");
    c.Operation<&T::AddRendererToStencil>("AddRendererToStencil");
    c.Operation<&T::TryGetGraphicNdoProcess>("TryGetGraphicNdoProcess");
    c.Operation<&T::AddGraphicToStencil>("AddGraphicToStencil");
    c.Operation<[](XGUIModelStencil&, Material*) -> Material* { return nullptr; }>("GetMat");
    c.Operation<[](XGUIModelStencil&) {}>("Dispose");
}

void XGUIModelStencil::OnEnable()
{
    UIElement::OnEnable();
    Refresh();
}

void XGUIModelStencil::Refresh()
{
    setGraphic(GetComponent<Graphic>());
}

void XGUIModelStencil::setGraphic(Graphic* graphic)
{
    if (m_Graphic)
    {
        // This comes before the exchange of materials, because afterwards the mask can no longer
        // be reached through the graphic.
        if (Material* material = m_Graphic->material())
            ModelStencilUtility::Set(*material, stencilRef, CompareFunction::Disabled, c_interfaceQueue);
        m_Graphic->setMaterial(graphicMaterialBackUp);
    }
    m_Graphic = graphic;
    // The backup is taken after the last graphic got its material back. When Refresh passes the
    // same graphic again, the mask would otherwise be stored as its original.
    graphicMaterialBackUp = graphic ? graphic->material() : nullptr;
    if (graphic)
    {
        const auto isMask = [&]
        {
            const Material* material = graphic->material();
            return material && material->shader() && material->shader()->name() == c_maskShader;
        };
        // A graphic that already has the mask shader keeps its material, which is then the backup
        // too.
        if (!isMask())
            if (Material* mask = XShader::GetMaterial("ModelStencilMat"))
                graphic->setMaterial(mask);
        // Tested a second time, because GetMaterial may have given nothing or a material with
        // another shader.
        if (isMask())
            ModelStencilUtility::Set(*graphic->material(), stencilRef, CompareFunction::Always, c_maskQueue);
        else
            Log::Warning("没有找到模型蒙版shader: X_Shader/G_GUI/ModelStenil");
    }
    // With a mask, Equal limits the renderers to its shape; without one, Disabled ends the
    // comparison.
    TryGetRendererNdoProcess(sceneObject(),
                             static_cast<int>(graphic ? CompareFunction::Equal : CompareFunction::Disabled));
}

void XGUIModelStencil::TryGetRendererNdoProcess(SceneObject* gobj, int stencilComp)
{
    if (gobj)
        gobj->ForEachInChildren<Renderer>(false, [&](Renderer& renderer)
                                          { AddRendererToStencil(renderer, stencilComp); });
}

void XGUIModelStencil::AddRendererToStencil(Renderer& renderer, int stencilComp)
{
    ModelStencilUtility::Set(renderer, stencilRef, static_cast<CompareFunction>(stencilComp));
}

void XGUIModelStencil::TryGetGraphicNdoProcess(SceneObject* gobj, int stencilCompOp)
{
    if (gobj)
        gobj->ForEachInChildren<Graphic>(false, [&](Graphic& graphic)
                                         { AddGraphicToStencil(graphic, stencilCompOp); });
}

void XGUIModelStencil::AddGraphicToStencil(Graphic& graphic, int stencilCompOp)
{
    // Queue 3000 comes after the mask's 2450, so the stencil is filled before the graphic is
    // compared with it.
    if (Material* material = graphic.material())
        ModelStencilUtility::Set(*material, stencilRef, static_cast<CompareFunction>(stencilCompOp),
                                 c_interfaceQueue);
}
