#pragma once

#include "engine/objects/Overridable.h"
#include "engine/rendering/light/Light.h"
#include "engine/rendering/materials/Material.h"

enum class AmbientMode : std::uint8_t
{
    Skybox,
    Gradient,
    Flat
};

/// Fog, ambient light, sky and sun of a scene, "environment" in its text form. The active scene's apply.
class Environment : public Counted
{
    REGISTERED(Environment)

public:
    Overridable<bool> fog = false;
    Overridable<Color> fogColor = Color{0.5f, 0.5f, 0.5f, 1};
    Overridable<float> fogStart = 0; ///< start of the linear fog
    Overridable<float> fogEnd = 300;
    Overridable<AmbientMode> ambientMode = AmbientMode::Skybox;
    Overridable<Color> ambientLight = Color{0.21f, 0.23f, 0.26f, 1};
    Ref<Material> skybox;
    Ref<Light> sun; ///< null without one; never guessed

    static Environment& current();
    /// Environment of the component's scene; the current one for persistent objects.
    static Environment& Of(const Component& component);

    /// Ends whatever the owner overrides here.
    void Release(const Counted& owner);
    /// The same, but leaves the values.
    void Keep(const Counted& owner);

    /// Directional light of each layer for a viewer. A light that is closer to the viewer in the hierarchy
    /// than the sun has precedence, then one for fewer layers, then the sun.
    static std::array<const Light*, 32> LightsFor(const Transform* viewer);

private:
    auto overridables() { return std::tie(fog, fogColor, fogStart, fogEnd, ambientMode, ambientLight); }
};

ENUMERATION(AmbientMode)
