/*
 * Draws depth of field in a single pass, from the merged settings that the layer hands over.
 */
#include "engine/rendering/effects/PostDepthOfField.h"

#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(PostDepthOfField, PostEffectSettings)
{
    c.Field<&PostDepthOfField::focusDistance>("focusDistance");
    c.Field<&PostDepthOfField::aperture>("aperture");
    c.Field<&PostDepthOfField::focalLength>("focalLength");
}

namespace
{
const PropertyId c_focus("_Focus");
constexpr float c_strength = 4; ///< a phone's picture is small, so a real lens's blur would hardly show
} // namespace

void PostDepthOfField::Draw(const PostEffectSettings& settings, PostProcessContext& context)
{
    // Made at the first call and then shared by all cameras, so the values must be set again
    // before each draw.
    static const Ref<Material> s_material = New<Material>(Shader::Find("Hidden/PostDepthOfField"));
    auto& focus = static_cast<const PostDepthOfField&>(settings);
    // The order within the vector matters, as the shader gets all four numbers as one property.
    s_material->SetVector(
        c_focus, {focus.focusDistance.value, focus.aperture.value, focus.focalLength.value, c_strength});
    Graphics::Blit(&context.source, context.destination, s_material, 0);
}
