#pragma once

#include "engine/ui/MeshEffect.h"
#include "engine/ui/Text.h"

/// Changes the distance between the characters of the text on its object.
class TextSpacing : public MeshEffect
{
    REGISTERED(TextSpacing)

public:
    float _textSpacing = 1; ///< additional space between two characters
    Ref<Text> text;         ///< by default the one on the same object

    void ModifyMesh(GraphicMesh& mesh) override;
};
