#pragma once

#include "engine/tweening/Tweens.h"
#include "engine/ui/Image.h"

/// Moves an object, or changes the colour of its image, back and forth in an endless loop, around its initial
/// position.
class AnimLoop : public Component
{
    REGISTERED(AnimLoop)

public:
    enum class AnimLoopType : std::int32_t
    {
        MoveX = 0,
        MoveY = 1,
        Fade = 2,
        RotateZ = 3
    };

    AnimLoopType m_AnimLoopType = AnimLoopType::MoveX;
    float offset = -6; ///< in units or degrees
    Color end_color = c_white;
    float time = 0.8f; ///< duration of one direction, in seconds
    LoopType looptime = LoopType::Yoyo;

    /// Object that moves; by default its own.
    Transform* AnimGo() const { return animGo ? animGo.get() : transform(); }
    void setAnimGo(Ref<Transform> target) { animGo = std::move(target); }
    /// Image that changes its colour; by default its own.
    Image* AnimImage() const { return animImage ? animImage.get() : GetComponent<Image>(); }
    void setAnimImage(Ref<Image> image) { animImage = std::move(image); }

    /// Restarts at the current position.
    void InitAnim();

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void Resume();
    void Stop();
    Ref<Tween> MakeTween() const;

    Ref<Tween> tweener;
    Ref<Transform> animGo;
    Ref<Image> animImage;
};

ENUMERATION(AnimLoop::AnimLoopType)
