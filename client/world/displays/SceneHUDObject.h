#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "client/world/displays/HUDObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/renderers/LineRenderer.h"

namespace RirUdero
{

/// Display at a position of the scene, which can also draw a line between two points.
class SceneHUDObject : public HUDObject
{
    REGISTERED(SceneHUDObject)

public:
    static inline State<std::int32_t> s_GUID{0};

    SceneHUDObject(std::string templateAsset, std::int32_t uid, std::int32_t type, std::int32_t cameraIdx);

    std::int32_t uid; ///< id that the creator has chosen

    void Init();
    void Load() override;
    void Update() override;
    void Dispose() override;
    /// Fades out, and then calls `done`.
    void ReleasePool(Action<> release);
    void LoadMaterial();

    /// Scales the display, as seen from the camera now.
    void SetScale(float scale);
    void DrawLine(float x1, float y1, float z1, float x2, float y2, float z2);
    void SheildLine(bool sheild);
    LineRenderer* lineRenderer() { return m_line.Get(*this, "line"); }
    LineRenderer* outLineRenderer() { return m_outLine.Get(*this, "outLine"); }

protected:
    void OnLoadComplete() override;

private:
    struct Line
    {
        Ref<LineRenderer> renderer;
        AssetManagement::HeldAsset<Material> material;
        LatestRequest load;

        LineRenderer* Get(const SceneHUDObject& of, const char* name);
    };

    Ref<Routine> LoadLine(Line SceneHUDObject::*line, std::string name);

    Line m_line, m_outLine;
};

} // namespace RirUdero
