#pragma once

#include "engine/rendering/materials/PropertyValues.h"

enum class ShaderPropertyKind : std::uint8_t
{
    Float,
    Int,
    Vector,
    Color,
    Texture
};

/// Property declared by a shader, with its default value.
struct ShaderProperty
{
    std::string name;
    ShaderPropertyKind kind = ShaderPropertyKind::Float;
    Vector4 value{0}; ///< numbers are in x

    REGISTERED_VALUE(ShaderProperty)
};

struct ShaderEntry;

/// Shader by name. Several of them may share one GPU program.
class Shader : public Asset
{
    REGISTERED(Shader)

public:
    ~Shader() override;

    std::string program; ///< name of the GPU program
    std::vector<ShaderProperty> properties;
    std::vector<std::string> keywords;
    int passCount = 1;
    int renderQueue = 2000;
    std::map<std::string, std::string> tags;
    bool isSupported = true;
    /// The last pass shows hidden parts of the object, and is drawn after all opaque objects.
    bool glowsBehindWalls = false;
    int maximumDetail = 600; ///< stored, but not used

    bool HasProperty(PropertyId id) const;
    /// Default values, which a draw looks up last.
    const PropertyValues& defaults() const { return m_defaults; }

    /// Finds a shader by name, built in or from an open bundle; null for unknown names.
    static Shader* Find(std::string_view name);
    static int PropertyToID(std::string_view name) { return PropertyId(name).value; }

    mutable GpuResourceSlot device;

    /// Registers the shader's name. A file with only a name gets all other values from the engine's table.
    void OnAfterRead() override;

private:
    void Take(const ShaderEntry& entry);

    std::string m_shaderName; ///< may differ from the name of the file
    PropertyValues m_defaults;
};

ENUMERATION(ShaderPropertyKind)
