#pragma once

#include "engine/rendering/textures/Texture.h"

class Scene;

/// Lightmaps of a scene, "lightmaps" in its text form.
class SceneLightmaps : public Counted
{
    REGISTERED(SceneLightmaps)

public:
    std::vector<Ref<Texture>> textures;
};

/// Lightmaps of all open scenes. Each new scene appends its own. Renderers
/// refer to them by index.
class Lightmaps
{
public:
    REGISTERED_VALUE(Lightmaps)

    static int count();
    /// Null beyond the list, and for scenes that have closed.
    static Texture* At(int index);
    /// Index of the scene's first lightmap; 0 when it has none.
    static int FirstOf(Scene& scene);

private:
    static void Update();
};
