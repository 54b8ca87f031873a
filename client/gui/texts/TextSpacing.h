#pragma once

#include "engine/ui/MeshEffect.h"
#include "engine/ui/Text.h"

/// Moves the characters of the text on its object apart.
class TextSpacing : public MeshEffect
{
    REGISTERED(TextSpacing)

public:
    float _textSpacing = 1; ///< further units between two characters
    Ref<Text> text;         ///< the one on the same object unless set

    void ModifyMesh(GraphicMesh& mesh) override;
};
