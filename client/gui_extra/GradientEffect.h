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

    // Setting one ends the grey look.
    Color topColor() const { return m_isGray ? _garyTopColor : _topColor; }
    void setTopColor(Color color);
    Color bottomColor() const { return m_isGray ? _garyBottomColor : _bottomColor; }
    void setBottomColor(Color color);
    void SetGray(bool gray);

    void ModifyMesh(GraphicMesh& mesh) override;

private:
    static constexpr Color _garyTopColor{225 / 255.0f, 225 / 255.0f, 225 / 255.0f, 1};
    static constexpr Color _garyBottomColor{242 / 255.0f, 242 / 255.0f, 242 / 255.0f, 1};

    Direction m_Direction = Direction::Vertical;
    Color _topColor = c_white;
    Color _bottomColor = c_black;
    bool m_isGray = false;
};

ENUMERATION(GradientEffect::Direction)
