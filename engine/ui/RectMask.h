#pragma once

#include "engine/rendering/Draw.h"
#include "engine/ui/UIElement.h"

class Camera;
class Graphic;

/// Shows the elements registered with it only inside its own rectangle and those of all masks above it.
class RectMask : public UIElement
{
    REGISTERED(RectMask)

public:
    /// Registering twice is one entry.
    void AddClippable(Graphic& element);
    void RemoveClippable(Graphic& element);

    /// The mask that clips the element: the nearest above its object, unless a canvas with an order of its own
    /// lies between them.
    static RectMask* Above(const UIElement& element, bool ignoreCanvases = false);

    /// Within it and within all masks above it, as the camera sees them.
    bool Contains(Vector2 screenPoint, Camera* camera);

    /// For drawing: what it leaves, in the outermost canvas's space.
    const Clip& clip() const { return m_clip; }

    /// For the rebuild pass: brings the rectangles and the culling of all elements up to date.
    static void ClipAll();

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

private:
    void Tell();
    void UpdateClip(std::uint32_t pass);
    void Cull();

    Clip m_clip;
    std::vector<Graphic*> m_elements;
    std::uint32_t m_pass = 0; ///< in which the rectangle was last worked out
};
