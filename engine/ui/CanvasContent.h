#pragma once

#include "engine/objects/Math.h"

class Canvas;
class CanvasGroup;
class DrawList;
class Graphic;
class Transform;
struct PointerHit;
struct View;

/// Flat list of all graphics below an outermost canvas in drawing order, so that neither drawing nor pointers
/// walk the hierarchy.
class CanvasContent
{
public:
    explicit CanvasContent(Canvas& root) : m_root(root) {}

    struct Item
    {
        Graphic* graphic;
        Canvas* canvas; ///< the nearest one above
        int group;      ///< index of its fade group; -1 for none
    };
    const std::vector<Item>& items();

    void AddDraws(const View& view, DrawList& list);
    /// Adds the graphics under the pointer, in drawing order. Tests each graphic at most once.
    void AddHits(Vector2 screenPoint, std::vector<PointerHit>& hits);

    /// Call it after elements were added, removed or reordered.
    static void Change() { ++s_changes; }
    static std::uint32_t changes() { return s_changes; }

private:
    /// Fade groups on one object.
    struct Group
    {
        std::size_t first, end; ///< indices in `m_members`
        int parent;
        float alpha = 1;
        bool blocks = true;
    };

    void Collect(Transform& at, Canvas* canvas, int group);
    void UpdateGroups();

    Canvas& m_root;
    std::vector<Item> m_items;
    std::vector<Group> m_groups; ///< parents first
    std::vector<CanvasGroup*> m_members;
    std::uint32_t m_collected = 0; ///< value of `s_changes` when the lists were made

    static std::uint32_t s_changes;
};
