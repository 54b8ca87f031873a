/*
 * Runs one endless tween on a position, an angle or an image colour while the component is
 * enabled. Enabling creates the tween or continues it, disabling pauses it, and destroying kills
 * it. The end value is derived from the target's state when the tween is created, so the moment of
 * creation decides the range of the movement.
 */
#include "client/gui/motion/AnimLoop.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(AnimLoop::AnimLoopType)
{
    c.Value("MoveX", AnimLoop::AnimLoopType::MoveX);
    c.Value("MoveY", AnimLoop::AnimLoopType::MoveY);
    c.Value("Fade", AnimLoop::AnimLoopType::Fade);
    c.Value("RotateZ", AnimLoop::AnimLoopType::RotateZ);
}

REGISTER(AnimLoop, Component)
{
    c.Field<&AnimLoop::animGo>("animGo", Marks::Content);
    c.Field<&AnimLoop::animImage>("animImage", Marks::Content);
    c.Property<&AnimLoop::AnimGo, &AnimLoop::setAnimGo>("AnimGo");
    c.Property<&AnimLoop::AnimImage, &AnimLoop::setAnimImage>("AnimImage");
    c.Field<&AnimLoop::m_AnimLoopType>("m_AnimLoopType");
    c.Field<&AnimLoop::offset>("offset");
    c.Field<&AnimLoop::end_color>("end_color");
    c.Field<&AnimLoop::time>("time");
    c.Field<&AnimLoop::looptime>("looptime");
    c.Operation<&AnimLoop::InitAnim>("InitAnim");
}

void AnimLoop::OnEnable()
{
    Resume();
}

void AnimLoop::Resume()
{
    // A tween that is still running is kept. Making a new one on each enable would take the
    // current place as the start and let the object drift.
    if (!tweener || !tweener->running())
        tweener = MakeTween();
    if (tweener)
        tweener->paused = false;
}

Ref<Tween> AnimLoop::MakeTween() const
{
    Transform& target = *AnimGo();
    Ref<Tween> movement;
    switch (m_AnimLoopType)
    {
    case AnimLoopType::MoveX:
        // With an x of 10 and the default offset of -6, a yoyo loop moves between 10 and 4.
        movement = Tweens::LocalX(target, target.localPosition().x + offset, time);
        break;
    case AnimLoopType::MoveY:
        movement = Tweens::LocalY(target, target.localPosition().y + offset, time);
        break;
    case AnimLoopType::RotateZ:
        movement = Tweens::LocalAngle(target, 2, target.localEulerAngles().z + offset, time);
        break;
    case AnimLoopType::Fade:
        // Without an image there is no tween; Resume accepts that and tries again when next
        // enabled.
        if (Image* image = AnimImage())
            movement = Tweens::Color(*image, end_color, time);
        break;
    }
    if (movement)
    {
        movement->loops = -1;
        movement->loopType = looptime;
    }
    return movement;
}

void AnimLoop::OnDisable()
{
    if (tweener)
        tweener->paused = true;
}

void AnimLoop::OnDestroy()
{
    Stop();
}

void AnimLoop::Stop()
{
    if (tweener)
        tweener->Kill();
    tweener = nullptr;
}

// Stopping first forces a new tween from the present state: stopped at 7 on the way from 10 to 4,
// the object then moves between 7 and 1.
void AnimLoop::InitAnim()
{
    Stop();
    Resume();
}
