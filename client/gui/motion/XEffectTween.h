#pragma once

#include "client/gui/motion/PropertyTween.h"
#include "engine/ui/RectTransform.h"

namespace XGUI
{

/// Rotates or moves a rectangle.
class XEffectTween : public DelayedTween
{
    REGISTERED(XEffectTween)

public:
    enum class EffectType : std::int32_t
    {
        rock = 0,     ///< rotates to the given angles
        translate = 1 ///< moves to the given position
    };

    XEffectTween() { m_ease = Ease::OutQuad; }

    EffectType effectType = EffectType::rock;
    Ref<RectTransform> effectRect; ///< by default its own
    std::int32_t loops = 0;
    LoopType loopType = LoopType::Restart;
    Vector3 startVect{0};
    Vector3 endVect{0};

    using DelayedTween::Play;
    void Play(Action<> callback) override;

protected:
    Component* moved() const override { return rect(); }
    TweenedProperty property() const override
    {
        return effectType == EffectType::rock ? TweenedProperty::Rotation : TweenedProperty::Position;
    }
    bool Place(bool atEnd) override;
    Ref<Tween> Move() override;

private:
    RectTransform* rect() const;
};

} // namespace XGUI

ENUMERATION(XGUI::XEffectTween::EffectType)
