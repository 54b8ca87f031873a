#pragma once

#include "engine/ui/MeshEffect.h"

class Image;

/// Draws the image in one half of its rectangle and a mirrored copy in the other.
class XMirrorImage : public MeshEffect
{
    REGISTERED(XMirrorImage)

public:
    /// Side of the copy.
    enum class MirrorDirection : std::int32_t
    {
        Right = 0,
        Left = 1,
        Down = 2
    };

    MirrorDirection m_MirrorDirection = MirrorDirection::Right;
    float m_Offset = 0; ///< distance between the halves

    void ModifyMesh(GraphicMesh& mesh) override;

private:
    void Squeeze(GraphicMesh& mesh, const Image& image, const Rect& rect) const;
    int axis() const { return m_MirrorDirection == MirrorDirection::Down; }
};

ENUMERATION(XMirrorImage::MirrorDirection)
