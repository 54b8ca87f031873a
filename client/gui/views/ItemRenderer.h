#pragma once

#include "engine/ui/RectTransform.h"

namespace XGUI
{

/// Anchors the rectangle to the upper left corner of its parent.
void AnchorUpperLeft(RectTransform& rect, Vector2 pivot = {0, 1});

/// Copy of a template in a list, with the index of the item that it shows.
class ItemRenderer : public Counted
{
    REGISTERED(ItemRenderer)

public:
    int index() const { return m_Index; }
    /// Id of the scene object, which stays valid after the object is destroyed.
    int instanceID() const { return m_InstanceID; }
    SceneObject* gameObject() const { return m_GameObject; }
    RectTransform* transform() const { return m_Transform; }

    virtual void SetData(int index, SceneObject& object);
    /// Destroys the scene object.
    void Destroy();

protected:
    int m_Index = 0;

private:
    int m_InstanceID = 0;
    Ref<SceneObject> m_GameObject;
    Ref<RectTransform> m_Transform;
};

} // namespace XGUI
