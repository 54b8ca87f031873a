/*
 * Registers the quality enums and settings by name and defines the one settings object that the
 * whole program shares.
 */
#include "engine/rendering/light/RenderQuality.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(ShadowQuality)
{
    c.Value("Disabled", ShadowQuality::Disabled);
    c.Value("HardOnly", ShadowQuality::HardOnly);
    c.Value("All", ShadowQuality::All);
}

REGISTER_ENUM(ShadowResolution)
{
    c.Value("Low", ShadowResolution::Low);
    c.Value("Medium", ShadowResolution::Medium);
    c.Value("High", ShadowResolution::High);
    c.Value("VeryHigh", ShadowResolution::VeryHigh);
}

REGISTER(RenderQuality)
{
    // A template argument needs an address that is fixed at compile time, which members of a
    // static object have.
    c.Static<&RenderQuality::settings.shadows>("shadows");
    c.Static<&RenderQuality::settings.shadowResolution>("shadowResolution");
    c.Static<&RenderQuality::settings.antiAliasing>("antiAliasing");
    c.Static<&RenderQuality::settings.detailBias>("detailBias");
}

RenderQuality::Settings RenderQuality::settings;
