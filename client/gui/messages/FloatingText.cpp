/*
 * Animates one floating text: where it starts, how it drifts and when it has faded. Begin has to
 * come first, since it sets the start time, the random paces and the direction that the other
 * methods use. StepOf turns the time of a frame into a distance, and Move adds such a step to
 * `way`. The style supplies the settings, while the text keeps its own progress.
 */
#include "client/gui/messages/FloatingText.h"

#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER_ENUM(FloatDirection)
{
    c.Alias("FT_Guidance");
    c.Alias("HUDTextGroup::Direction");
    c.Value("Up", FloatDirection::Up);
    c.Value("Down", FloatDirection::Down);
    c.Value("Left", FloatDirection::Left);
    c.Value("Right", FloatDirection::Right);
    c.Value("LeftUp", FloatDirection::LeftUp);
    c.Value("RightUp", FloatDirection::RightUp);
    c.Value("LeftDown", FloatDirection::LeftDown);
    c.Value("RightDown", FloatDirection::RightDown);
}

namespace
{
/// Direction as signs: left and down are negative.
Vector2 SignsOf(FloatDirection direction)
{
    switch (direction)
    {
    case FloatDirection::Up:
        return {0, 1};
    case FloatDirection::Down:
        return {0, -1};
    case FloatDirection::Left:
        return {-1, 0};
    case FloatDirection::Right:
        return {1, 0};
    case FloatDirection::LeftUp:
        return {-1, 1};
    case FloatDirection::RightUp:
        return {1, 1};
    case FloatDirection::LeftDown:
        return {-1, -1};
    case FloatDirection::RightDown:
        return {1, -1};
    }
    return {0, 0}; // scripts may pass any number
}
} // namespace

std::int32_t FloatStyle::SizeOf(float ratio) const
{
    // Limited before the conversion, which is undefined for values that do not fit. A ratio that
    // is not a number gives 0, because fmax then returns its other argument.
    return static_cast<std::int32_t>(std::fmin(
        std::fmax(std::nearbyint(static_cast<float>(fontSize) * ratio), 0.0f), 1000.0f)); // 0 for none
}

void FloatingText::Begin(const FloatStyle& style, Transform* at, FloatDirection to, double now)
{
    // A maximum of 1 means no variation; otherwise each text gets its own factor.
    auto pace = [](float most) { return most == 1 ? 1 : Random::Range(1.0f, most); };
    anchor = at;
    place = at ? at->position() : c_zero;
    for (int axis = 0; axis < 3; ++axis)
        offset[axis] = Random::Range(style.offsetFrom[axis], style.offsetTo[axis]);
    direction = to;
    startTime = now;
    alpha = 1;
    way = {0, 0};
    // Copied, since StepOf increases it for this text alone.
    quickness = style.quickness;
    paceAside = pace(style.maxAside);
    paceUp = pace(style.maxUp);
}

Vector3 FloatingText::Origin(const FloatStyle& style)
{
    // Without an active anchor, the text stays at the last known place.
    if (style.followsAnchor && anchor && anchor->sceneObject()->activeInHierarchy())
        place = anchor->position();
    return place;
}

bool FloatingText::Fade(const FloatStyle& style, float seconds, double now)
{
    constexpr float c_gone = 0.1f;
    // A fadeSpeed of 50 takes away 0.5 per second, so after the delay the text is gone in about
    // 1.8 seconds.
    if (now - startTime > style.fadeDelay)
        alpha -= style.fadeSpeed * 0.01f * seconds;
    return alpha > c_gone;
}

float FloatingText::StepOf(FloatStyle& style, float seconds, double now)
{
    quickness += style.quicknessGrowth * seconds;
    // With a curve value of 1 and a floatSpeed of 100, a frame of 0.02 seconds gives a step of
    // 0.5.
    style.moveSpeed = style.speedCurve.Evaluate(static_cast<float>(now - startTime)) * style.floatSpeed;
    return style.moveSpeed * seconds * 0.25f;
}

void FloatingText::Move(float step, float furtherAside)
{
    const Vector2 signs = SignsOf(direction);
    // furtherAside does not depend on the step but takes the sign, so it has no effect for Up and
    // Down. For LeftUp with a step of 0.5, a quickness of 2, paces of 1 and nothing further aside,
    // this adds (-0.5, 1).
    way += signs * Vector2(furtherAside + paceAside * step, quickness * paceUp * step);
}
