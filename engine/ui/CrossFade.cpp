// Cross-fades of a graphic's tint.

#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Math.h"
#include "engine/ui/Graphic.h"

namespace
{
struct Fade
{
    // Tests false once the graphic is gone; Advance then skips the fade and drops it.
    Ref<Graphic> graphic;
    Color from, to;
    bool alphaOnly;
    bool unscaled;
    double duration;
    double passed = 0;
};

// Holds at most one fade per graphic, because StartFade removes the old one before it adds
// another.
std::vector<Fade> s_fades;

void StartFade(Graphic& graphic, Color to, bool alphaOnly, float seconds, bool unscaled)
{
    // A new fade takes the place of the last one.
    std::erase_if(s_fades, [&](const Fade& fade) { return fade.graphic.get() == &graphic; });
    // Keeps the current red, green and blue as the target, so the zeros from CrossFadeAlpha are
    // not used.
    if (alphaOnly)
        to = {graphic.tint().r, graphic.tint().g, graphic.tint().b, to.a};
    // No duration means an immediate change, which also keeps Advance from dividing by zero.
    if (seconds <= 0)
        graphic.setTint(to);
    else if (graphic.tint() != to)
        s_fades.push_back({&graphic, graphic.tint(), to, alphaOnly, unscaled, seconds});
}

void Advance()
{
    for (Fade& fade : s_fades)
    {
        if (!fade.graphic)
            continue;
        fade.passed += fade.unscaled ? Clock::unscaledDeltaTime() : Clock::deltaTime();
        // A fade of 2 seconds has a share of 0.25 after 0.5 seconds; a long frame cannot take it
        // beyond 1.
        float share = static_cast<float>(std::min(fade.passed / fade.duration, 1.0));
        // The last step sets the target itself, free of rounding from Lerp.
        fade.graphic->setTint(share < 1 ? Lerp(fade.from, fade.to, share) : fade.to);
    }
    // Removed only after the loop, as erasing inside it would invalidate its iterators.
    std::erase_if(s_fades, [](const Fade& fade) { return !fade.graphic || fade.passed >= fade.duration; });
}

const AtStart s_added = []
{
    Frame::Add(Phase::Fades, &Advance);
    Frame::Add(Phase::Reset, [] { s_fades.clear(); });
};
} // namespace

void Graphic::CrossFadeColor(Color tint, float seconds, bool ignoreTimeScale)
{
    StartFade(*this, tint, false, seconds, ignoreTimeScale);
}

void Graphic::CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale)
{
    StartFade(*this, {0, 0, 0, alpha}, true, seconds, ignoreTimeScale);
}
