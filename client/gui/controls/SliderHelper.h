#pragma once

#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

/// Shows the value of the slider on its object as text.
class SliderHelper : public Component
{
    REGISTERED(SliderHelper)

public:
    Ref<Text> targetText;  ///< value
    Ref<Text> targetText2; ///< maximum

    void RefreshText();
    void OnSliderChange(float value);

protected:
    void Start() override;

private:
    Ref<Slider> m_Slider;
};
