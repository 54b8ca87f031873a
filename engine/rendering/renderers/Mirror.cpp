/*
 * Keeps the list of enabled mirrors and passes finished reflection and refraction textures on to
 * the renderers that show them. A mirror enters the list when enabled and leaves it when disabled.
 * What it needs comes from the derived class through `wanted`, whose fog flag and shares go to the
 * renderers together with the textures.
 */
#include "engine/rendering/renderers/Mirror.h"

#include "engine/objects/Register.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER(Mirror, Component) {}

namespace
{
const PropertyId c_reflection("_ReflectionTex"), c_refraction("_RefractionTex"), c_isInFog("_FogOn"),
    c_shareAbove("_ReflectionShare"), c_shareBelow("_RefractionShare");
// Plain pointers without ownership, in the order of enabling.
std::vector<Mirror*> s_active;
} // namespace

const std::vector<Mirror*>& Mirror::active()
{
    // This is the live list, so enabling or disabling a mirror while walking through it
    // invalidates the iteration.
    return s_active;
}

void Mirror::OnEnable()
{
    s_active.push_back(this);
}

void Mirror::OnDisable()
{
    std::erase(s_active, this);
}

void Mirror::Show(const Ref<RenderTexture>& above, const Ref<RenderTexture>& below)
{
    const Wanted shown = wanted();
    PropertyBlock block;
    sceneObject()->ForEachInChildren<Renderer>(false,
                                               [&](Renderer& renderer)
                                               {
                                                   // Reads the renderer's block, changes five
                                                   // properties and writes it back, so that what was
                                                   // set there for other purposes isn't lost.
                                                   renderer.GetPropertyBlock(block);
                                                   block.SetTexture(c_reflection, above);
                                                   block.SetTexture(c_refraction, below);
                                                   // The flag reaches the shader as a number: 1 in fog,
                                                   // otherwise 0.
                                                   block.SetFloat(c_isInFog, shown.isInFog);
                                                   block.SetFloat(c_shareAbove, shown.shareAbove);
                                                   block.SetFloat(c_shareBelow, shown.shareBelow);
                                                   renderer.SetPropertyBlock(&block);
                                               });
}

Bounds Mirror::bounds() const
{
    // Starts without a box, since a default one could draw its own position into the result.
    std::optional<Bounds> all;
    sceneObject()->ForEachInChildren<Renderer>(false,
                                               [&](Renderer& renderer)
                                               {
                                                   if (all)
                                                       all->Encapsulate(renderer.bounds());
                                                   else
                                                       all = renderer.bounds();
                                               });
    // Without renderers, the result is a box of no size at the object's position.
    return all.value_or(Bounds{transform()->position(), Vector3(0)});
}
