#pragma once

#include "engine/objects/SceneObject.h"

class UIElement;

/// A rectangle that keeps its place and size relative to its parent's. Everything follows at once: a parent's
/// new size moves and resizes what is below it in the same statement.
class RectTransform : public Transform
{
    REGISTERED(RectTransform)

public:
    /// Null for other transforms.
    static RectTransform* Of(Transform* transform);

    /// The part of the parent's rectangle that this one is tied to, 0 to 1 from the lower left.
    Vector2 anchorMin() const { return m_anchorMin; }
    void setAnchorMin(Vector2 anchor) { Set(m_anchorMin, anchor); }
    Vector2 anchorMax() const { return m_anchorMax; }
    void setAnchorMax(Vector2 anchor) { Set(m_anchorMax, anchor); }
    /// The point of its own rectangle that stands at its position.
    Vector2 pivot() const { return m_pivot; }
    void setPivot(Vector2 pivot) { Set(m_pivot, pivot); }
    /// The pivot's place, seen from the same point of the anchored part.
    Vector2 anchoredPosition() const { return m_anchoredPosition; }
    void setAnchoredPosition(Vector2 position) { Set(m_anchoredPosition, position); }
    /// How much larger it is than the anchored part.
    Vector2 sizeDelta() const { return m_sizeDelta; }
    void setSizeDelta(Vector2 delta) { Set(m_sizeDelta, delta); }
    /// Its corners, seen from those of the anchored part. Setting one keeps the other.
    Vector2 offsetMin() const { return m_anchoredPosition - m_pivot * m_sizeDelta; }
    void setOffsetMin(Vector2 offset);
    Vector2 offsetMax() const { return offsetMin() + m_sizeDelta; }
    void setOffsetMax(Vector2 offset);

    /// In its own space, where the pivot is the origin.
    const Rect& rect() const { return m_rect; }
    Vector2 size() const { return m_rect.size(); }
    /// Solves for the size delta. The axis is 0 for the width, 1 for the height.
    void SetSizeWithCurrentAnchors(int axis, float size);
    void setSize(Vector2 size);

    /// Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> worldCorners() const;

    /// Those enabled on this object, in the order they were.
    const std::vector<UIElement*>& elements() const { return m_elements; }
    /// A canvas that is switched off hides all below it.
    bool hidesContent() const { return m_hidesContent; }

protected:
    void SiblingIndexWritten() override;
    void LocalPositionWritten() override;
    void ParentWritten(bool keepWorld) override;
    void Replace(Transform& old) override;

private:
    friend class Canvas;
    friend class UIElement;

    void Set(Vector2& field, Vector2 value)
    {
        field = value;
        Follow();
    }
    Vector2 parentSize() const;
    /// Where the pivot stands at an anchored position of zero.
    Vector2 AnchorPoint() const;
    /// Brings place and rectangle in line with the stored values, and all below it too.
    void Follow();

    Vector2 m_anchorMin{0.5f};
    Vector2 m_anchorMax{0.5f};
    Vector2 m_pivot{0.5f};
    Vector2 m_anchoredPosition{0};
    Vector2 m_sizeDelta{100};
    Rect m_rect{-50, -50, 100, 100};
    std::vector<UIElement*> m_elements; ///< they hear of a new rectangle
    bool m_hidesContent = false;
};
