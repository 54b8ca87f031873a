#pragma once

#include "engine/rendering/textures/Texture.h"

class Scene;

/// The baked light that a scene brings, "lightmaps" in its text form.
class SceneLightmaps : public Counted
{
    REGISTERED(SceneLightmaps)

public:
    std::vector<Ref<Texture>> textures;
};

/// The baked light of all open scenes in one list, to which each new scene adds its own at the end. Renderers
/// refer to it by index.
class Lightmaps
{
public:
    REGISTERED_VALUE(Lightmaps)

    static int count();
    /// None beyond the list, and where a scene that has closed had its own.
    static Texture* At(int index);
    /// Where the scene's own begin; 0 when it has none.
    static int FirstOf(Scene& scene);

private:
    static void Update();
};
