#pragma once

#include "client/gui/lists/VirtualList.h"
#include "engine/objects/State.h"

namespace XGUI
{

/// A list whose row or column of items is bent into an arc on the screen. Its middle lies half a view below (or to
/// the left of) the view's pivot.
class XAnnulusListView : public VirtualList
{
    REGISTERED(XAnnulusListView)

public:
    static inline State<int> GloablFrameCreateCount = 0;

    float radianRate = 1; ///< strength of the bend

    /// Bends the items as they stand now.
    void UpdateItemsAnnulusOffset();

protected:
    int commonCreateCount() const override { return GloablFrameCreateCount; }
    Vector2 contentSize() const override;
    void UpdateView() override;
    void ShapeItems() override { UpdateItemsAnnulusOffset(); }

private:
    /// Keeps an end of freely moving content from passing the middle of the view. Tells whether it moved it.
    bool HoldContent();
};

} // namespace XGUI
