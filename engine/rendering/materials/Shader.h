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

/// A property that a shader declares, with the value that holds where nobody sets it.
struct ShaderProperty
{
    std::string name;
    ShaderPropertyKind kind = ShaderPropertyKind::Float;
    Vector4 value{0}; ///< a number is in x

    REGISTERED_VALUE(ShaderProperty)
};

struct ShaderEntry;

/// A way to draw, known by its name. Several share one program of the device.
class Shader : public Asset
{
    REGISTERED(Shader)

public:
    ~Shader() override;

    std::string program; ///< how the device draws it
    std::vector<ShaderProperty> properties;
    std::vector<std::string> keywords;
    int passCount = 1;
    int renderQueue = 2000;
    std::map<std::string, std::string> tags;
    bool isSupported = true;
    /// Its last pass shows what other things hide, once all solid ones are there.
    bool glowsBehindWalls = false;
    int maximumDetail = 600; ///< stored only

    bool HasProperty(PropertyId id) const;
    /// The declared values, as a draw looks them up last.
    const PropertyValues& defaults() const { return m_defaults; }

    /// The entry of that name, built in or brought by an open bundle; none otherwise.
    static Shader* Find(std::string_view name);
    static int PropertyToID(std::string_view name) { return PropertyId(name).value; }

    mutable GpuResourceSlot device;

    /// Makes the entry known by its name. A file that only names a shader gets all else from the engine's table.
    void OnAfterRead() override;

private:
    void Take(const ShaderEntry& entry);

    std::string m_shaderName; ///< the file may be called otherwise
    PropertyValues m_defaults;
};

ENUMERATION(ShaderPropertyKind)
