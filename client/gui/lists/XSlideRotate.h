#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/UIElement.h"

/// Cells on an ellipse, which turns by a quarter with each swipe.
class XSlideRotate : public UIElement,
                     public BeginDragHandler,
                     public DragHandler,
                     public EndDragHandler,
                     public OneFinger
{
    REGISTERED(XSlideRotate)

public:
    // The ellipse, in the space of the cells' parent.
    Vector2 centerPoint{0};
    float horizontalValue = 200;
    float verticalValue = 200;

    float rotateSpeed = 1;  ///< seconds of one turn
    std::int32_t count = 4; ///< as many cells and angles must be there
    std::vector<float> anglesList;
    std::vector<Ref<RectTransform>> cellList;
    float rotateAngles = 0; ///< of the whole ring; full turns add up
    bool isRun = false;     ///< it turns
    bool isTurn = true;     ///< it may turn

    Action<> onBeginDragHandler;
    Action<std::int32_t> onBeginTurnHandler; ///< 1 to the right, 2 to the left
    Action<> onEndDragHandler;               ///< a turn has ended

    void AddCell(Ref<RectTransform> cell);
    void AddAngles(float angle) { anglesList.push_back(angle); }
    /// Puts all cells in their places.
    void RunTar();
    void CellTurn(RectTransform& cell, float angle) const;
    // A slide turns only if the pointer went that way.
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

    float _input = 0;    ///< where the drag began
    float m_pointer = 0; ///< where it ended
};
