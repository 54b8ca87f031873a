#pragma once

#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

/// Writes what the slider on its object says.
class SliderHelper : public Component
{
    REGISTERED(SliderHelper)

public:
    Ref<Text> targetText;  ///< the value
    Ref<Text> targetText2; ///< the highest one

    void RefreshText();
    void OnSliderChange(float value);

protected:
    void Start() override;

private:
    Ref<Slider> m_Slider;
};
