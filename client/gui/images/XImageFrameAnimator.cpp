/*
 * Steps through a list of sprites by elapsed time and shows the current one in the image on its
 * object. Update does the timing, while Play and PlayReverse only set flags, so they go on from
 * the current frame. Rewind goes through Stop to begin at frame 0, and then plays forwards.
 */
#include "client/gui/images/XImageFrameAnimator.h"

#include "client/gui/base/Beside.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/Image.h"

REGISTER(XImageFrameAnimator, Component)
{
    c.Field<&XImageFrameAnimator::FPS>("FPS");
    c.Field<&XImageFrameAnimator::SpriteFrames>("SpriteFrames");
    c.Field<&XImageFrameAnimator::IsPlaying>("IsPlaying");
    c.Field<&XImageFrameAnimator::Inversion>("Inversion");
    c.Field<&XImageFrameAnimator::Loop>("Loop");
    c.Field<&XImageFrameAnimator::mCurFrame>("mCurFrame", Marks::Read);
    c.Property<&XImageFrameAnimator::FrameCount>("FrameCount");
    c.Operation<&XImageFrameAnimator::Play>("Play");
    c.Operation<&XImageFrameAnimator::PlayReverse>("PlayReverse");
    c.Operation<&XImageFrameAnimator::Pause>("Pause");
    c.Operation<&XImageFrameAnimator::Resume>("Resume");
    c.Operation<&XImageFrameAnimator::Stop>("Stop");
    c.Operation<&XImageFrameAnimator::Rewind>("Rewind");
    c.Operation<&XImageFrameAnimator::SetSprite>("SetSprite");
}

void XImageFrameAnimator::Update()
{
    if (!IsPlaying || SpriteFrames.empty())
        return;
    mDelta += static_cast<float>(Clock::deltaTime());
    // At 5 FPS a frame lasts 0.2 seconds. One update moves by at most one frame, however long it
    // took.
    if (mDelta <= 1 / FPS)
        return;
    mDelta = 0;
    std::int32_t next = mCurFrame + (Inversion ? -1 : 1);
    // With 4 frames, going forwards from 3 gives 4 and wraps to 0, and going backwards from 0
    // gives -1 and wraps to 3. Without Loop it pauses before mCurFrame changes, so the end frame
    // stays.
    if (next < 0 || next >= FrameCount())
    {
        if (!Loop)
            return Pause();
        next = next < 0 ? FrameCount() - 1 : 0;
    }
    mCurFrame = next;
    SetSprite(next);
}

void XImageFrameAnimator::Play()
{
    IsPlaying = true;
    Inversion = false;
}

void XImageFrameAnimator::PlayReverse()
{
    IsPlaying = true;
    Inversion = true;
}

void XImageFrameAnimator::Stop()
{
    mCurFrame = 0;
    SetSprite(0);
    IsPlaying = false;
}

void XImageFrameAnimator::Rewind()
{
    Stop();
    Play();
}

void XImageFrameAnimator::SetSprite(int index)
{
    // An index out of range is ignored, so Stop also works with an empty list. mCurFrame is not
    // touched: playback continues from its own frame after a call from outside.
    if (index >= 0 && index < FrameCount() && Beside(*this, ImageSource))
        ImageSource->setSprite(SpriteFrames[static_cast<std::size_t>(index)]);
}
