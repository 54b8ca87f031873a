#pragma once

#include "engine/rendering/gl/GlObject.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/PropertyList.h"

/// One of the few real programs, in the form that a kind of shader and of shape needs. It finds out by itself which
/// properties it reads: its uniforms bear their names. "KEYWORD" before a keyword's name asks whether that is on,
/// "HAS" before a texture's whether anyone set it.
class GlProgram
{
public:
    /// `variant` is the shader's program, such as "interface/gray". Throws with the compiler's words.
    GlProgram(const std::string& variant, int features);
    ~GlProgram();
    GlProgram(const GlProgram&) = delete;

    void Use() const { glUseProgram(m_id); }
    /// Whether there was a draw with this pipeline state, given as a hash. Drivers finish a program at the first one.
    bool HasUse(std::uint64_t hash) const { return std::ranges::find(m_uses, hash) != m_uses.end(); }
    void AddUse(std::uint64_t hash) { m_uses.push_back(hash); }

    /// What a draw looks its values up in, the first place first.
    struct Values
    {
        const PropertyValues* block;
        const Material* material;
        const Shader* shader;
        Texture* mainTexture; ///< in place of "_MainTex"
    };
    /// Loads what differs from the last time. The program is in use.
    void Set(const Values& values);

    /// The values that the device gives itself.
    enum EngineUniform : std::uint8_t
    {
        Color,
        TexelScale,
        Light,
        LightColor,
        HasNormals,
        HasLightmap,
        LightmapScaleOffset,
        ClipRect,
        TargetSize,
        Cutoff,
        Pass,
        DepthToDistance,
        LocalToWorld, ///< from here on matrices
        WorldToCanvas,
        WorldToPicture,
        ClipToWorld,
        c_engineUniforms
    };
    bool Reads(EngineUniform own) const { return m_own[own].location >= 0; }
    /// What it reads of a corner: a bit for each place.
    std::uint32_t attributes() const { return m_attributes; }
    std::size_t textureCount() const { return m_textures.size(); } ///< in the first units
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
    /// A uniform that bears a property's name.
    struct Uniform
    {
        PropertyId id;
        GLint location;
        bool isVector = false;
        Vector4 value{NAN}; ///< the last one loaded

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
    /// None when nobody set it.
    static Texture* FindTexture(PropertyId id, const Values& values);

    GLuint m_id = 0;
    std::vector<std::uint64_t> m_uses;
    std::uint32_t m_attributes = 0;
    std::vector<Uniform> m_textures; ///< in the order of their units
    std::vector<Uniform> m_keywords;
    std::vector<Uniform> m_hasTextures;
    std::vector<Uniform> m_values;
    PropertyList m_list;            ///< of the values
    std::vector<Vector4> m_found;   ///< for the present draw
    std::vector<Vector4> m_general; ///< what the shader and the globals say
    EngineUniformValue m_own[c_engineUniforms];
    // What the values were last found in: block, material and globals.
    std::uint64_t m_stamps[3] = {~0ull, ~0ull, ~0ull};
    const Shader* m_shader = nullptr;
};
