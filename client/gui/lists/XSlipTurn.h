#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/UIElement.h"

class Tween;

/// A wheel with eight cells, turned by dragging around its middle or by tapping a cell. It comes to rest with one
/// of them in the middle of the visible part. Scripts fill the cells out of longer data.
class XSlipTurn : public UIElement,
                  public BeginDragHandler,
                  public DragHandler,
                  public EndDragHandler,
                  public OneFinger
{
    REGISTERED(XSlipTurn)

public:
    std::int32_t pointIndex = 0; ///< as `GetIndex` last found it
    Ref<RectTransform> _turn;    ///< the wheel
    Ref<Transform> cell1, cell2, cell3, cell4, cell5, cell6, cell7, cell8;

    // Where the scripts are in their data, and how much there is.
    std::int32_t UpValue = -1;
    std::int32_t maxValue = -1;

    Action<std::int32_t, std::int32_t> onEndTurn; ///< slot, and 1 or -1 towards later or earlier data
    Action<std::int32_t> onMiddleIndex;           ///< number of the cell in the middle, from 1

    /// The slot, 0 to 7, that the wheel is nearest to.
    std::int32_t GetIndex();
    /// Turns the wheel to that slot.
    void onClicks();
    /// The cell with that number was tapped.
    void btnTween(std::int32_t index);
    /// Tells when the wheel has turned by some degrees.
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
    /// False once the wheel goes its own way.
    bool Follow(const PointerEvent& event);
    void TurnWith(const PointerEvent& event, std::int32_t direction);
    void Settle();
    bool hasMore() const { return UpValue + 4 < maxValue; }

    std::int32_t _angles = 0; ///< of the wheel when it last told
    std::int32_t _direction = 0;
    float _input = 0; ///< where the drag began
    Ref<Tween> m_spin;
    float m_spinEnd = 0; ///< where that leads
};
