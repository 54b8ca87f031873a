#pragma once

#include "client/gui/motion/PropertyTween.h"
#include "engine/ui/RectTransform.h"

namespace XGUI
{

/// Moves its rectangle from one marker to another.
class XSimpleMove : public DelayedTween
{
    REGISTERED(XSimpleMove)

public:
    XSimpleMove() { m_ease = Ease::InOutBack; }

    Ref<RectTransform> startPos;
    Ref<RectTransform> endPos;
    bool isLoop = false; ///< required for the next two
    std::int32_t loopTimes = -1;
    ::LoopType LoopType = ::LoopType::Yoyo;

    using DelayedTween::Play;
    void Play(Action<> callback) override;

protected:
    Component* moved() const override { return RectTransform::Of(transform()); }
    TweenedProperty property() const override { return TweenedProperty::Position; }
    bool Place(bool atEnd) override;
    Ref<Tween> Move() override;
};

} // namespace XGUI
