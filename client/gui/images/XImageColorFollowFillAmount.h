#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/tweening/Ease.h"

class Image;

/// Colours the image on its object by how far it is filled.
class XImageColorFollowFillAmount : public Component
{
    REGISTERED(XImageColorFollowFillAmount)

public:
    Ease easeType = Ease::InQuad;
    Color color0 = c_white; ///< empty
    Color color1 = c_white; ///< full

protected:
    void Update() override;

private:
    Ref<Image> image;
};
