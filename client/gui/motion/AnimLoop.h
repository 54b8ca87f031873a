#pragma once

#include "engine/tweening/Tweens.h"
#include "engine/ui/Image.h"

/// Swings an object or the colour of its image without end, around the place that it had when it was first enabled.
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
    float offset = -6; ///< units or degrees from the place it has
    Color end_color = c_white;
    float time = 0.8f; ///< seconds of one way
    LoopType looptime = LoopType::Yoyo;

    /// What moves; its own object unless set.
    Transform* AnimGo() const { return animGo ? animGo.get() : transform(); }
    void setAnimGo(Ref<Transform> target) { animGo = std::move(target); }
    /// What changes its colour; its own image unless set.
    Image* AnimImage() const { return animImage ? animImage.get() : GetComponent<Image>(); }
    void setAnimImage(Ref<Image> image) { animImage = std::move(image); }

    /// Begins anew around the present place.
    void InitAnim();

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    Ref<Tween> MakeTween() const;

    Ref<Tween> tweener;
    Ref<Transform> animGo;
    Ref<Image> animImage;
};

ENUMERATION(AnimLoop::AnimLoopType)
