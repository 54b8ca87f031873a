/*
 * Holds the fog, ambient light, sky and sun of a scene and finds the environment that applies to a
 * component. It also picks a directional light for each of the 32 layers, preferring lights close
 * to the viewer in the hierarchy.
 */
#include "engine/rendering/light/Environment.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER_ENUM(AmbientMode)
{
    c.Value("Skybox", AmbientMode::Skybox);
    c.Value("Gradient", AmbientMode::Gradient);
    c.Value("Flat", AmbientMode::Flat);
}

REGISTER(Environment, Counted)
{
    c.Field<&Environment::fog>("fog");
    c.Field<&Environment::fogColor>("fogColor");
    c.Field<&Environment::fogStart>("fogStart");
    c.Field<&Environment::fogEnd>("fogEnd");
    c.Field<&Environment::ambientMode>("ambientMode");
    c.Field<&Environment::ambientLight>("ambientLight");
    c.Field<&Environment::skybox>("skybox");
    c.Field<&Environment::sun>("sun");
    c.Property<&Environment::current>("current");
}

namespace
{
const AtStart s_kind = [] { Scenes::RegisterData("environment", ClassOf<Environment>()); };

/// The depth of the deepest object that both stand below; 0 when they have nothing in common.
int Kinship(const Transform* a, const Transform* b)
{
    auto depthOf = [](const Transform* one)
    {
        int depth = 0;
        for (; one; one = one->parent())
            ++depth;
        return depth;
    };
    // Lifts the deeper one to the other's level, then both in step until they meet, at the latest
    // at null with depth 0. For a lamp at depth 3 and a viewer at depth 2 under the same root, the
    // result is 1.
    int depthOfA = depthOf(a), depthOfB = depthOf(b);
    for (; depthOfA > depthOfB; --depthOfA)
        a = a->parent();
    for (; depthOfB > depthOfA; --depthOfB)
        b = b->parent();
    for (; a != b; --depthOfA)
    {
        a = a->parent();
        b = b->parent();
    }
    return depthOfA;
}
} // namespace

std::array<const Light*, 32> Environment::LightsFor(const Transform* viewer)
{
    const Light* sun = current().sun;
    const int sunKinship = sun ? Kinship(sun->transform(), viewer) : 0;
    std::array<const Light*, 32> found{};
    std::array<std::tuple<int, int, bool>, 32> ranks;
    for (const Light* light : Light::active())
    {
        if (light->type != LightType::Directional)
            continue;
        int kinship = Kinship(light->transform(), viewer);
        // Compared from left to right: first kinship, where it is closer than the sun's, then the
        // fewer layers, then being the sun. A light for 8 layers beats one for all, as -8 > -32.
        // On a tie the earlier light stays, and a layer that no light covers stays null.
        std::tuple rank(kinship > sunKinship ? kinship : 0, -std::popcount(unsigned(light->cullingMask)),
                        light == sun);
        for (std::size_t layer = 0; layer < found.size(); ++layer)
            if (light->cullingMask & static_cast<int>(1u << layer) && (!found[layer] || rank > ranks[layer]))
            {
                found[layer] = light;
                ranks[layer] = rank;
            }
    }
    return found;
}

void Environment::Release(const Counted& owner)
{
    // Calls it on each value in the tuple, so a new field takes part only once overridables()
    // lists it.
    std::apply([&](auto&... values) { (values.Release(owner), ...); }, overridables());
}

void Environment::Keep(const Counted& owner)
{
    std::apply([&](auto&... values) { (values.Keep(owner), ...); }, overridables());
}

Environment& Environment::current()
{
    return Scenes::active()->Data<Environment>();
}

// Components without a scene and those in the persistent scene follow the active scene's
// environment.
Environment& Environment::Of(const Component& component)
{
    Scene* scene = component.sceneObject() ? component.sceneObject()->scene() : nullptr;
    return scene && scene != Scenes::persistent() ? scene->Data<Environment>() : current();
}
