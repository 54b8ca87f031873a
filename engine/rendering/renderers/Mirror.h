#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/pictures/RenderTexture.h"

class Camera;

/// Base of level surfaces that show upside down what stands above them. Each camera that has one in view draws the
/// picture for it first.
class Mirror : public Component
{
    REGISTERED(Mirror)

public:
    /// What its picture is to be; without layers there is none.
    struct Wanted
    {
        int layers = 0;
        int size = 512;                 ///< of the picture's longer side, in pixels
        const Camera* camera = nullptr; ///< the only one that draws it; none for all
    };
    virtual Wanted wanted() const = 0;

    /// Hands the picture to the materials on its object and below, as "_ReflectionTex"; none takes it away.
    void Show(const Ref<RenderTexture>& picture);
    /// Around all that shows it.
    Bounds bounds() const;

    static const std::vector<Mirror*>& active();

protected:
    void OnEnable() override;
    void OnDisable() override;
};
