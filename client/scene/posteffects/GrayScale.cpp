/*
 * Adds an effect to the post-processing layer at program start and draws the image through the
 * "grayScale" shader of the layer's resources, with `blend` as strength.
 */
#include "client/scene/posteffects/GrayScale.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(GrayScale, PostEffectSettings)
{
    c.Field<&GrayScale::blend>("blend");
}

static const AtStart s_added = [] { PostProcessLayer::AddEffect(ClassOf<GrayScale>(), &GrayScale::Draw); };

void GrayScale::Draw(const PostEffectSettings& settings, PostProcessContext& context)
{
    static const PropertyId c_blend("_Blend");
    // The cast holds because Draw is registered for this class alone.
    const float blend = static_cast<const GrayScale&>(settings).blend.value;
    Shader* shader = context.resources ? context.resources->GetShader("grayScale") : nullptr;
    if (!shader || blend <= 0)
        return;
    static State<Ref<Material>> s_material;
    // One material serves all settings, so `blend` is set before each blit. It is replaced when
    // the resources supply another shader.
    if (!s_material || s_material->shader() != shader)
        s_material = New<Material>(shader);
    Material& material = *s_material;
    material.SetFloat(c_blend, blend);
    Graphics::Blit(&context.source, context.destination, &material, 0);
}
