/*
 * Registers shaders with their properties and keeps a list of those that were read, in which Find
 * looks up names. OnAfterRead enters a shader and rebuilds its default values, and the destructor
 * takes it out again. The list holds plain pointers, so it depends on that removal.
 */
#include "engine/rendering/Shader.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(ShaderPropertyKind)
{
    c.Value("Float", ShaderPropertyKind::Float);
    c.Value("Int", ShaderPropertyKind::Int);
    c.Value("Vector", ShaderPropertyKind::Vector);
    c.Value("Color", ShaderPropertyKind::Color);
    c.Value("Texture", ShaderPropertyKind::Texture);
}

REGISTER(ShaderProperty)
{
    c.Field<&ShaderProperty::name>("name");
    c.Field<&ShaderProperty::kind>("kind");
    c.Field<&ShaderProperty::value>("value");
}

REGISTER(Shader, Asset)
{
    c.Field<&Shader::properties>("properties");
    c.Field<&Shader::keywords>("keywords");
    c.Field<&Shader::passCount>("passCount");
    c.Field<&Shader::renderQueue>("renderQueue");
    c.Field<&Shader::tags>("tags");
    c.Field<&Shader::isSupported>("isSupported");
    c.Field<&Shader::maximumDetail>("maximumDetail");
    c.Operation<&Shader::HasProperty>("HasProperty");
    c.Operation<&Shader::Find>("Find");
    c.Operation<&Shader::PropertyToID>("PropertyToID");
}

namespace
{
std::vector<Shader*>& Known()
{
    // Created at first use, so it does not depend on the order in which the statics of different
    // files are initialised.
    static std::vector<Shader*> shaders;
    return shaders;
}
} // namespace

Shader::~Shader()
{
    std::erase(Known(), this);
}

bool Shader::HasProperty(PropertyId id) const
{
    for (const ShaderProperty& property : properties)
        if (property.name == id.name())
            return true;
    return false;
}

Shader* Shader::Find(std::string_view name)
{
    // A destroyed shader stays listed until its destructor runs, so it is skipped here. Among
    // equal names the one read first wins.
    for (Shader* shader : Known())
        if (!shader->destroyed() && shader->name() == name)
            return shader;
    return nullptr;
}

void Shader::OnAfterRead()
{
    // Reading again must not leave defaults of properties that are gone.
    m_defaults.Clear();
    for (const ShaderProperty& property : properties)
    {
        // Floats and ints use only x of the stored vector; textures get no default.
        if (property.kind == ShaderPropertyKind::Float || property.kind == ShaderPropertyKind::Int)
            m_defaults.SetFloat(property.name, property.value.x);
        else if (property.kind != ShaderPropertyKind::Texture)
            m_defaults.SetVector(property.name, property.value);
    }
    // A shader that is read twice is still listed once.
    if (std::find(Known().begin(), Known().end(), this) == Known().end())
        Known().push_back(this);
}
