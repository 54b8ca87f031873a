/*
 * Registers the threshold, strength, blur, tonemapping and shader of the bloom; no blur is
 * computed here.
 */
#include "engine/rendering/stored/FastBloom.h"

#include "engine/objects/Register.h"

REGISTER(FastBloom, Component)
{
    c.Field<&FastBloom::threshold>("threshold");
    c.Field<&FastBloom::intensity>("intensity");
    c.Field<&FastBloom::blurSize>("blurSize");
    c.Field<&FastBloom::blurIterations>("blurIterations");
    c.Field<&FastBloom::tonemapping>("tonemapping");
    c.Field<&FastBloom::shader>("shader");
}
