#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"

class RectTransform;

namespace XGUI
{
class XListView;
class XScrollRect;
} // namespace XGUI

/// Beside a row of items: those near the middle of the view are larger, and the middle one may cover its
/// neighbours.
class XScroRectAid : public Component, public BeginDragHandler, public EndDragHandler, public OneFinger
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
    void OnCreate() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    void SetSiblings(int idx, int key, int step);

    Ref<XGUI::XListView> m_XListView;
    Ref<XGUI::XScrollRect> m_XScrollRect;
    Ref<RectTransform> Template; ///< for tools
    std::string Target;          ///< path of the item's child that is scaled
    bool IsOverlay = false;      ///< the middle item lies on top
    bool IsBuffer = false;       ///< items shrink with their distance from the middle, not all at once
    float mulriple = 1;          ///< scale of the middle item
};
