#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/UIElement.h"

class Tween;

/// Wheel with eight cells, rotated by drags or by a tap on a cell. It stops with one of them in the middle of the
/// visible part. Scripts fill the cells from longer data.
class XSlipTurn : public UIElement,
                  public BeginDragHandler,
                  public DragHandler,
                  public EndDragHandler,
                  public OneFinger
{
    REGISTERED(XSlipTurn)

public:
    std::int32_t pointIndex = 0; ///< last result of `GetIndex`
    Ref<RectTransform> _turn;    ///< wheel
    Ref<Transform> cell1, cell2, cell3, cell4, cell5, cell6, cell7, cell8;

    // Current position in the scripts' data, and its length.
    std::int32_t UpValue = -1;
    std::int32_t maxValue = -1;

    /// Called with the slot, and 1 for later or -1 for earlier data.
    Action<std::int32_t /*index*/, std::int32_t /*direction*/> onEndTurn;
    Action<std::int32_t /*index*/> onMiddleIndex; ///< called with the cell in the middle, from 1

    /// Nearest slot, 0 to 7.
    std::int32_t GetIndex();
    /// Rotates the wheel to the nearest slot.
    void onClicks();
    /// Called for a tap on a cell, from 1.
    void btnTween(std::int32_t index);
    /// Calls `onEndTurn` when the wheel has rotated by at least 6 degrees.
    void turnUpdate();

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override { onClicks(); }

protected:
    void Start() override;
    void Update() override { turnUpdate(); }

private:
    float WheelAngle() const;
    Tween& SpinTo(float angle, float seconds);
    void SpinBy(std::int32_t slots);
    /// False once the wheel moves by itself.
    bool Follow(const PointerEvent& event);
    void TurnWith(const PointerEvent& event, std::int32_t direction);
    void Settle();
    bool hasMore() const { return UpValue + 4 < maxValue; }

    std::int32_t _angles = 0; ///< last reported angle
    std::int32_t _direction = 0;
    float _input = 0; ///< pointer position at the start of the drag
    Ref<Tween> m_spin;
    float m_spinEnd = 0; ///< target of the current rotation
};
