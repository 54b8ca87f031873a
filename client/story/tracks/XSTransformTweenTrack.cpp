/*
 * Moves and turns the object bound to a track towards the end locations of its clips. A clip
 * resolves the locations and gives its tween a copy of the settings; OnGraphStart prepares the
 * curve and reads a given start. On each frame the mixer asks the weighted tweens for their
 * Progress and blends their poses with the one the object has. It also records the start of tweens
 * that have no start location, and holds the end pose once no tween is running.
 */
#include "client/story/tracks/XSTransformTweenTrack.h"

#include "engine/animation/TimelinePlayer.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

#include <numbers>

using TweenType = XSTransformTweenBehaviour::TweenType;

REGISTER_ENUM(XSTransformTweenBehaviour::TweenType)
{
    c.Value("Linear", TweenType::Linear);
    c.Value("Deceleration", TweenType::Deceleration);
    c.Value("Harmonic", TweenType::Harmonic);
    c.Value("Custom", TweenType::Custom);
}

REGISTER(XSTransformTweenBehaviour, ClipBehaviour)
{
    using B = XSTransformTweenBehaviour;
    c.Field<&B::tweenPosition>("tweenPosition");
    c.Field<&B::tweenRotation>("tweenRotation");
    c.Field<&B::tweenType>("tweenType");
    c.Field<&B::customStartingSpeed>("customStartingSpeed");
    c.Field<&B::customEndingSpeed>("customEndingSpeed");
    c.Unused({"startLocation", "endLocation", "startingPosition", "startingRotation"});
}

REGISTER(XSTransformTweenClip, ClipAsset)
{
    c.Field<&XSTransformTweenClip::behaviour>("template");
    c.Field<&XSTransformTweenClip::startLocation>("startLocation");
    c.Field<&XSTransformTweenClip::endLocation>("endLocation");
}

REGISTER(XSTransformTweenTrack, Track) {}

static Transform* TransformOf(Object* object)
{
    if (const auto* whole = dynamic_cast<const SceneObject*>(object))
        return whole->transform();
    const auto* component = dynamic_cast<const Component*>(object);
    return component ? component->transform() : nullptr;
}

static Curve CurveOf(const XSTransformTweenBehaviour& tween)
{
    constexpr float c_steep = std::numbers::pi_v<float> / 2;
    switch (tween.tweenType)
    {
    case TweenType::Deceleration:
        // The start slope of pi/2 and the end slope of 0 are those of sin(pi/2 * t). Custom speeds
        // of 1 and 0 give these same keys.
        return {{{0, 0, -c_steep, c_steep}, {1, 1, 0, 0}}};
    case TweenType::Harmonic:
        return Curve::EaseInOut(0, 0, 1, 1);
    case TweenType::Custom:
    {
        const float start = tween.customStartingSpeed * c_steep, end = tween.customEndingSpeed * c_steep;
        return {{{0, 0, -start, start}, {1, 1, end, end}}};
    }
    case TweenType::Linear:
        break;
    }
    return Curve::Linear(0, 0, 1, 1);
}

void XSTransformTweenBehaviour::OnGraphStart(Playable& self)
{
    if (std::abs(self.duration()) < 1e-9)
        throw std::invalid_argument("A TransformTween cannot have a duration of zero.");
    // At time 3 of a duration of 4 the curve is evaluated at 3 * 0.25 = 0.75.
    inverseDuration = 1 / self.duration();
    currentCurve = CurveOf(*this);
    // A start location is read once, here. Without one the mixer takes the object's own pose on
    // the tween's first weighted frame.
    if (!startLocation)
        return;
    startingPosition = startLocation->position();
    startingRotation = startLocation->rotation();
}

float XSTransformTweenBehaviour::Progress(const Playable& self) const
{
    // Steep custom speeds can carry the curve beyond 0 and 1, hence the clamp.
    return Clamp01(currentCurve.Evaluate(static_cast<float>(self.time() * inverseDuration)));
}

namespace
{
class TweenMixer : public ClipBehaviour
{
public:
    void OnFrame(Playable& self) override
    {
        Transform* object = TransformOf(self.boundObject());
        if (!object)
            return;
        const Vector3 position = object->position();
        const Quaternion rotation = object->rotation();
        // Each moving tween adds its weighted distance from the current position, so missing
        // weight leaves the object where it is: from x = 2 towards 10 at weight 0.25 the offset is
        // 2 and x becomes 4.
        Vector3 offset{0}; // from where it is
        Quaternion turned{0, 0, 0, 0};
        float turnedWeight = 0;
        // A quaternion and its negative are the same rotation. Adding with the sign nearer to the
        // sum keeps the two from cancelling out.
        const auto turn = [&](Quaternion to, float weight)
        { turned += to * (glm::dot(turned, to) < 0 ? -weight : weight); };
        bool isMoving = false;
        for (int i = 0; i < self.inputCount(); ++i)
        {
            const Playable* input = self.GetInput(i);
            auto* tween = input ? input->Behaviour<XSTransformTweenBehaviour>() : nullptr;
            const float weight = self.GetInputWeight(i);
            if (!tween || !tween->endLocation || weight <= 0)
                continue;
            isMoving = true;
            m_last = tween;
            if (!std::exchange(tween->hasBegun, true) && !tween->startLocation)
            {
                tween->startingPosition = position;
                tween->startingRotation = rotation;
            }
            const float progress = tween->Progress(*input);
            if (tween->tweenPosition)
                offset += weight * (Lerp(tween->startingPosition, tween->endLocation->position(), progress) -
                                    position);
            if (tween->tweenRotation)
            {
                turnedWeight += weight;
                turn(Lerp(tween->startingRotation, tween->endLocation->rotation(), progress), weight);
            }
        }
        if (isMoving)
        {
            // The current rotation fills up the weight to 1. With no turning tween it gets all of
            // it, so normalize is not left with a zero quaternion.
            turn(rotation, std::max(1 - turnedWeight, 0.0f));
            object->setPosition(position + offset);
            object->setRotation(glm::normalize(turned));
        }
        else if (m_last && m_last->endLocation) // it stays where the last one has led it
        {
            // Set in full, since the last weighted frame may have come before the end of the
            // curve.
            if (m_last->tweenPosition)
                object->setPosition(m_last->endLocation->position());
            if (m_last->tweenRotation)
                object->setRotation(m_last->endLocation->rotation());
        }
    }

private:
    Ref<XSTransformTweenBehaviour> m_last;
};
} // namespace

Ref<Playable> XSTransformTweenClip::CreatePlayable(Graph& graph, SceneObject*)
{
    // A copy for each graph, as the start pose and hasBegun change during play.
    const auto tween =
        behaviour ? New<XSTransformTweenBehaviour>(*behaviour) : New<XSTransformTweenBehaviour>();
    tween->startLocation = TransformOf(startLocation.Resolve(*graph.player()));
    tween->endLocation = TransformOf(endLocation.Resolve(*graph.player()));
    return Playable::Make(graph, tween);
}

Ref<Playable> XSTransformTweenTrack::CreateMixer(Graph& graph, SceneObject*, int inputCount)
{
    return Playable::Make(graph, New<TweenMixer>(), inputCount);
}
