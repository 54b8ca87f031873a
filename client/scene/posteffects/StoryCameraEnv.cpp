/*
 * Ties a story's camera to its water and its level of detail. While enabled, the component enters
 * its camera in the water; around each rendering it swaps the global detail bias for its own and
 * puts the old one back. At the start it also makes sure that the camera has a bloom component.
 */
#include "client/scene/posteffects/StoryCameraEnv.h"

#include "client/scene/quality/GlobalQualitySetting.h"
#include "engine/objects/Register.h"
#include "engine/rendering/light/RenderQuality.h"

REGISTER(BloomParams, Counted)
{
    c.Field<&BloomParams::threshold>("threshold");
    c.Field<&BloomParams::intensity>("intensity");
    c.Field<&BloomParams::blursize>("blursize");
    c.Field<&BloomParams::tonemapping>("tonemapping");
}

REGISTER(StoryCameraEnv, Component)
{
    c.Static<&StoryCameraEnv::lodid>("lodid");
    c.Field<&StoryCameraEnv::water>("water");
    c.Operation<&StoryCameraEnv::SetBloomParameter>("SetBloomParameter");
    c.Operation<&StoryCameraEnv::SetWater>("SetWater");
}

void StoryCameraEnv::OnEnable()
{
    if (water)
        water->firstCamera = GetComponent<Camera>();
}

void StoryCameraEnv::Start()
{
    OnEnable(); // the water may have been set since
    m_BloomQuality = GetComponent<BloomQuality>();
    // A bloom that is already on the camera keeps its own type; only an added one is set up here.
    if (m_BloomQuality)
        return;
    m_BloomQuality = AddComponent<BloomQuality>();
    m_BloomQuality->bloomType = BloomQuality::BloomType::M;
    m_BloomQuality->UpdateQuality();
}

void StoryCameraEnv::BeforeRender()
{
    // The number is in tenths, so 15 gives a bias of 1.5. With -1 there is no number, and the bias
    // is 1.
    const std::int32_t tenths = GlobalQualitySetting::GetQuality(lodid);
    lastlodBias = std::exchange(RenderQuality::settings.detailBias,
                                tenths == -1 ? 1.0f : static_cast<float>(tenths) * 0.1f);
}

void StoryCameraEnv::AfterRender()
{
    // The setting is global, so other cameras would otherwise render with the story's bias.
    RenderQuality::settings.detailBias = lastlodBias;
}

void StoryCameraEnv::OnDisable()
{
    if (water &&
        water->firstCamera == GetComponent<Camera>()) // otherwise another camera shows the story by now
        water->firstCamera = nullptr;
}
