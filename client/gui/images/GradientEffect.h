#pragma once

#include "engine/ui/MeshEffect.h"

/// Gradient over the whole graphic. Replaces its own colour and alpha.
class GradientEffect : public MeshEffect
{
    REGISTERED(GradientEffect)

public:
    enum class Direction : std::int32_t
    {
        Horizontal = 0, ///< with the top colour on the left
        Vertical = 1
    };

    // Take effect at once, and are restored after the grey style.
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
    std::optional<Color> _topCacheColor; ///< unset until the colour is set or turns grey
    std::optional<Color> _bottomCacheColor;
};

ENUMERATION(GradientEffect::Direction)
