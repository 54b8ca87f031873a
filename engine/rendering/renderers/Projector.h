#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/device/DrawList.h"
#include "engine/rendering/materials/Material.h"

/// Projects a material along its object's forward axis onto the surfaces ahead, like a slide projector.
class Projector : public Component
{
    REGISTERED(Projector)

public:
    bool orthographic = false;
    float orthographicSize = 10;
    float fieldOfView = 60;
    float aspect = 1;
    float nearPlane = 0.1f;
    float farPlane = 100;
    int ignoredLayers = 0;
    Ref<Material> material;

    /// Projection matrix: x and y from -1 to 1.
    Matrix4 worldToPicture() const;

    /// Draws the objects within the range of each projector once more, with the projector's material.
    static void AddAll(const View& view, DrawList& list);

protected:
    void OnEnable() override;
    void OnDisable() override;
};
