#pragma once

#include "engine/ui/MeshEffect.h"

/// Colours the whole graphic from one edge to the other. Its own colour and alpha do not show through.
class GradientEffect : public MeshEffect
{
    REGISTERED(GradientEffect)

public:
    enum class Direction : std::int32_t
    {
        Horizontal = 0, ///< the top colour is at the left
        Vertical = 1
    };

    // Each shows at once, and is the one to return to after the grey look.
    Color topColor() const { return _topColor; }
    void setTopColor(Color color);
    Color bottomColor() const { return _bottomColor; }
    void setBottomColor(Color color);
    void SetGray(bool gray);

    void ModifyMesh(GraphicMesh& mesh) override;

private:
    void Show(Color top, Color bottom);

    static constexpr Color _garyTopColor{225 / 255.0f, 225 / 255.0f, 225 / 255.0f, 1};
    static constexpr Color _garyBottomColor{242 / 255.0f, 242 / 255.0f, 242 / 255.0f, 1};

    Direction m_Direction = Direction::Vertical;
    Color _topColor = c_white;
    Color _bottomColor = c_black;
    std::optional<Color> _topCacheColor; ///< none until it is set or turns grey
    std::optional<Color> _bottomCacheColor;
};

ENUMERATION(GradientEffect::Direction)
