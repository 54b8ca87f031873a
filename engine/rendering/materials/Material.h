#pragma once

#include "engine/rendering/materials/Shader.h"

/// Shader with values for its properties. Shared: a change affects everything that uses it.
class Material : public Asset, public PropertyValues
{
    REGISTERED(Material)

public:
    Material() = default;
    explicit Material(Ref<Shader> shader) : m_shader(std::move(shader)) {}
    /// Independent copy, whose name begins with that of the original.
    Ref<Material> Copy() const;

    Shader* shader() const { return m_shader; }
    /// Values stay, even if the new shader does not declare them.
    void setShader(Ref<Shader> shader) { m_shader = std::move(shader); }

    /// Unset values read as the shader's default, otherwise 0 or null.
    float GetFloat(PropertyId id) const;
    int GetInt(PropertyId id) const { return static_cast<int>(GetFloat(id)); }
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    /// Whether the shader declares the property.
    bool HasProperty(PropertyId id) const { return m_shader && m_shader->HasProperty(id); }

    Color color() const;
    void setColor(Color color);
    Texture* mainTexture() const;
    void setMainTexture(Ref<Texture> texture);

    /// The queue in effect; set to -1 for that of the shader.
    int renderQueue() const;
    void setRenderQueue(int queue) { m_renderQueue = queue; }

    void EnableKeyword(PropertyId keyword);
    void DisableKeyword(PropertyId keyword);
    bool IsKeywordEnabled(PropertyId keyword) const;
    const std::vector<PropertyId>& keywords() const { return m_keywords; }

    /// Tag of the material, or else of the shader; empty without.
    const std::string& GetTag(const std::string& tag) const;
    void SetOverrideTag(std::string tag, std::string value);

    /// Copies shader, values, keywords, queue and tags.
    void CopyPropertiesFrom(const Material& other);
    /// Interpolates numbers and colours of two materials; the factor is clamped to 0..1.
    void Lerp(const Material& from, const Material& to, float factor);

private:
    friend class Renderer;

    std::map<std::string, float> contentNumbers() const;
    void setContentNumbers(const std::map<std::string, float>& numbers);
    std::map<std::string, Vector4> contentVectors() const;
    void setContentVectors(const std::map<std::string, Vector4>& vectors);
    std::map<std::string, Ref<Texture>> contentTextures() const;
    void setContentTextures(const std::map<std::string, Ref<Texture>>& textures);
    std::vector<std::string> contentKeywords() const;
    void setContentKeywords(const std::vector<std::string>& keywords);

    Ref<Shader> m_shader;
    std::vector<PropertyId> m_keywords;
    std::map<std::string, std::string> m_tags;
    int m_renderQueue = -1;
    int m_copyFor = 0; ///< id of the renderer that this copy was made for
};
