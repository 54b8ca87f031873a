#pragma once

#include "engine/ui/MeshEffect.h"

/// Drop shadow: draws a copy of the graphic behind it.
class Shadow : public MeshEffect
{
    REGISTERED(Shadow)

public:
    Color effectColor() const { return m_effectColor; }
    void setEffectColor(Color color) { Set(m_effectColor, color); }
    Vector2 effectDistance() const { return m_effectDistance; }
    void setEffectDistance(Vector2 distance) { Set(m_effectDistance, distance); }
    /// Whether the copy fades with the graphic.
    bool useGraphicAlpha() const { return m_useGraphicAlpha; }
    void setUseGraphicAlpha(bool use) { Set(m_useGraphicAlpha, use); }

    void ModifyMesh(GraphicMesh& mesh) override;

protected:
    /// Adds copies behind the mesh, one for each offset.
    void AddBehind(GraphicMesh& mesh, std::span<const Vector2> offsets) const;

private:
    template <class T>
    void Set(T& field, T value)
    {
        if (std::exchange(field, value) != value && graphic())
            graphic()->SetVerticesDirty();
    }

    Color m_effectColor{0, 0, 0, 0.5f};
    Vector2 m_effectDistance{1, -1};
    bool m_useGraphicAlpha = true;
};

/// Outline: draws copies behind the graphic on all four sides.
class Outline : public Shadow
{
    REGISTERED(Outline)

public:
    void ModifyMesh(GraphicMesh& mesh) override;
};
