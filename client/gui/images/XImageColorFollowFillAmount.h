#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/tweening/Ease.h"

class Image;

/// Changes the colour of the image on its object with its fill amount.
class XImageColorFollowFillAmount : public Component
{
    REGISTERED(XImageColorFollowFillAmount)

public:
    Ease easeType = Ease::InQuad;
    Color color0 = c_white; ///< when empty
    Color color1 = c_white; ///< when full

protected:
    void Update() override;

private:
    Ref<Image> image;
};
