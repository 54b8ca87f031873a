#pragma once

#include "client/gui/ItemRenderer.h"

class CanvasGroup;
class GradientEffect;
class Outline;
class Shadow;

namespace XGUI
{

class XImage;
class XImageSequence;
class XTextMesh;

/// A short message on the screen, with the parts that its template has. Each may be none.
class AlertRenderer : public ItemRenderer
{
    REGISTERED(AlertRenderer)

public:
    Ref<CanvasGroup> canvasGroup; ///< fades it; always there
    Ref<XTextMesh> label;
    Vector2 offset{0}; ///< for scripts alone
    Ref<GradientEffect> effectColor;
    Ref<Outline> outLine;
    Ref<Shadow> shadow;
    Ref<XImage> BackBoder;
    Ref<XImage> Icon;
    Ref<XImageSequence> IconSequence;

    using ItemRenderer::SetData;
    void SetData(SceneObject& object);
    /// With its tweens.
    void Destroy();
};

} // namespace XGUI
