#pragma once

#include "engine/objects/Math.h"

class Canvas;
class CanvasGroup;
class DrawList;
class Graphic;
class Transform;
struct PointerHit;
struct View;

/// All graphics below an outermost canvas, flat and in their order, so that drawing and pointers need not walk
/// the tree.
class CanvasContent
{
public:
    explicit CanvasContent(Canvas& root) : m_root(root) {}

    struct Item
    {
        Graphic* graphic;
        Canvas* canvas; ///< the nearest one
        int group;      ///< of fade groups; -1 for none
    };
    const std::vector<Item>& items();

    void AddDraws(const View& view, DrawList& list);
    /// What takes a pointer there, in the order of drawing. Looks at each graphic at most once.
    void AddHits(Vector2 screenPoint, std::vector<PointerHit>& hits);

    /// Something came, went, or changed its place among its siblings.
    static void Change() { ++s_changes; }
    static std::uint32_t changes() { return s_changes; }

private:
    /// The fade groups of one object.
    struct Group
    {
        std::size_t first, end; ///< in `m_members`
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
    std::uint32_t m_collected = 0; ///< the state of `s_changes` that the lists show

    static std::uint32_t s_changes;
};
