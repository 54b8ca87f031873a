/*
 * Hooks the animation code into the frame at startup. Each phase gets one function, and only the
 * animation phase combines several, whose order matters.
 */
#include "engine/animation/AnimationController.h"
#include "engine/animation/AnimationTrack.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Constraint.h"
#include "engine/animation/TimelinePlayer.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"

static const AtStart s_steps = []
{
    Frame::Add(Phase::Animators, &AnimationController::RunFixedStep);
    Frame::Add(Phase::Timelines, &TimelinePlayer::RunFrame);
    Frame::Add(Phase::TimelineEnds, &TimelinePlayer::RunFrameEnd);
    // Events come after all three updates, so their handlers run when controllers, tracks and clip
    // players have all had their turn in this frame.
    Frame::Add(Phase::Animation,
               []
               {
                   AnimationController::RunFrame();
                   AnimationTrack::RunFrame();
                   ClipPlayer::RunFrame();
                   AnimationController::RaiseFrameEvents();
                   ClipPlayer::RaiseFrameEvents();
               });
    Frame::Add(Phase::Constraints, &Constraint::RunFrame);
    Frame::Add(Phase::Followers, &Constraint::Follow);
    Frame::Add(Phase::Cameras, &CameraBrain::RunFrame);
};
