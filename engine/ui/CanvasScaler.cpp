/*
 * Works out how many pixels one canvas unit covers, from the scale mode and the size of the
 * screen. The setters store their value and then, like OnEnable, go through Apply, which has the
 * canvas follow the change. FactorFor itself only reads the settings.
 */
#include "engine/ui/CanvasScaler.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/Canvas.h"

REGISTER_ENUM(ScaleMode)
{
    c.Value("Constant", ScaleMode::Constant);
    c.Value("WithScreenSize", ScaleMode::WithScreenSize);
    c.Value("PhysicalSize", ScaleMode::PhysicalSize);
    c.Value("ToFit", ScaleMode::ToFit);
}

REGISTER(CanvasScaler, UIElement)
{
    c.Field<&CanvasScaler::m_scaleMode>("scaleMode", Marks::Content);
    c.Field<&CanvasScaler::m_scaleFactor>("scaleFactor", Marks::Content);
    c.Field<&CanvasScaler::m_referenceResolution>("referenceResolution", Marks::Content);
    c.Field<&CanvasScaler::m_matchWidthOrHeight>("matchWidthOrHeight", Marks::Content);
    c.Property<&CanvasScaler::scaleMode, &CanvasScaler::setScaleMode>("scaleMode");
    c.Property<&CanvasScaler::scaleFactor, &CanvasScaler::setScaleFactor>("scaleFactor");
    c.Property<&CanvasScaler::referenceResolution, &CanvasScaler::setReferenceResolution>(
        "referenceResolution");
    c.Property<&CanvasScaler::matchWidthOrHeight, &CanvasScaler::setMatchWidthOrHeight>("matchWidthOrHeight");
    c.Field<&CanvasScaler::dynamicPixelsPerUnit>("dynamicPixelsPerUnit");
    c.Field<&CanvasScaler::referencePixelsPerUnit>("referencePixelsPerUnit");
}

float CanvasScaler::FactorFor(Vector2 pixels) const
{
    const bool isToFit = m_scaleMode == ScaleMode::ToFit;
    // Constant and PhysicalSize end here. So does a reference resolution with a zero or negative
    // side, which could not be divided by.
    if ((!isToFit && m_scaleMode != ScaleMode::WithScreenSize) || m_referenceResolution.x <= 0 ||
        m_referenceResolution.y <= 0)
        return m_scaleFactor;
    Vector2 ratio = pixels / m_referenceResolution;
    // A screen of 1600 x 900 and a reference of 800 x 600 give ratios 2 and 1.5. With the smaller
    // one the reference takes 1200 x 900 pixels and fits.
    if (isToFit)
        return std::min(ratio.x, ratio.y);
    float match = Clamp01(m_matchWidthOrHeight);
    // Weighted geometric mean: ratios 2 and 1.5 give 2 for match 0, 1.5 for match 1 and about 1.73
    // for 0.5. Doubled width and halved height cancel out at 0.5.
    return std::pow(ratio.x, 1 - match) * std::pow(ratio.y, match);
}

void CanvasScaler::Apply()
{
    // While disabled, a setter only stores its value; OnEnable applies it later.
    if (isActiveAndEnabled())
        if (auto* canvas = GetComponent<Canvas>())
            canvas->Follow();
}

void CanvasScaler::OnEnable()
{
    UIElement::OnEnable();
    Apply();
}
