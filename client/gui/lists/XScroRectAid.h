#pragma once

#include "client/gui/lists/ListAid.h"
#include "engine/objects/Action.h"

class RectTransform;

/// Beside a row of items: those near the middle of the view are larger, and the middle one may cover its
/// neighbours.
class XScroRectAid : public XGUI::ListAid
{
    REGISTERED(XScroRectAid)

public:
    Action<> onBeginDragHandler;
    Action<> onEndDragHandler;

    /// Puts the items before the one with that key below it, the farther the lower.
    void SetSiblingRight(int idx, int key) { SetSiblings(idx, key, -1); }
    /// The same for those behind it.
    void SetSiblingLeft(int idx, int key) { SetSiblings(idx, key, 1); }

    void OnBeginDrag(PointerEvent&) override { onBeginDragHandler.Raise(); }
    void OnEndDrag(PointerEvent&) override { onEndDragHandler.Raise(); }

protected:
    void FollowView() override;
    void Update() override;
    void OnDestroy() override;

private:
    void SetSiblings(int idx, int key, int step);

    Ref<RectTransform> Template; ///< for tools
    std::string Target;          ///< path of the item's child that is scaled
    bool IsOverlay = false;      ///< the middle item lies on top
    bool IsBuffer = false;       ///< items shrink with their distance from the middle, not all at once
    float mulriple = 1;          ///< scale of the middle item
};
