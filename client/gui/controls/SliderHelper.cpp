/*
 * Writes a slider's value and maximum into two optional texts, once at the start and again
 * whenever the value changes.
 */
#include "client/gui/controls/SliderHelper.h"

#include "engine/io/Text.h"
#include "engine/objects/Register.h"

REGISTER(SliderHelper, Component)
{
    c.Field<&SliderHelper::targetText>("targetText");
    c.Field<&SliderHelper::targetText2>("targetText2");
    c.Operation<&SliderHelper::RefreshText>("RefreshText");
    c.Operation<&SliderHelper::OnSliderChange>("OnSliderChange");
}

void SliderHelper::Start()
{
    m_Slider = GetComponent<Slider>();
    if (!m_Slider)
        return;
    m_Slider->onValueChanged->AddListener(this, &SliderHelper::OnSliderChange);
    RefreshText();
}

void SliderHelper::RefreshText()
{
    // The slider is found in Start, so earlier calls do nothing.
    if (!m_Slider)
        return;
    if (targetText)
        targetText->setText(ToText(m_Slider->value(), "0.00"));
    // A new maximum alone does not trigger this; it appears at the next value change or
    // RefreshText call.
    if (targetText2)
        targetText2->setText(ToText(m_Slider->maxValue(), "0.00"));
}

// The argument is not needed, as RefreshText reads the slider itself.
void SliderHelper::OnSliderChange(float)
{
    RefreshText();
}
