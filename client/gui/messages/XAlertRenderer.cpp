// Parts of a short message.

#include "client/core/EngineExtension.h"
#include "client/gui/images/GradientEffect.h"
#include "client/gui/images/XImageSequence.h"
#include "client/gui/messages/XAlert.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Shadow.h"

using namespace XGUI;

REGISTER(XAlert::AlertRenderer, ItemRenderer)
{
    c.Field<&XAlert::AlertRenderer::canvasGroup>("canvasGroup", Marks::ReadWrite);
    c.Field<&XAlert::AlertRenderer::label>("label", Marks::ReadWrite);
    c.Field<&XAlert::AlertRenderer::offset>("offset", Marks::ReadWrite);
    c.Field<&XAlert::AlertRenderer::effectColor>("effectColor", Marks::ReadWrite);
    c.Field<&XAlert::AlertRenderer::outLine>("outLine", Marks::ReadWrite);
    c.Field<&XAlert::AlertRenderer::shadow>("shadow", Marks::ReadWrite);
    c.Field<&XAlert::AlertRenderer::BackBoder>("BackBoder", Marks::ReadWrite);
    c.Field<&XAlert::AlertRenderer::Icon>("Icon", Marks::ReadWrite);
    c.Field<&XAlert::AlertRenderer::IconSequence>("IconSequence", Marks::ReadWrite);
    c.Operation<Overload<SceneObject&>(&XAlert::AlertRenderer::SetData)>("SetData");
    c.Operation<&XAlert::AlertRenderer::Destroy>("Destroy");
}

/// Component on the child at that path.
template <class T>
static T* Part(SceneObject& object, std::string_view path)
{
    // The path is relative to the object, so "item/icon" is the child "icon" of its child "item".
    // A missing child or component gives null, which lets a template leave out parts.
    const Transform* child = object.transform()->Find(path);
    return child ? child->GetComponent<T>() : nullptr;
}

// Runs each time an item comes into use, also for one from the pool, and looks up the parts anew.
// The paths have to match the names in the template; the label and its three effects are all on
// "Text".
void XAlert::AlertRenderer::SetData(SceneObject& object)
{
    // Added when the template has none, since `XAlert` uses the group without checking it for
    // null.
    canvasGroup = EngineExtension::TryAddComponent<CanvasGroup>(object);
    ItemRenderer::SetData(0, object);
    label = Part<XTextMesh>(object, "Text");
    effectColor = Part<GradientEffect>(object, "Text");
    outLine = Part<Outline>(object, "Text");
    shadow = Part<Shadow>(object, "Text");
    BackBoder = Part<XImage>(object, "item/backBoder");
    Icon = Part<XImage>(object, "item/icon");
    IconSequence = Part<XImageSequence>(object, "item/imageSequence");
}

void XAlert::AlertRenderer::Destroy()
{
    // Comes before the object is destroyed, so no fade keeps running on its group.
    Tweens::Kill(canvasGroup);
    ItemRenderer::Destroy();
}
