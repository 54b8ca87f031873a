#pragma once

#include "engine/objects/SceneObject.h"

class UIElement;

/// Transform of a rectangle with position and size relative to its parent's. Changes take effect at once: a
/// parent's new size moves and resizes everything below it in the same statement.
class RectTransform : public Transform
{
    REGISTERED(RectTransform)

public:
    /// Null for other transforms.
    static RectTransform* Of(Transform* transform);

    /// Lower left corner of the anchored part of the parent's rectangle, from 0 to 1.
    Vector2 anchorMin() const { return m_anchorMin; }
    void setAnchorMin(Vector2 anchor) { Set(m_anchorMin, anchor); }
    Vector2 anchorMax() const { return m_anchorMax; }
    void setAnchorMax(Vector2 anchor) { Set(m_anchorMax, anchor); }
    /// Point of its own rectangle that lies at its position, from 0 to 1.
    Vector2 pivot() const { return m_pivot; }
    void setPivot(Vector2 pivot) { Set(m_pivot, pivot); }
    /// Position of the pivot, relative to the same point of the anchored part.
    Vector2 anchoredPosition() const { return m_anchoredPosition; }
    void setAnchoredPosition(Vector2 position) { Set(m_anchoredPosition, position); }
    /// Size in addition to that of the anchored part.
    Vector2 sizeDelta() const { return m_sizeDelta; }
    void setSizeDelta(Vector2 delta) { Set(m_sizeDelta, delta); }
    /// Corners relative to those of the anchored part. Setting one keeps the other.
    Vector2 offsetMin() const { return m_anchoredPosition - m_pivot * m_sizeDelta; }
    void setOffsetMin(Vector2 offset);
    Vector2 offsetMax() const { return offsetMin() + m_sizeDelta; }
    void setOffsetMax(Vector2 offset);

    /// In local space, with the pivot as the origin.
    const Rect& rect() const { return m_rect; }
    Vector2 size() const { return m_rect.size(); }
    /// Changes the size delta to reach a size. The axis is 0 for the width, 1 for the height.
    void SetSizeWithCurrentAnchors(int axis, float size);
    void setSize(Vector2 size);

    /// Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> worldCorners() const;

    /// Enabled elements of this object, in the order in which they were enabled.
    const std::vector<UIElement*>& elements() const { return m_elements; }
    /// Whether everything below it is hidden, as by a disabled canvas.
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
    /// Position of the pivot for an anchored position of zero.
    Vector2 AnchorPoint() const;
    /// Updates position and rectangle from the stored values, and everything below it.
    void Follow();

    Vector2 m_anchorMin{0.5f};
    Vector2 m_anchorMax{0.5f};
    Vector2 m_pivot{0.5f};
    Vector2 m_anchoredPosition{0};
    Vector2 m_sizeDelta{100};
    Rect m_rect{-50, -50, 100, 100};
    std::vector<UIElement*> m_elements; ///< notified of changes of the rectangle
    bool m_hidesContent = false;
};
