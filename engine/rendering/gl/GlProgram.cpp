/*
 * Builds the program for one variant of a shader and feeds its uniforms with few OpenGL calls. The
 * constructor links it, then `FindUniforms` sorts the active uniforms by name into the device's
 * own, keywords, texture flags, textures and plain values. For a draw, `Set` binds the textures
 * and fills all but the device's own, which go through `Upload`. Uniform calls act on the program
 * in use, so this one must be current for both. Values last written are remembered, and equal ones
 * are not sent again.
 */
#include "engine/rendering/gl/GlProgram.h"

#include "engine/rendering/gl/GlDevice.h"
#include "engine/rendering/gl/GlSources.h"
#include "engine/rendering/gl/GlTexture.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/rendering/materials/ShaderGlobals.h"

namespace
{
const PropertyId c_mainTexture("_MainTex");
constexpr std::string_view c_keyword = "KEYWORD", c_has = "HAS";

/// In the order of `GlProgram::EngineUniform`.
constexpr std::string_view c_engineUniformNames[GlProgram::c_engineUniforms] = {
    "uColor",         "uTexelScale",      "uLight",
    "uLightColor",    "uHasLightmap",     "uLightmapScaleOffset",
    "uClipRect",      "uTargetSize",      "uCutoff",
    "uPass",          "uDepthToDistance", "uLocalToWorld",
    "uWorldToCanvas", "uWorldToPicture",  "uClipToWorld"};

GLuint Compile(GLenum kind, const std::string& source, const std::string& variant)
{
    GLuint shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint works = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &works);
    if (works)
        return shader;
    char reason[2048] = "";
    glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
    throw std::runtime_error("The program \"" + variant + "\" does not compile: " + reason);
}
} // namespace

GLuint GlProgram::Link(const std::string& variant, int features)
{
    const GlSource source = SourceOf(variant, features);
    const GLuint program = glCreateProgram();
    for (GLuint shader : {Compile(GL_VERTEX_SHADER, source.vertex, variant),
                          Compile(GL_FRAGMENT_SHADER, source.fragment, variant)})
    {
        glAttachShader(program, shader);
        // An attached shader is only marked for deletion and goes with the program, so its id need
        // not be kept.
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    GLint works = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &works);
    if (!works)
    {
        char reason[2048] = "";
        glGetProgramInfoLog(program, sizeof reason, nullptr, reason);
        throw std::runtime_error("The program \"" + variant + "\" does not link: " + reason);
    }
    // Every program gets the same binding points, so a buffer bound there serves them all. A
    // variant without the block reports an invalid index and is skipped.
    for (auto [name, block] : {std::pair("View", c_viewBlock), {"Bones", c_boneBlock}})
        if (GLuint index = glGetUniformBlockIndex(program, name); index != GL_INVALID_INDEX)
            glUniformBlockBinding(program, index, block);

    // `glUniform1i` below writes to the program in use, so it must be this one; it is still in use
    // on return.
    glUseProgram(program);
    GLint count = 0, unit = 0;
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i)
    {
        char name[128];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(program, i, sizeof name, nullptr, &size, &type, name);
        // Samplers take units 0, 1, 2 in the order of the active uniforms, except the lightmap and
        // the depth, which have fixed units and use up no number: `_MainTex`, `uLightmap`,
        // `_BumpMap` get 0, the lightmap's unit and 1. `FindUniforms` walks the same order, so an
        // index in `m_textures` is also the unit. Another sampler named like the device's own
        // would count here but not there.
        if (type == GL_SAMPLER_2D)
            glUniform1i(glGetUniformLocation(program, name),
                        name == std::string_view("uLightmap") ? c_lightmapUnit
                        : name == std::string_view("uDepth")  ? c_depthUnit
                                                              : unit++);
    }
    return program;
}

GlProgram::GlProgram(const std::string& variant, int features)
    : name(variant)
    , features(features)
    , m_id(Link(variant, features))
{
    FindUniforms();
}

GlProgram::~GlProgram()
{
    glDeleteProgram(m_id);
}

// Bits are set by location, as in `GlMesh::attributes`: a program that reads locations 0 and 3
// gives 9.
std::uint32_t GlProgram::AttributesOf(GLuint program)
{
    std::uint32_t attributes = 0;
    GLint count = 0;
    glGetProgramiv(program, GL_ACTIVE_ATTRIBUTES, &count);
    for (GLint i = 0; i < count; ++i)
    {
        char name[128];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveAttrib(program, i, sizeof name, nullptr, &size, &type, name);
        if (const GLint place = glGetAttribLocation(program, name);
            place >= 0) // the vertices' numbers have none
            attributes |= 1u << place;
    }
    return attributes;
}

void GlProgram::FindUniforms()
{
    m_attributes = AttributesOf(m_id);
    GLint count = 0;
    glGetProgramiv(m_id, GL_ACTIVE_UNIFORMS, &count);
    std::vector<PropertyList::Key> keys;
    for (GLint i = 0; i < count; ++i)
    {
        char text[128];
        GLsizei length = 0;
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(m_id, i, sizeof text, &length, &size, &type, text);
        std::string_view name(text, length);
        // Members of uniform blocks are listed as active too, but they have location -1 and are
        // passed over below.
        GLint location = glGetUniformLocation(m_id, text);
        if (auto own = std::ranges::find(c_engineUniformNames, name); own != std::end(c_engineUniformNames))
            m_own[own - std::begin(c_engineUniformNames)] = {location, type};
        // Names with a small u and a capital are the device's own.
        if (location < 0 || (name.size() > 1 && name[0] == 'u' && std::isupper(name[1])))
            continue;
        // What follows the prefix is the name to look up: `HAS_MainTex` tells whether there is a
        // `_MainTex`.
        if (name.starts_with(c_keyword))
            m_keywords.push_back({name.substr(c_keyword.size()), location});
        else if (name.starts_with(c_has))
            m_hasTextures.push_back({name.substr(c_has.size()), location});
        else if (type == GL_SAMPLER_2D)
            m_textures.push_back({name, location});
        else
        {
            // Both lists grow together, so an index means the same uniform in `m_values`,
            // `m_general` and `m_found`. Whatever is not a float is uploaded as four floats, so a
            // plain value in a shader must be a `float` or a `vec4`.
            m_values.push_back({name, location, type != GL_FLOAT});
            keys.push_back(
                {name, type == GL_FLOAT ? PropertyValues::Place::Number : PropertyValues::Place::Vector});
        }
    }
    m_list = PropertyList(keys);
}

void GlProgram::Upload(EngineUniform own, Vector4 value)
{
    EngineUniformValue& known = m_own[own];
    if (known.location < 0 || known.value == value)
        return;
    known.value = value;
    switch (known.type)
    {
    case GL_FLOAT:
        return glUniform1f(known.location, value.x);
    case GL_INT:
        return glUniform1i(known.location, static_cast<GLint>(value.x));
    case GL_FLOAT_VEC2:
        return glUniform2fv(known.location, 1, &value.x);
    default:
        return glUniform4fv(known.location, 1, &value.x);
    }
}

void GlProgram::Upload(EngineUniform own, const Matrix4& value)
{
    if (m_own[own].location >= 0)
        glUniformMatrix4fv(m_own[own].location, 1, false, &value[0][0]);
}

Texture* GlProgram::FindTexture(PropertyId id, const Values& values)
{
    if (values.mainTexture && id == c_mainTexture)
        return values.mainTexture;
    // An entry without a texture does not end the search; the next source is asked. If none has
    // one, the null result makes `Set` bind white.
    for (const PropertyValues* from :
         {values.block, static_cast<const PropertyValues*>(values.material), &ShaderGlobals::values()})
        if (auto* entry = from ? from->Find(id, PropertyValues::Place::Texture) : nullptr)
            if (entry->texture)
                return entry->texture;
    return nullptr;
}

void GlProgram::Uniform::Upload(Vector4 wanted)
{
    if (value == wanted)
        return;
    value = wanted;
    if (isVector)
        glUniform4fv(location, 1, &value.x);
    else
        glUniform1f(location, value.x);
}

void GlProgram::FindValues(const Values& values)
{
    const std::uint64_t globals = ShaderGlobals::values().stamp();
    // Defaults and globals do not depend on the material, so their result is kept until the shader
    // or the globals change. `m_shader` and `m_stamps` must still be those of the last call here,
    // which is why `Set` stores the new ones only afterwards.
    if (m_general.empty() || values.shader != m_shader || m_stamps[2] != globals)
    {
        m_general.assign(m_values.size(), Vector4(0));
        if (values.shader)
            m_list.Take(values.shader->defaults(), m_general);
        m_list.Take(ShaderGlobals::values(), m_general);
    }
    // The material and then the block are laid over a copy, so that `m_general` stays usable for
    // the next material.
    m_found = m_general;
    if (values.material)
        m_list.Take(*values.material, m_found);
    if (values.block)
        m_list.Take(*values.block, m_found);
}

void GlProgram::Set(const Values& values)
{
    // All of them first: what updates one may forget which others are bound.
    std::array<GLuint, 16> ids{};
    // `ids` has room for 16 textures, so a variant may declare no more than that beside the
    // lightmap and the depth.
    for (std::size_t unit = 0; unit < m_textures.size(); ++unit)
    {
        const Texture* texture = FindTexture(m_textures[unit].id, values);
        ids[unit] = GlTexture::Of(texture ? *texture : *BuiltIn::white()).id();
    }
    // Units are shared by all programs, so textures are bound on each call, even when the check
    // below finds the uniforms up to date.
    for (std::size_t unit = 0; unit < m_textures.size(); ++unit)
        GlDevice::state().Bind(static_cast<int>(unit), ids[unit]);
    const std::uint64_t stamps[]{values.block ? values.block->stamp() : 0,
                                 values.material ? values.material->stamp() : 0,
                                 ShaderGlobals::values().stamp()};
    if (values.shader == m_shader && std::ranges::equal(stamps, m_stamps))
        return;
    FindValues(values);
    std::ranges::copy(stamps, m_stamps);
    m_shader = values.shader;
    for (std::size_t i = 0; i < m_values.size(); ++i)
        m_values[i].Upload(m_found[i]);
    for (Uniform& slot : m_hasTextures)
        slot.Upload(Vector4(FindTexture(slot.id, values) != nullptr));
    // A keyword counts as on when either the material or the globals enable it.
    for (Uniform& slot : m_keywords)
        slot.Upload(Vector4((values.material && values.material->IsKeywordEnabled(slot.id)) ||
                            ShaderGlobals::IsKeywordEnabled(slot.id)));
}
