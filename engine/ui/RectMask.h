#pragma once

#include "engine/rendering/device/Draw.h"
#include "engine/ui/Graphic.h"

/// Clips the elements registered with it to its own rectangle and those of all masks above it.
class RectMask : public UIElement
{
    REGISTERED(RectMask)

public:
    /// Registers an element; repeated calls have no effect.
    void AddClippable(Graphic& element);
    void RemoveClippable(Graphic& element);

    /// Mask that clips the element: the nearest above its object, unless a canvas with its own sorting order
    /// lies between them.
    static RectMask* Above(const UIElement& element, bool ignoreCanvases = false);

    /// Whether the ray passes through it and all masks above it. Tested once per ray for all elements.
    bool IsHit(const Ray& ray);
    /// Clears the results of the last ray.
    static void BeginCast();

    /// Clipping rectangle for drawing, in the outermost canvas's space.
    const Clip& clip() const { return m_clip; }

    /// For the rebuild pass: updates rectangles and culling of all elements, if anything has moved.
    static void ClipAll();
    /// Call it after a mask or an element has moved or changed its size.
    static void Change() { s_changed = true; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnRectChanged() override { Change(); }
    void OnMoved() override { Change(); }

private:
    void Tell();
    void UpdateClip(std::uint32_t pass);
    void Cull();
    std::vector<Graphic::MaskEntry>::iterator EntryOf(Graphic& element) const;

    Clip m_clip;
    std::vector<Graphic*> m_elements; ///< with gaps
    std::size_t m_gaps = 0;
    std::uint32_t m_pass = 0; ///< id of the last pass that updated the rectangle
    std::uint32_t m_cast = 0; ///< id of the last ray that was tested
    bool m_isHit = false;

    static bool s_changed;
};
