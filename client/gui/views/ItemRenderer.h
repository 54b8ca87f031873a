#pragma once

#include "engine/ui/RectTransform.h"

namespace XGUI
{

/// Lets it hang at the upper left corner of its parent, by that corner of its own or by another point.
void AnchorUpperLeft(RectTransform& rect, Vector2 pivot = {0, 1});

/// A copy of a template in a list, as scripts get to know it: its object, and which entry it shows.
class ItemRenderer : public Counted
{
    REGISTERED(ItemRenderer)

public:
    int index() const { return m_Index; }
    /// Of the scene object; outlives it.
    int instanceID() const { return m_InstanceID; }
    SceneObject* gameObject() const { return m_GameObject; }
    RectTransform* transform() const { return m_Transform; }

    virtual void SetData(int index, SceneObject& object);
    /// Ends the scene object.
    void Destroy();

protected:
    int m_Index = 0;

private:
    int m_InstanceID = 0;
    Ref<SceneObject> m_GameObject;
    Ref<RectTransform> m_Transform;
};

} // namespace XGUI
