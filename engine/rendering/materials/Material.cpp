/*
 * Combines a shader with the values, keywords, tags and queue that one material sets for it.
 * Reading looks at the material first and falls back to the shader, so a material stores only what
 * differs. The asset's content passes through accessors that turn the list of entries into maps by
 * name and back. PropertyOverrides is told of each copy, and Lerp asks it for the values beneath
 * the overrides.
 */
#include "engine/rendering/materials/Material.h"

#include "engine/rendering/materials/PropertyOverrides.h"
#include "engine/rendering/materials/RegisterValues.h"

REGISTER(Material, Asset)
{
    c.Field<&Material::m_shader>("shader", Marks::Content);
    // The content entry reaches the stored field, where -1 stands for the shader's queue. The
    // property of the same name further down gives the queue in effect instead.
    c.Field<&Material::m_renderQueue>("renderQueue", Marks::Content);
    c.Field<&Material::m_tags>("tags", Marks::Content);
    c.Property<&Material::contentNumbers, &Material::setContentNumbers>("numbers", Marks::Content);
    c.Property<&Material::contentVectors, &Material::setContentVectors>("vectors", Marks::Content);
    c.Property<&Material::contentTextures, &Material::setContentTextures>("textures", Marks::Content);
    c.Property<&Material::contentKeywords, &Material::setContentKeywords>("keywords", Marks::Content);

    c.Constructor<Ref<Shader>>();
    RegisterValues(c);
    RegisterOverriddenValues<Material>(c);
    c.Property<&Material::shader, &Material::setShader>("shader");
    c.Property<&Material::color, &Material::setColor>("color");
    c.Property<&Material::mainTexture, &Material::setMainTexture>("mainTexture");
    c.Property<&Material::renderQueue, &Material::setRenderQueue>("renderQueue");
    // A name that no shader has is no fault here.
    c.Operation<[](const Material& self, std::string_view name) { return self.HasProperty(name); }>(
        "HasProperty");
    c.Operation<[](const Material& self, int id) { return self.HasProperty(id); }>("HasProperty");
    c.Operation<&Material::EnableKeyword>("EnableKeyword");
    c.Operation<&Material::DisableKeyword>("DisableKeyword");
    c.Operation<&Material::IsKeywordEnabled>("IsKeywordEnabled");
    c.Operation<&Material::GetTag>("GetTag");
    c.Operation<&Material::SetOverrideTag>("SetOverrideTag");
    c.Operation<&Material::CopyPropertiesFrom>("CopyPropertiesFrom");
    c.Operation<&Material::Lerp>("Lerp");
    c.Operation<&Material::Copy>("Copy");
}

namespace
{
// Built once, so that the accessors for colour and main texture need not make an id from the name
// on each call.
const PropertyId c_color("_Color");
const PropertyId c_mainTexture("_MainTex");
} // namespace

// A material "Rock" gives "Rock (Instance)", and a copy of that gets the suffix a second time.
Ref<Material> Material::Copy() const
{
    Ref<Material> copy = New<Material>(*this);
    copy->setName(name() + " (Instance)");
    // The copy constructor has also taken over the renderer's id. Without the reset, the new copy
    // would pass for the one made for that renderer.
    copy->m_copyFor = 0;
    PropertyOverrides::OnCopied(*this, *copy);
    return copy;
}

float Material::GetFloat(PropertyId id) const
{
    // What counts is whether an entry exists, not its value: a number set to 0 wins over a default
    // of 1. Without a shader there are no defaults to ask.
    if (Find(id, Place::Number) || !m_shader)
        return PropertyValues::GetFloat(id);
    return m_shader->defaults().GetFloat(id);
}

Vector4 Material::GetVector(PropertyId id) const
{
    if (Find(id, Place::Vector) || !m_shader)
        return PropertyValues::GetVector(id);
    return m_shader->defaults().GetVector(id);
}

Color Material::GetColor(PropertyId id) const
{
    Vector4 value = GetVector(id);
    return {value.x, value.y, value.z, value.w};
}

Color Material::color() const
{
    return GetColor(c_color);
}
void Material::setColor(Color color)
{
    SetColor(c_color, color);
}
Texture* Material::mainTexture() const
{
    return GetTexture(c_mainTexture);
}
void Material::setMainTexture(Ref<Texture> texture)
{
    SetTexture(c_mainTexture, std::move(texture));
}

int Material::renderQueue() const
{
    // Any negative number means unset. With -1 and a shader at 3000 the result is 3000; after
    // setRenderQueue(2450) it is 2450. Without a shader it is 2000.
    return m_renderQueue >= 0 ? m_renderQueue : m_shader ? m_shader->renderQueue : 2000;
}

void Material::EnableKeyword(PropertyId keyword)
{
    // Keeps the keyword from entering the list twice, and Touch from reporting a change where
    // there is none.
    if (IsKeywordEnabled(keyword))
        return;
    m_keywords.push_back(keyword);
    Touch();
}

void Material::DisableKeyword(PropertyId keyword)
{
    // Removes all equal entries, as setContentKeywords may have stored a keyword more than once.
    if (std::erase(m_keywords, keyword))
        Touch();
}

bool Material::IsKeywordEnabled(PropertyId keyword) const
{
    return std::find(m_keywords.begin(), m_keywords.end(), keyword) != m_keywords.end();
}

const std::string& Material::GetTag(const std::string& tag) const
{
    // Static, because the result is a reference and has to outlive the call.
    static const std::string c_none;
    // A tag of the material hides the shader's tag of the same name. The reference points into the
    // map, so it is valid only until that tag is removed.
    if (auto at = m_tags.find(tag); at != m_tags.end())
        return at->second;
    if (m_shader)
        if (auto at = m_shader->tags.find(tag); at != m_shader->tags.end())
            return at->second;
    return c_none;
}

void Material::SetOverrideTag(std::string tag, std::string value)
{
    // An empty value removes the override, and GetTag finds the shader's tag again.
    if (value.empty())
        m_tags.erase(tag);
    else
        m_tags[std::move(tag)] = std::move(value);
}

void Material::CopyPropertiesFrom(const Material& other)
{
    if (&other == this)
        return;
    // Assigns only the base with the values. Name and m_copyFor stay, so a renderer's own copy
    // remains its own.
    static_cast<PropertyValues&>(*this) = other;
    m_shader = other.m_shader;
    m_keywords = other.m_keywords;
    m_tags = other.m_tags;
    m_renderQueue = other.m_renderQueue;
    // Comes last, when this material already has the other's values.
    PropertyOverrides::OnCopied(other, *this);
}

void Material::Lerp(const Material& from, const Material& to, float factor)
{
    factor = Clamp01(factor);
    // All values are found before one is set, since either may be this very material.
    std::vector<Entry> blended;
    auto blend = [&](const Entry& entry)
    {
        // Textures cannot be blended, so this material keeps those it has.
        if (entry.place == Place::Texture)
            return;
        // Numbers take the same path as colours, with the value in the first component: 2 and 6
        // with a factor of 0.25 give 3.
        const Color value = ::Lerp(PropertyOverrides::Beneath(from, entry.id, entry.place),
                                   PropertyOverrides::Beneath(to, entry.id, entry.place), factor);
        blended.push_back({entry.id, entry.place, {value.r, value.g, value.b, value.a}});
    };
    for (const Entry& entry : from.entries())
        blend(entry);
    // Adds what only the second material sets. Entries that both have were blended in the first
    // loop and must not come twice.
    for (const Entry& entry : to.entries())
        if (!from.Find(entry.id, entry.place))
            blend(entry);
    // Properties that neither material sets keep their value here.
    for (const Entry& entry : blended)
        entry.place == Place::Number ? SetFloat(entry.id, entry.value.x) : SetVector(entry.id, entry.value);
}

std::map<std::string, float> Material::contentNumbers() const
{
    // The map sorts by name, so the result does not depend on the order in which values were set.
    std::map<std::string, float> numbers;
    for (const Entry& entry : entries())
        if (entry.place == Place::Number)
            numbers[entry.id.name()] = entry.value.x;
    return numbers;
}

void Material::setContentNumbers(const std::map<std::string, float>& numbers)
{
    // Sets only the names in the map; other numbers stay. The setters for vectors and textures
    // work the same way.
    for (const auto& [name, value] : numbers)
        SetFloat(name, value);
}

std::map<std::string, Vector4> Material::contentVectors() const
{
    std::map<std::string, Vector4> vectors;
    for (const Entry& entry : entries())
        if (entry.place == Place::Vector)
            vectors[entry.id.name()] = entry.value;
    return vectors;
}

void Material::setContentVectors(const std::map<std::string, Vector4>& vectors)
{
    for (const auto& [name, value] : vectors)
        SetVector(name, value);
}

std::map<std::string, Ref<Texture>> Material::contentTextures() const
{
    std::map<std::string, Ref<Texture>> textures;
    for (const Entry& entry : entries())
        if (entry.place == Place::Texture)
            textures[entry.id.name()] = entry.texture;
    return textures;
}

void Material::setContentTextures(const std::map<std::string, Ref<Texture>>& textures)
{
    for (const auto& [name, texture] : textures)
        SetTexture(name, texture);
}

std::vector<std::string> Material::contentKeywords() const
{
    std::vector<std::string> names;
    for (PropertyId keyword : m_keywords)
        names.push_back(keyword.name());
    return names;
}

void Material::setContentKeywords(const std::vector<std::string>& keywords)
{
    // Replaces the whole list, unlike the setters for values, and makes an id from each name.
    m_keywords.assign(keywords.begin(), keywords.end());
    Touch();
}
