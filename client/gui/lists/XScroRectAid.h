#pragma once

#include "client/gui/lists/ListAid.h"
#include "engine/objects/Action.h"

class RectTransform;

/// Enlarges the items near the middle of a list. The middle one may overlap its neighbours.
class XScroRectAid : public XGUI::ListAid
{
    REGISTERED(XScroRectAid)

public:
    Action<> onBeginDragHandler;
    Action<> onEndDragHandler;

    /// Draws the items before that one below it, the further the lower.
    void SetSiblingRight(int idx, int key) { SetSiblings(idx, key, -1); }
    /// The same for the items after that one.
    void SetSiblingLeft(int idx, int key) { SetSiblings(idx, key, 1); }

    void OnBeginDrag(PointerEvent&) override { onBeginDragHandler.Raise(); }
    void OnEndDrag(PointerEvent&) override { onEndDragHandler.Raise(); }

protected:
    void FollowView() override;
    void Update() override;
    void OnDestroy() override;

private:
    void SetSiblings(int idx, int key, int step);
    /// Whether all items are in their order already. Changing it costs a rebuild of the canvas.
    bool IsOnTop(const RectTransform& item, int key) const;

    Ref<RectTransform> Template; ///< used by tools only
    std::string Target;          ///< path of the child that is scaled
    bool IsOverlay = false;      ///< whether the middle item is drawn on top
    bool IsBuffer = false;       ///< whether the scale decreases gradually with the distance from the middle
    float mulriple = 1;          ///< scale of the middle item
};
