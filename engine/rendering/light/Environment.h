#pragma once

#include "engine/rendering/light/Light.h"
#include "engine/rendering/materials/Material.h"

enum class AmbientMode : std::uint8_t
{
    Skybox,
    Gradient,
    Flat
};

/// Fog, ambient light, sky and sun, "environment" in a scene's text form. Each scene has its own; that of the active scene is in force.
class Environment : public Counted
{
    REGISTERED(Environment)

public:
    bool fog = false;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    float fogStart = 0; ///< the distance from which on the fog grows, in a straight line
    float fogEnd = 300;
    AmbientMode ambientMode = AmbientMode::Skybox;
    Color ambientLight{0.21f, 0.23f, 0.26f, 1};
    Ref<Material> skybox;
    Ref<Light> sun; ///< only the one that was named; never guessed

    static Environment& current();
    /// That of the component's scene; the one in force for what outlives scenes.
    static Environment& Of(const Component& component);

    /// The directional light that reaches each layer in the picture of that viewer. One that belongs to the viewer
    /// more closely than the sun does goes first, then one made for fewer layers, then the sun.
    static std::array<const Light*, 32> LightsFor(const Transform* viewer);
};

ENUMERATION(AmbientMode)
