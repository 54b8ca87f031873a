/*
 * Tells the mirror which layers to render and how strongly reflection and refraction show.
 * `Update` moves both shares towards the values that `renderMode` asks for, and `wanted` reports
 * where they are now.
 */
#include "engine/rendering/renderers/ReflectiveWater.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(ReflectiveWater, Mirror)
{
    c.Field<&ReflectiveWater::renderMode>("renderMode");
    c.Field<&ReflectiveWater::fog>("fog");
    c.Field<&ReflectiveWater::textureSize>("textureSize");
    c.Field<&ReflectiveWater::reflectedLayers>("reflectedLayers");
    c.Field<&ReflectiveWater::refractedLayers>("refractedLayers");
    c.Field<&ReflectiveWater::firstCamera>("firstCamera");
}

Mirror::Wanted ReflectiveWater::wanted() const
{
    // Before the first update there is nothing to blend from, so the final values apply at once.
    const auto [reflection, refraction] = m_shares.value_or(Settled());
    // Depends on the share rather than the mode, so layers are still rendered while their share
    // fades out.
    return {reflection > 0 ? reflectedLayers : 0,
            refraction > 0 ? refractedLayers : 0,
            textureSize,
            firstCamera,
            fog,
            reflection,
            refraction};
}

void ReflectiveWater::Update()
{
    const Shares settled = Settled();
    if (!m_shares)
        m_shares = settled;
    const float step = std::min(float(Clock::unscaledDeltaTime()), 0.1f); // also after a long frame
    m_shares->reflection = MoveTowards(m_shares->reflection, settled.reflection, step);
    m_shares->refraction = MoveTowards(m_shares->refraction, settled.refraction, step);
}

void ReflectiveWater::OnDisable()
{
    // When enabled again, the water starts with its final look instead of resuming an old blend.
    m_shares.reset();
    Mirror::OnDisable();
}
