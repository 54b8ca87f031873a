#pragma once

#include "engine/ui/Graphic.h"

/// Base of effects that modify the mesh of the graphic on their object whenever it is built.
class MeshEffect : public UIElement
{
    REGISTERED(MeshEffect)

public:
    Graphic* graphic() const { return GetComponent<Graphic>(); }

    virtual void ModifyMesh(GraphicMesh& mesh) = 0;
    /// Has the mesh built again.
    void Refresh();

protected:
    void OnEnable() override;
    void OnDisable() override;
};
