/*
 * Turns a ring of cells by a quarter turn per swipe. OnBeginDrag and OnEndDrag record where the
 * pointer starts and stops, and LeftTurn and RightTurn compare the two to choose a direction. Turn
 * then animates rotateAngles, while Update has RunTar place the cells from that angle until
 * EndTurn ends the movement. The lists of cells and angles belong together by index and have to be
 * filled before anything is placed.
 */
#include "client/gui/lists/XSlideRotate.h"

#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/PointerEvent.h"

REGISTER(XSlideRotate, UIElement)
{
    using T = XSlideRotate;
    c.Field<&T::centerPoint>("centerPoint");
    c.Field<&T::horizontalValue>("horizontalValue");
    c.Field<&T::verticalValue>("verticalValue");
    c.Field<&T::rotateSpeed>("rotateSpeed");
    c.Field<&T::count>("count");
    c.Field<&T::anglesList>("anglesList");
    c.Field<&T::cellList>("cellList");
    c.Field<&T::rotateAngles>("rotateAngles");
    c.Field<&T::isRun>("isRun", Marks::ReadWrite);
    c.Field<&T::isTurn>("isTurn", Marks::ReadWrite);
    c.Callback<&T::onBeginDragHandler>("onBeginDragHandler");
    c.Callback<&T::onBeginTurnHandler>("onBeginTurnHandler");
    c.Callback<&T::onEndDragHandler>("onEndDragHandler");
    c.Operation<&T::AddCell>("AddCell");
    c.Operation<&T::AddAngles>("AddAngles");
    c.Operation<&T::RunTar>("RunTar");
    c.Operation<&T::CellTurn>("CellTurn");
    c.Operation<&T::LeftTurn>("LeftTurn");
    c.Operation<&T::RightTurn>("RightTurn");
    c.Operation<&T::LeftTurnEx>("LeftTurnEx");
    c.Operation<&T::RightTurnEx>("RightTurnEx");
    c.Operation<&T::OnBeginDrag>("OnBeginDrag");
    c.Operation<&T::OnDrag>("OnDrag");
    c.Operation<&T::OnEndDrag>("OnEndDrag");
}

void XSlideRotate::OnDestroy()
{
    onBeginDragHandler.Clear();
    onBeginTurnHandler.Clear();
    onEndDragHandler.Clear();
    anglesList.clear();
    cellList.clear();
    rotateAngles = 0;
}

void XSlideRotate::AddCell(Ref<RectTransform> cell)
{
    // A null cell takes no place in the list, so the cells after it move up by one angle.
    if (cell)
        cellList.push_back(std::move(cell));
}

void XSlideRotate::CellTurn(RectTransform& cell, float angle) const
{
    // The values are full axes, hence the halves. With both at 200, a cell at 0 degrees on a ring
    // turned by 90 lies 100 units above the center.
    const float turned = glm::radians(rotateAngles + angle);
    cell.setAnchoredPosition(
        centerPoint + Vector2(std::cos(turned) * horizontalValue / 2, std::sin(turned) * verticalValue / 2));
}

void XSlideRotate::RunTar()
{
    // Nothing is placed until both lists have exactly `count` entries, which also keeps the index
    // into anglesList valid.
    if (cellList.size() != anglesList.size() || static_cast<std::int32_t>(cellList.size()) != count)
        return;
    for (std::size_t i = 0; i < cellList.size(); ++i)
        if (cellList[i])
            CellTurn(*cellList[i], anglesList[i]);
}

void XSlideRotate::Update()
{
    if (isRun)
        RunTar();
}

void XSlideRotate::OnBeginDrag(PointerEvent& event)
{
    _input = event.position.x;
    onBeginDragHandler();
}

void XSlideRotate::OnEndDrag(PointerEvent& event)
{
    m_pointer = event.position.x;
    // The first turn prevents the other.
    LeftTurn(true);
    RightTurn(true);
}

static constexpr float c_slack = 5; ///< pixels to the right that still count as left

void XSlideRotate::LeftTurn(bool isSlide)
{
    // After a start at 300, a release at 304 turns left, one at 306 turns right, and one at
    // exactly 305 does neither.
    if (isTurn && (!isSlide || m_pointer < _input + c_slack))
        LeftTurnEx();
}

void XSlideRotate::RightTurn(bool isSlide)
{
    if (isTurn && (!isSlide || m_pointer > _input + c_slack))
        RightTurnEx();
}

void XSlideRotate::Turn(float degrees, std::int32_t direction)
{
    // Update only places cells while isRun is set, and a cleared isTurn makes LeftTurn and
    // RightTurn ignore swipes until EndTurn.
    isRun = true;
    isTurn = false;
    onBeginTurnHandler.Raise(direction);
    Ref<Tween> turn = Tweens::Number(
        this, [this] { return static_cast<double>(rotateAngles); },
        [this](double angle) { rotateAngles = static_cast<float>(angle); }, rotateAngles + degrees,
        rotateSpeed);
    turn->ease = Ease::InQuad;
    turn->unscaled = true;
    turn->onComplete.Add(this, &XSlideRotate::EndTurn);
}

void XSlideRotate::EndTurn()
{
    // Both flags are set before the handler runs, so that it can start the next turn at once.
    // Update no longer places the cells, so RunTar does it once more for the final angle.
    isTurn = true;
    isRun = false;
    RunTar();
    onEndDragHandler();
}
