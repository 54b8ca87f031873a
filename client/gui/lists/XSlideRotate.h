#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/UIElement.h"

/// Cells on an ellipse that rotates by 90 degrees with each swipe.
class XSlideRotate : public UIElement,
                     public BeginDragHandler,
                     public DragHandler,
                     public EndDragHandler,
                     public OneFinger
{
    REGISTERED(XSlideRotate)

public:
    // Ellipse, in the space of the cells' parent:
    Vector2 centerPoint{0};
    float horizontalValue = 200;
    float verticalValue = 200;

    float rotateSpeed = 1;  ///< duration of a turn, in seconds
    std::int32_t count = 4; ///< required number of cells and angles
    std::vector<float> anglesList;
    std::vector<Ref<RectTransform>> cellList;
    float rotateAngles = 0; ///< of the whole ring, in degrees; not limited to 360
    bool isRun = false;     ///< whether it is rotating
    bool isTurn = true;     ///< whether it can rotate

    Action<> onBeginDragHandler;
    Action<std::int32_t /*direction*/>
        onBeginTurnHandler;    ///< called with 1 for a turn to the right, 2 to the left
    Action<> onEndDragHandler; ///< called at the end of a turn

    void AddCell(Ref<RectTransform> cell);
    void AddAngles(float angle) { anglesList.push_back(angle); }
    /// Places all cells.
    void RunTar();
    void CellTurn(RectTransform& cell, float angle) const;
    // With `isSlide`, only if the pointer moved in that direction.
    void LeftTurn(bool isSlide);
    void RightTurn(bool isSlide);
    void LeftTurnEx() { Turn(90, 2); }
    void RightTurnEx() { Turn(-90, 1); }

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent&) override {}
    void OnEndDrag(PointerEvent& event) override;

protected:
    void Update() override;
    void OnDestroy() override;

private:
    void Turn(float degrees, std::int32_t direction);
    void EndTurn();

    float _input = 0;    ///< pointer position at the start of the drag
    float m_pointer = 0; ///< pointer position at its end
};
