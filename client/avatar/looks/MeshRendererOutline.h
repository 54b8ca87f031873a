#pragma once

#include "engine/objects/Math.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/renderers/MeshRenderer.h"

/// Draws a coloured line around a plain mesh: the same shape once more, a little larger and inside out.
class MeshRendererOutline : public Component
{
    REGISTERED(MeshRendererOutline)

public:
    enum class ErrerFlag : std::int32_t
    {
        None = 0,
        FindNotMeshFilter = 1,
        FindNotShader = 2,
        FailToGenMaterial = 3
    };
    enum class ToggleFlag : std::int32_t
    {
        Off = 0,
        On = 1
    };
    enum class Cull : std::int32_t
    {
        Off = 0,
        Front = 1,
        Back = 2
    };

    bool isOn = true;
    Color outlineColor() const { return m_OutlineColor; }
    void setOutlineColor(Color color);
    float outlineSize() const { return m_OutlineSize; }
    void setOutlineSize(float size);
    /// Where the shape's picture has less alpha there is no outline.
    float alphaThreshold() const { return m_AlphaThreshold; }
    void setAlphaThreshold(float threshold);

    // Take effect when the outline is made.
    std::string shaderName = "X_Shader/A_Default/Color-Outline";
    bool alphaTestOn = true;
    ToggleFlag ZWrite = ToggleFlag::On;
    Cull CullMode = Cull::Front;
    float OffsetFactor = 0;
    float OffsetUnits = 0;
    std::int32_t renderQueueOffset = 1;
    /// Closes the gaps at hard edges, for small meshes.
    bool averageNormal = false;
    bool asyncAverageNormal = true;

    /// Looks for the shape, at the start and whenever another one has come in its place.
    void Find();
    /// Makes the outline when there is none, or anew. False when that cannot be; it is not tried again unless forced.
    bool GenOutlineObject(bool regeneral);
    bool IsValid() const { return meshFilter; }
    void Clear();
    /// Of the copy of the shape, as a routine.
    Ref<Routine> AverageNormal();
    ErrerFlag errerFlag() const { return m_ErrorFlag; }
    SceneObject* outlineObject() const { return m_OutlineObject; }

    Ref<MeshFilter> meshFilter;
    Ref<MeshRenderer> meshRenderer;
    Ref<Material> material; ///< of the outline
    Ref<Mesh> mesh;         ///< a copy of the shape, with normals of its own

protected:
    void Start() override { Find(); }
    void Update() override;
    void OnDestroy() override { Clear(); }

private:
    bool Fail(ErrerFlag reason);
    void AverageNormals();

    Ref<SceneObject> m_OutlineObject;
    Ref<Routine> m_Averaging;
    ErrerFlag m_ErrorFlag = ErrerFlag::None;
    Color m_OutlineColor{0, 1, 0, 1};
    float m_OutlineSize = 0.1f;
    float m_AlphaThreshold = 0.5f;
};

ENUMERATION(MeshRendererOutline::ErrerFlag)
ENUMERATION(MeshRendererOutline::ToggleFlag)
ENUMERATION(MeshRendererOutline::Cull)
