#pragma once

#include "engine/rendering/gl/GlObject.h"
#include "engine/rendering/Material.h"

/// One of the few real programs, in the form that a kind of shader and of shape needs. It finds out by itself which
/// properties it reads: its uniforms bear their names. "KEYWORD" before a keyword's name asks whether that is on.
class GlProgram
{
public:
    /// `look` is the shader's program, such as "interface/gray". Throws with the compiler's words.
    GlProgram(const std::string& look, bool skinned);
    ~GlProgram();
    GlProgram(const GlProgram&) = delete;

    void Use() const { glUseProgram(m_id); }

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

    // The values that the device sets itself; -1 when the program does not read them.
    struct Places
    {
        GLint localToWorld, color, texelScale, light, lightColor, lightmap, lightmapScaleOffset, hasLightmap;
        GLint clipRect, worldToCanvas, worldToPicture, pass, clipToWorld, targetSize, hasNormals, cutoff;
    };
    const Places& places() const { return m_places; }

    static constexpr GLuint c_viewBlock = 0;
    static constexpr GLuint c_boneBlock = 1;
    static constexpr int c_mostBones = 256;
    static constexpr int c_lightmapUnit = 15;

private:
    enum class Kind : std::uint8_t
    {
        Number,
        Vector,
        Texture,
        Keyword
    };
    struct Slot
    {
        PropertyId id;
        Kind kind;
        GLint location;
        int unit = 0;
        Vector4 value{NAN}; ///< the last one loaded
    };

    void FindSlots();
    static Vector4 Look(const Slot& slot, const Values& values);
    static Texture* LookTexture(const Slot& slot, const Values& values);

    GLuint m_id = 0;
    std::vector<Slot> m_slots;
    Places m_places{};
    // What the numbers were last found in.
    std::uint64_t m_stamps[3] = {~0ull, ~0ull, ~0ull};
    const Shader* m_shader = nullptr;
    bool m_hasKeywords = false; ///< which have no stamp
};
