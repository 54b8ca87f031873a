#pragma once

#include "engine/ui/InputField.h"
#include "engine/ui/TextMeshInputField.h"

/// Two input fields for the scripts of the mini-program build.
class WXInput : public Component
{
    REGISTERED(WXInput)

public:
    Ref<TextMeshInputField> input;
    Ref<InputField> uinput;
};
