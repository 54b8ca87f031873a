/*
 * Makes shaders ready for use and finds them by name. OnAfterRead is the centre: it settles the
 * name, fills missing data from the engine's table, turns the declared properties into default
 * values and enters the shader in the list of known ones. Find searches that list first and makes
 * a built-in shader from the table only when the list has none, through the same OnAfterRead. The
 * destructor takes the shader off the list, which holds plain pointers.
 */
#include "engine/rendering/materials/Shader.h"

#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/materials/ShaderTable.h"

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
    c.Field<&Shader::m_shaderName>("shaderName", Marks::Content);
    c.Field<&Shader::program>("program", Marks::Content);
    c.Field<&Shader::properties>("properties");
    c.Field<&Shader::keywords>("keywords");
    c.Field<&Shader::passCount>("passCount");
    c.Field<&Shader::renderQueue>("renderQueue");
    c.Field<&Shader::tags>("tags");
    c.Field<&Shader::isSupported>("isSupported");
    c.Field<&Shader::maximumDetail>("maximumDetail");
    // A name that no shader has is no fault here.
    c.Operation<[](const Shader& self, std::string_view name) { return self.HasProperty(name); }>(
        "HasProperty");
    c.Operation<[](const Shader& self, int id) { return self.HasProperty(id); }>("HasProperty");
    c.Operation<&Shader::Find>("Find");
    c.Operation<&Shader::PropertyToID>("PropertyToID");
}

namespace
{
/// Every shader that can be found by its name. Some outlive main, so the list is never taken down.
std::vector<Shader*>& Known()
{
    static auto& s_shaders = *new std::vector<Shader*>;
    return s_shaders;
}

Shader* FindKnown(std::string_view name)
{
    for (Shader* shader : Known())
        if (!shader->destroyed() && shader->name() == name)
            return shader;
    return nullptr;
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
    if (Shader* known = FindKnown(name))
        return known;
    const ShaderEntry* entry = FindShaderEntry(name);
    // An entry that is not built in only completes a shader that was read, and is not made here.
    if (!entry || !entry->isBuiltIn)
        return nullptr;
    // Holds a reference, so the plain pointer that is returned stays valid after the local one
    // ends.
    static std::vector<Ref<Shader>> s_builtIn;
    Ref<Shader> shader = New<Shader>();
    shader->m_shaderName = name;
    shader->OnAfterRead();
    s_builtIn.push_back(shader);
    return shader;
}

void Shader::Take(const ShaderEntry& entry)
{
    program = entry.program;
    properties = entry.properties;
    keywords = entry.keywords;
    passCount = entry.passCount;
    renderQueue = entry.renderQueue;
    glowsBehindWalls = entry.glowsBehindWalls;
    // A RenderType that the file gave is kept by emplace. Queue 3000 gives Transparent, 2000 gives
    // Opaque.
    tags.emplace("RenderType", renderQueue > 2500 ? "Transparent" : "Opaque");
}

void Shader::OnAfterRead()
{
    // Taken before setName below replaces it, for the warning.
    const std::string file = name();
    if (!m_shaderName.empty())
        setName(m_shaderName);
    // A file that names its own program is taken as it is, even if the table knows its name.
    const ShaderEntry* entry = program.empty() ? FindShaderEntry(name()) : nullptr;
    if (!entry && program.empty() && properties.empty())
    {
        Log::Warning('"' + file + "\" asks for the shader \"" + name() +
                     "\", which nobody knows; a plain one is used");
        entry = FindShaderEntry("Hidden/Lit");
    }
    if (entry)
        Take(*entry);
    // Reading again must not leave defaults of properties that are gone.
    m_defaults.Clear();
    // Textures get no default. Of two properties with one name and place, the later sets the
    // value.
    for (const ShaderProperty& property : properties)
    {
        const PropertyId id(property.name);
        if (property.kind == ShaderPropertyKind::Float || property.kind == ShaderPropertyKind::Int)
            m_defaults.SetFloat(id, property.value.x);
        else if (property.kind != ShaderPropertyKind::Texture)
            m_defaults.SetVector(id, property.value);
    }
    if (std::find(Known().begin(), Known().end(), this) == Known().end())
        Known().push_back(this);
}
