/*
 * Moves a rectangle between the anchored positions of two marker rectangles. Play checks that
 * there is something to move and a start marker, calls ResetEx and leaves the delay to the base
 * class. Move supplies the tween itself, with loop settings only if isLoop is set.
 */
#include "client/gui/motion/XSimpleMove.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XSimpleMove, DelayedTween)
{
    c.Field<&XSimpleMove::m_easeType>("m_easeType");
    c.Field<&XSimpleMove::m_ease>("m_ease");
    c.Field<&XSimpleMove::startPos>("startPos");
    c.Field<&XSimpleMove::endPos>("endPos");
    c.Field<&XSimpleMove::isLoop>("isLoop");
    c.Field<&XSimpleMove::loopTimes>("loopTimes");
    c.Field<&XSimpleMove::LoopType>("LoopType");
}

bool XSimpleMove::Place(bool atEnd)
{
    RectTransform* rect = RectTransform::Of(transform());
    // The marker's anchored position is copied as it stands, so markers should have the same
    // parent and anchors as the moved rectangle.
    const Ref<RectTransform>& marker = atEnd ? endPos : startPos;
    if (!rect || !marker)
        return false;
    rect->setAnchoredPosition(marker->anchoredPosition());
    return true;
}

void XSimpleMove::Play(Action<> callback)
{
    // On this early return the callback is dropped without being called.
    if (!moved() || !startPos)
        return;
    ResetEx();
    MoveAfterDelay(std::move(callback));
}

Ref<Tween> XSimpleMove::Move()
{
    RectTransform* rect = RectTransform::Of(transform());
    // Play does not test endPos, so a missing end marker is caught here and gives no tween.
    if (!rect || !endPos)
        return nullptr;
    Ref<Tween> movement = Tweens::AnchoredPosition(*rect, endPos->anchoredPosition(), duration);
    if (isLoop)
    {
        movement->loops = loopTimes;
        movement->loopType = LoopType;
    }
    return movement;
}
