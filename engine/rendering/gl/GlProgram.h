#pragma once

#include "engine/rendering/gl/GlObject.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/PropertyList.h"

/// Compiled and linked program: a shader variant with its features. Reads its properties from
/// the names of its uniforms. "KEYWORD" before a keyword's name is 1 while it is enabled,
/// "HAS" before a texture's name is 1 when it is set.
class GlProgram
{
public:
    /// `variant` is the shader's program, such as "interface/gray". Throws the compiler's message.
    GlProgram(const std::string& variant, int features);
    ~GlProgram();
    GlProgram(const GlProgram&) = delete;

    /// Gives the program in use, with its blocks and its textures' units set. Throws like the constructor.
    static GLuint Link(const std::string& variant, int features);
    /// Vertex attributes that a program reads: one bit for each location.
    static std::uint32_t AttributesOf(GLuint program);

    const std::string name; ///< of the variant
    const int features;

    void Use() const { glUseProgram(m_id); }
    /// Whether there was a draw with this pipeline state, given as a hash. Drivers finish a program at the first one.
    bool HasUse(std::uint64_t hash) const { return std::ranges::find(m_uses, hash) != m_uses.end(); }
    void AddUse(std::uint64_t hash) { m_uses.push_back(hash); }
    bool isDrawn() const { return !m_uses.empty(); } ///< at least once

    /// Sources of a draw's values, in order of precedence.
    struct Values
    {
        const PropertyValues* block;
        const Material* material;
        const Shader* shader;
        Texture* mainTexture; ///< overrides "_MainTex"
    };
    /// Uploads changed values. The program must be in use.
    void Set(const Values& values);

    /// Uniforms that the engine itself sets.
    enum EngineUniform : std::uint8_t
    {
        Color,
        TexelScale,
        Light,
        LightColor,
        HasLightmap,
        LightmapScaleOffset,
        ClipRect,
        TargetSize,
        Cutoff,
        Pass,
        DepthToDistance,
        LocalToWorld, ///< matrices from here on
        WorldToCanvas,
        WorldToPicture,
        ClipToWorld,
        c_engineUniforms
    };
    bool Reads(EngineUniform own) const { return m_own[own].location >= 0; }
    std::uint32_t attributes() const { return m_attributes; }
    /// Calls a function with the unit of each texture that meshes are drawn with.
    template <class Call>
    void ForEachTextureUnit(Call&& call) const
    {
        for (int unit = 0; unit < static_cast<int>(m_textures.size()); ++unit)
            call(unit);
        if (Reads(HasLightmap))
            call(c_lightmapUnit);
    }
    /// Loads the value when the program reads it and it differs from the last one. The program is in use.
    void Upload(EngineUniform own, Vector4 value);
    void Upload(EngineUniform own, const Matrix4& value);

    static constexpr GLuint c_viewBlock = 0;
    static constexpr GLuint c_boneBlock = 1;
    static constexpr int c_maxBones = 256;
    static constexpr int c_maxPointLights = 8;
    static constexpr int c_lightmapUnit = 15;
    static constexpr int c_depthUnit = 13;

private:
    /// Uniform with the name of a property.
    struct Uniform
    {
        PropertyId id;
        GLint location;
        bool isVector = false;
        Vector4 value{NAN}; ///< last uploaded

        void Upload(Vector4 wanted);
    };

    struct EngineUniformValue
    {
        GLint location = -1;
        GLenum type = 0;
        Vector4 value{NAN};
    };

    void FindUniforms();
    void FindValues(const Values& values);
    /// Null when it is not set.
    static Texture* FindTexture(PropertyId id, const Values& values);

    GLuint m_id = 0;
    std::vector<std::uint64_t> m_uses;
    std::uint32_t m_attributes = 0;
    std::vector<Uniform> m_textures; ///< by texture unit
    std::vector<Uniform> m_keywords;
    std::vector<Uniform> m_hasTextures;
    std::vector<Uniform> m_values;
    PropertyList m_list;            ///< of `m_values`
    std::vector<Vector4> m_found;   ///< for the current draw
    std::vector<Vector4> m_general; ///< from the shader and the globals
    EngineUniformValue m_own[c_engineUniforms];
    // Stamps of the last values: block, material and globals.
    std::uint64_t m_stamps[3] = {~0ull, ~0ull, ~0ull};
    const Shader* m_shader = nullptr;
};
