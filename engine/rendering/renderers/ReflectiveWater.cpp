#include "engine/rendering/renderers/ReflectiveWater.h"

#include "engine/objects/Register.h"

REGISTER(ReflectiveWater, Mirror)
{
    c.Field<&ReflectiveWater::renderMode>("renderMode");
    c.Field<&ReflectiveWater::fog>("fog");
    c.Field<&ReflectiveWater::textureSize>("textureSize");
    c.Field<&ReflectiveWater::reflectedLayers>("reflectedLayers");
    c.Field<&ReflectiveWater::refractedLayers>("refractedLayers");
    c.Field<&ReflectiveWater::firstCamera>("firstCamera");
}
