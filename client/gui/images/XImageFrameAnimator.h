#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/textures/Sprite.h"

class Image;

/// Frame animation: shows sprites one after another in the image on its object.
class XImageFrameAnimator : public Component
{
    REGISTERED(XImageFrameAnimator)

public:
    float FPS = 5;
    std::vector<Ref<Sprite>> SpriteFrames;
    bool IsPlaying = false;
    bool Inversion = false; ///< plays backwards
    bool Loop = false;

    int FrameCount() const { return static_cast<int>(SpriteFrames.size()); }
    void Play();
    void PlayReverse();
    void Pause() { IsPlaying = false; }
    void Resume() { IsPlaying = true; }
    void Stop(); ///< stops and shows the first frame
    void Rewind();
    void SetSprite(int index);

protected:
    void Update() override;

private:
    Ref<Image> ImageSource;
    std::int32_t mCurFrame = 0;
    float mDelta = 0; ///< since the last frame, in seconds
};
