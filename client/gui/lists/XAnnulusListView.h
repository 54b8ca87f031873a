#pragma once

#include "client/gui/lists/VirtualList.h"
#include "engine/objects/State.h"

namespace XGUI
{

/// List view that bends its row or column of items into an arc. The centre is half a view below the pivot of the
/// view, or left of it.
class XAnnulusListView : public VirtualList
{
    REGISTERED(XAnnulusListView)

public:
    static inline State<int> GloablFrameCreateCount = 0;

    float radianRate = 1; ///< strength of the curvature

    /// Bends the items at their current positions.
    void UpdateItemsAnnulusOffset();

protected:
    int commonCreateCount() const override { return GloablFrameCreateCount; }
    Vector2 contentSize() const override;
    void UpdateView() override;
    void ShapeItems() override { UpdateItemsAnnulusOffset(); }
    /// The arc depends on where the view is on the screen, and on its size there: a hidden window has none.
    void OnMoved() override
    {
        if (!m_ListItems.empty())
            UpdateItemsAnnulusOffset();
    }

private:
    /// Keeps the ends of unrestricted content from passing the centre of the view. True when it had to move the
    /// content.
    bool HoldContent();
};

} // namespace XGUI
