#pragma once

#include "engine/rendering/device/Draw.h"
#include "engine/ui/Graphic.h"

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

    /// Whether it and all masks above it let the pointer through. Each answers once for all its elements.
    bool IsHit(const Ray& ray);
    /// Forgets the answers for the last ray.
    static void BeginCast();

    /// For drawing: what it leaves, in the outermost canvas's space.
    const Clip& clip() const { return m_clip; }

    /// For the rebuild pass: brings the rectangles and the culling of all elements up to date, if anything moved.
    static void ClipAll();
    /// A mask or an element has another place or size.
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
    std::uint32_t m_pass = 0; ///< in which the rectangle was last worked out
    std::uint32_t m_cast = 0; ///< for which it last answered
    bool m_isHit = false;

    static bool s_changed;
};
