/*
 * Bends a progress from 0 to 1 along an easing curve, and registers the names of the curves. Only
 * the "in" curve of each family is written out, with bounce derived from its "out" form. Eased
 * finds the family and the variant from the position in the enumeration, then mirrors or halves
 * that curve. This needs the values from InSine to InOutBounce to stay in threes, without gaps;
 * values outside that range return the progress unchanged.
 */
#include "engine/tweening/Ease.h"

#include "engine/objects/Register.h"

#include <numbers>

REGISTER_ENUM(Ease)
{
    c.Value("Unset", Ease::Unset);
    c.Value("Linear", Ease::Linear);
    c.Value("InSine", Ease::InSine);
    c.Value("OutSine", Ease::OutSine);
    c.Value("InOutSine", Ease::InOutSine);
    c.Value("InQuad", Ease::InQuad);
    c.Value("OutQuad", Ease::OutQuad);
    c.Value("InOutQuad", Ease::InOutQuad);
    c.Value("InCubic", Ease::InCubic);
    c.Value("OutCubic", Ease::OutCubic);
    c.Value("InOutCubic", Ease::InOutCubic);
    c.Value("InQuart", Ease::InQuart);
    c.Value("OutQuart", Ease::OutQuart);
    c.Value("InOutQuart", Ease::InOutQuart);
    c.Value("InQuint", Ease::InQuint);
    c.Value("OutQuint", Ease::OutQuint);
    c.Value("InOutQuint", Ease::InOutQuint);
    c.Value("InExpo", Ease::InExpo);
    c.Value("OutExpo", Ease::OutExpo);
    c.Value("InOutExpo", Ease::InOutExpo);
    c.Value("InCirc", Ease::InCirc);
    c.Value("OutCirc", Ease::OutCirc);
    c.Value("InOutCirc", Ease::InOutCirc);
    c.Value("InElastic", Ease::InElastic);
    c.Value("OutElastic", Ease::OutElastic);
    c.Value("InOutElastic", Ease::InOutElastic);
    c.Value("InBack", Ease::InBack);
    c.Value("OutBack", Ease::OutBack);
    c.Value("InOutBack", Ease::InOutBack);
    c.Value("InBounce", Ease::InBounce);
    c.Value("OutBounce", Ease::OutBounce);
    c.Value("InOutBounce", Ease::InOutBounce);
    c.Value("Flash", Ease::Flash);
    c.Value("InFlash", Ease::InFlash);
    c.Value("OutFlash", Ease::OutFlash);
    c.Value("InOutFlash", Ease::InOutFlash);
    // These two are registered under names that differ from their enumerators.
    c.Value("INTERNAL_Zero", Ease::Zero);
    c.Value("INTERNAL_Custom", Ease::Custom);
}

namespace
{
constexpr double c_pi = std::numbers::pi;

double OutBounce(double x)
{
    // Four parabolas of equal steepness. Since n is d squared, they meet at the value 1 where x is
    // 1/d, 2/d and 2.5/d, and sink to 0.75, 0.9375 and 0.984375 in between.
    constexpr double n = 7.5625, d = 2.75;
    if (x < 1 / d)
        return n * x * x;
    if (x < 2 / d)
        return n * (x - 1.5 / d) * (x - 1.5 / d) + 0.75;
    if (x < 2.5 / d)
        return n * (x - 2.25 / d) * (x - 2.25 / d) + 0.9375;
    return n * (x - 2.625 / d) * (x - 2.625 / d) + 0.984375;
}

/// The "in" curve of a family. Elastic and back have constants of their own as halves of an in-out curve.
double In(Ease family, double x, bool half)
{
    switch (family)
    {
    case Ease::InSine:
        return 1 - std::cos(c_pi * x / 2);
    case Ease::InQuad:
        return x * x;
    case Ease::InCubic:
        return x * x * x;
    case Ease::InQuart:
        return x * x * x * x;
    case Ease::InQuint:
        return x * x * x * x * x;
    case Ease::InExpo:
        // Gives about 0.001 at x = 0 instead of 0, one reason why Eased answers the ends itself.
        return std::exp2(10 * x - 10);
    case Ease::InCirc:
        // Beyond 1 the root would be of a negative number and give NaN; Eased does not clamp, so
        // callers must stay within 0 to 1.
        return 1 - std::sqrt(1 - x * x);
    case Ease::InElastic:
    {
        // Both phases reach -pi/2 at x = 1, so the curve ends at 1. The half swings more slowly,
        // with a period of 0.45 instead of 0.3.
        double phase = half ? (10 * x - 11.125) * 2 * c_pi / 4.5 : (10 * x - 10.75) * 2 * c_pi / 3;
        return -std::exp2(10 * x - 10) * std::sin(phase);
    }
    case Ease::InBack:
    {
        // The curve first runs below zero, to about -0.088 at x = 0.5 for the full form. It ends
        // at 1 for any overshoot.
        double overshoot = half ? 1.70158 * 1.525 : 1.70158;
        return x * x * ((overshoot + 1) * x - overshoot);
    }
    default:
        // Stands for InBounce, but a new family without a case would land here too.
        return 1 - OutBounce(1 - x);
    }
}
} // namespace

double Eased(Ease ease, double x)
{
    // All curves meet at both ends, exactly.
    if (ease < Ease::InSine || ease > Ease::InOutBounce || x == 0 || x == 1)
        return x;
    // The families follow each other, each as in, out, in-out.
    int index = static_cast<int>(ease) - static_cast<int>(Ease::InSine);
    // OutCubic has index 7, and 7 % 3 = 1 steps back to InCubic.
    auto family = static_cast<Ease>(static_cast<int>(ease) - index % 3);
    switch (index % 3)
    {
    case 0:
        return In(family, x, false);
    case 1:
        // The "in" curve turned by half a circle: OutQuad at 0.25 is 1 - 0.75 * 0.75 = 0.4375.
        return 1 - In(family, 1 - x, false);
    default:
        // Two half-size copies meet at 0.5: InOutQuad gives 0.125 at 0.25 and 0.875 at 0.75.
        return x < 0.5 ? In(family, 2 * x, true) / 2 : 1 - In(family, 2 - 2 * x, true) / 2;
    }
}
