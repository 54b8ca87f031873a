#pragma once

#include "engine/rendering/camera/Camera.h"

/// View that is being drawn: that of a camera, or the overlay over all of them.
struct View
{
    View() = default;
    explicit View(Camera& camera);
    /// View of some layers in a mirror that faces along `up`, without what lies behind the mirror.
    View Mirrored(Vector3 middle, Vector3 up, int layers) const;
    /// View for the overlay: world units are the screen's pixels, from the lower left.
    static View Overlay();

    Camera* camera = nullptr; ///< null for the overlay
    int width = 1;            ///< of the target, in pixels
    int height = 1;
    Matrix4 worldToCamera{1};
    Matrix4 worldToClip{1};
    Vector3 eye{0};
    bool isMirrored = false; ///< left and right are swapped
    Frustum frustum;
    int cullingMask = -1;

    bool Shows(int layer) const { return cullingMask & static_cast<int>(1u << (layer & 31)); }
    /// Distance along the view direction.
    float DepthOf(Vector3 point) const
    {
        return worldToCamera[0][2] * point.x + worldToCamera[1][2] * point.y + worldToCamera[2][2] * point.z +
               worldToCamera[3][2];
    }
};
