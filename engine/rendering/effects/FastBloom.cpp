/*
 * Passes its fields on to `DrawBloom`, which it shares with `PostBloom`.
 */
#include "engine/rendering/effects/FastBloom.h"

#include "engine/objects/Register.h"
#include "engine/rendering/effects/PostBloom.h"

REGISTER(FastBloom, ShaderEffect)
{
    c.Field<&FastBloom::threshold>("threshold");
    c.Field<&FastBloom::intensity>("intensity");
    c.Field<&FastBloom::blurSize>("blurSize");
    c.Field<&FastBloom::blurIterations>("blurIterations");
    c.Field<&FastBloom::tonemapping>("tonemapping");
}

void FastBloom::Draw(Material& material, RenderTexture& source, RenderTexture* destination)
{
    // The order is that of the members of `BloomLook`: `blurSize` becomes the spread and
    // `blurIterations` the rounds, which `DrawBloom` limits to 1 to 10.
    DrawBloom(material, {threshold, intensity, blurSize, blurIterations}, source, destination);
}
