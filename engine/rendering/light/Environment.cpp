#include "engine/rendering/light/Environment.h"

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
const bool s_kind = (Scenes::RegisterData("environment", ClassOf<Environment>()), true);
} // namespace

Environment& Environment::current()
{
    return Scenes::active()->Data<Environment>();
}
