#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/device/RenderDevice.h"
#include "engine/rendering/materials/Material.h"

/// Lines on the ground of its object, in the picture of each camera.
class LineGrid : public Component, public CameraRenderedHook
{
    REGISTERED(LineGrid)

public:
    Color color = c_black;
    std::int32_t size = 0; ///< lines in each direction

    void OnCameraRendered(Camera& camera) override;

protected:
    /// Two points for each line.
    virtual void AddLines(std::vector<LinePoint>& points) const = 0;
    /// As many lines as can be told apart; a script may ask for any number.
    std::int32_t count() const { return std::clamp(size, 0, 4096); }

private:
    Ref<Material> lineMaterial;
    std::vector<LinePoint> m_points;
};

/// A square around the object, with a red and a blue axis.
class XEditorGroundGrid : public LineGrid
{
    REGISTERED(XEditorGroundGrid)

protected:
    void AddLines(std::vector<LinePoint>& points) const override;
};

/// A square beside the object that fades out towards its edges.
class XEditorGridAssistLine : public LineGrid
{
    REGISTERED(XEditorGridAssistLine)

public:
    XEditorGridAssistLine() { color = c_white; }

    // Kept for scripts; nothing here uses them.
    Ref<Transform> focusTs;
    Vector3 focusPos{0};

protected:
    void AddLines(std::vector<LinePoint>& points) const override;
};
